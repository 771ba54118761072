#pragma once

#include "common/code/core/BFString.h"
#include "common/code/render/BFPCShader.h"
#include "platform/graphics/Device.h"

#include <functional>

// Returns a file from shaders/, which is embedded in the program; empty if there is no such file.
std::string_view FindShaderText(std::string_view file);

// Creates the shaders of one device. Identical ones share an object, so that the device links each pair only
// once. Macros are "NAME" or "NAME=VALUE", separated by spaces. Errors are logged and return null.
class BFPCShaderFactory {
public:
    using FreeMemory = std::function<void()>; // called when video memory runs out
    BFPCShaderFactory(gfx::Device& device, FreeMemory freeMemory)
        : mDevice(device), mFreeMemory(std::move(freeMemory))
    {
    }

    // From a file in shaders/.
    BFPCShader CreateVertexShaderFromCode(std::string_view file, std::string_view entry,
                                          std::string_view macros = {});
    BFPCPixelShader CreatePixelShaderFromCode(std::string_view file, std::string_view entry,
                                              std::string_view macros = {});
    // From a file in the data tree.
    BFPCShader CompileVertexShader(const BFString& file, std::string_view entry, std::string_view macros);

    // Compiles all shaders that `makeShaders` creates, in parallel. They are null in this call, but a second
    // call of `makeShaders` then creates them quickly.
    void Prepare(const std::function<void()>& makeShaders);
    bool IsPreparing() const { return mIsPreparing; }

private:
    BFPCShader Make(const char* method, const gfx::ShaderSource& source);
    gfx::Result Create(const gfx::ShaderCode& code, BFPCShader& shader);

    gfx::Device& mDevice;
    FreeMemory mFreeMemory;
    std::vector<std::weak_ptr<gfx::Shader>> mShaders;
    bool mIsPreparing = false;
    std::vector<gfx::ShaderSource> mPrepared;
};
