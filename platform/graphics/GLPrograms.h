#pragma once

#include "platform/graphics/GLObject.h"

#include <epoxy/gl.h>

#include <array>
#include <map>

namespace gfx {

class GLShader final : public Shader {
public:
    static Result Create(const ShaderCode& code, const GLOwnerRef& owner, std::unique_ptr<Shader>& shader);
    GLShader(const ShaderCode& translated, GLuint id, const GLOwnerRef& owner);
    ~GLShader() override;

    GLuint GetId() const { return mId; }
    std::uint32_t GetSerial() const { return mSerial; }

private:
    GLOwnerRef mOwner;
    const std::uint32_t mSerial;
    GLuint mId; // variant without alpha test and fog
};

// The constants that the device itself passes to every shader: the three rows of gfx_Device.
struct DeviceConstants {
    std::array<float, 4> clipPlane{};
    std::array<float, 4> place{}; // half a pixel right and down, depth bias, the alpha test's reference
    std::array<float, 4> fogColor{};
};

// Links a program for each combination of shaders, alpha test and fog on first use, and stores the constant
// registers.
class GLPrograms {
public:
    void Set(Stage stage, const GLShader* shader) { mShaders[std::size_t(stage)] = shader; }
    void SetConstants(Stage stage, int first, const float* values, int count);
    DeviceConstants& ChangeDeviceConstants();
    bool Use(Compare alphaTest, bool fog);                           // false without a usable program
    std::uint32_t GetReadStages() const { return mCurrent->stages; } // bit n: texture stage n
    void Invalidate() { mCurrent = nullptr; } // call after other code has bound a program
    void Forget(const GLShader& shader);

private:
    struct Key {
        std::array<std::uint32_t, 2> shaders; // serials
        Compare alphaTest;
        bool fog;
        auto operator<=>(const Key&) const = default;
    };
    struct Program {
        GLuint id = 0; // 0: the shaders don't link
        GLint files[2], device;
        int registers[2];
        std::uint32_t stages = 0;                   // bit n: the pixel shader reads texture stage n
        std::uint32_t seen[2] = {}, seenDevice = 0; // versions of the constants last sent to it
    };
    Program Link(const Key& key) const;
    void SendConstants(Program& program);

    std::array<const GLShader*, 2> mShaders{};
    std::map<Key, Program> mPrograms;
    Key mCurrentKey{};
    Program* mCurrent = nullptr;
    std::array<std::array<std::array<float, 4>, kRegisters>, 2> mRegisters{};
    DeviceConstants mDevice;
    std::uint32_t mVersions[2] = {1, 1}, mDeviceVersion = 1;
};

} // namespace gfx
