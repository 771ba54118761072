#pragma once

#include "platform/graphics/Device.h"

#include <algorithm>
#include <array>
#include <deque>
#include <map>
#include <sstream>

namespace gfx {

// A mock device for tests. Records each call, with objects numbered in order of creation, and returns the
// results that the test sets.
class RecordingDevice final : public Device {
public:
    RecordingDevice()
    {
        mBackBuffer.name = "backBuffer";
        mBackDepth.name = "backDepth";
        Reset({.width = 640, .height = 480});
        calls.clear();
    }

    Caps caps;
    Status status = Status::Ready;
    std::deque<Result> results; // returned by the next creations, resets and reads; Ok once they are used up
    std::vector<std::string> calls; // "Set DepthWrite 0", "SetTexture 0 texture2", "Draw Triangles 0 12"

    using Register = std::array<float, 4>;
    const Register& GetConstant(Stage stage, int reg) const
    {
        return mConstants[int(stage)][std::size_t(reg)];
    }
    static std::span<const std::uint8_t> GetMemory(const Buffer& buffer)
    {
        return static_cast<const MemoryBuffer&>(buffer).memory;
    }

    const Caps& GetCaps() const override { return caps; }
    Status GetStatus() const override { return status; }
    bool CanCreateTexture(Format format) const override
    {
        return format < Format::Default && format != Format::P4 &&
               (format != Format::D24S8 || caps.depthTextures);
    }
    std::size_t GetFreeTextureMemory() const override { return caps.videoMemory; }
    Result Reset(const Mode& mode) override
    {
        Record("Reset", mode.width, mode.height, mode.samples);
        const Result result = TakeResult();
        if (result == Result::Ok) {
            mBackBuffer.desc = {
                .width = mode.width, .height = mode.height, .samples = mode.samples, .target = true};
            mBackDepth.desc = mBackBuffer.desc;
            mBackDepth.desc.format = Format::D24S8;
        }
        return result;
    }

    Result CreateTexture(const TextureDesc& desc, std::unique_ptr<Texture>& texture) override
    {
        Record("CreateTexture", int(desc.format), desc.width, desc.height);
        return Create<NamedTexture>("texture", texture, [&](NamedTexture& made) { made.desc = desc; });
    }
    Result CreateBuffer(std::size_t bytes, bool dynamic, std::unique_ptr<Buffer>& buffer) override
    {
        Record("CreateBuffer", bytes, dynamic ? "dynamic" : "static");
        return Create<MemoryBuffer>("buffer", buffer, [&](MemoryBuffer& made) {
            made.bytes = bytes;
            made.memory.resize(bytes);
        });
    }
    Result CreateDeclaration(std::span<const Element> elements, std::unique_ptr<Declaration>& made) override
    {
        Record("CreateDeclaration", elements.size());
        return Create<NamedDeclaration>("declaration", made, [](NamedDeclaration&) {});
    }
    Result CreateShader(const ShaderCode& code, std::unique_ptr<Shader>& shader) override
    {
        Record("CreateShader", Name(code.stage));
        return Create<NamedShader>("shader", shader, [&](NamedShader& made) { made.code = code; });
    }
    void Write(Texture& texture, int level, int face, const void*, std::size_t) override
    {
        Record("Write", Name(&texture), level, face);
    }
    Result Read(Texture& texture, const Rect*, void*, std::size_t, bool) override
    {
        Record("Read", Name(&texture));
        return TakeResult();
    }
    void SetPalette(Texture& texture, std::span<const std::uint32_t, 256>) override
    {
        Record("SetPalette", Name(&texture));
    }

    Texture* GetBackBuffer() override { return &mBackBuffer; }
    Texture* GetBackDepth() override { return &mBackDepth; }
    void SetTargets(Texture* color, Texture* depth) override
    {
        Record("SetTargets", Name(color), Name(depth));
    }
    void SetViewport(const Viewport& v) override
    {
        Record("SetViewport", v.x, v.y, v.width, v.height, v.minZ, v.maxZ);
    }
    void SetClipPlane(const float plane[4]) override
    {
        Record("SetClipPlane", plane[0], plane[1], plane[2], plane[3]);
    }
    void Clear(std::uint32_t bits, std::uint32_t argb, float z, std::uint32_t stencil) override
    {
        Record("Clear", bits, argb, z, stencil);
    }
    void Copy(Texture& from, const Rect*, Texture& to, const Rect*, Filter filter) override
    {
        Record("Copy", Name(&from), Name(&to), int(filter));
    }

    void Set(State state, std::uint32_t value) override { Record("Set", Name(state), value); }
    void Set(int stage, Sampler state, std::uint32_t value) override
    {
        Record("Set", stage, Name(state), value);
    }
    void SetTexture(int stage, Texture* texture) override { Record("SetTexture", stage, Name(texture)); }
    void SetBumpMatrix(int stage, const float m[4], float scale, float offset) override
    {
        Record("SetBumpMatrix", stage, m[0], m[1], m[2], m[3], scale, offset);
    }
    void SetDeclaration(Declaration* declaration) override { Record("SetDeclaration", Name(declaration)); }
    void SetStream(int stream, Buffer* buffer, std::size_t offset, std::size_t stride) override
    {
        Record("SetStream", stream, Name(buffer), offset, stride);
    }
    void SetIndices(Buffer* buffer) override { Record("SetIndices", Name(buffer)); }
    void SetShader(Stage stage, Shader* shader) override { Record("SetShader", Name(stage), Name(shader)); }
    void SetConstants(Stage stage, int first, const float* values, int count) override
    {
        Record("SetConstants", Name(stage), first, count);
        for (int i = 0; i < count; ++i) {
            std::copy_n(values + i * 4, 4, mConstants[int(stage)].at(std::size_t(first + i)).begin());
        }
    }
    void Draw(Primitive primitive, int firstVertex, int primitives) override
    {
        Record("Draw", Name(primitive), firstVertex, primitives);
    }
    void DrawIndexed(Primitive primitive, int baseVertex, int firstIndex, int primitives) override
    {
        Record("DrawIndexed", Name(primitive), baseVertex, firstIndex, primitives);
    }
    void Present(float gamma) override { Record("Present", gamma); }

private:
    struct Named {
        std::string name;
    };
    struct NamedTexture : Texture, Named {};
    struct NamedDeclaration : Declaration, Named {};
    struct NamedShader : Shader, Named {};
    struct MemoryBuffer : Buffer, Named {
        std::vector<std::uint8_t> memory;
        void* Lock(std::size_t offset, std::size_t length, LockMode) override
        {
            return offset + length <= bytes ? memory.data() + offset : nullptr;
        }
        void Unlock() override {}
    };

    template <class... Words> void Record(const Words&... words)
    {
        std::ostringstream line;
        const char* gap = "";
        ((line << gap << words, gap = " "), ...);
        calls.push_back(line.str());
    }
    Result TakeResult()
    {
        if (results.empty()) {
            return Result::Ok;
        }
        const Result result = results.front();
        results.pop_front();
        return result;
    }
    template <class T, class Object, class Fill>
    Result Create(const std::string& kind, std::unique_ptr<Object>& object, Fill fill)
    {
        const Result result = TakeResult();
        if (result == Result::Ok) {
            auto made = std::make_unique<T>();
            made->name = kind + std::to_string(++mCounts[kind]);
            fill(*made);
            object = std::move(made);
        }
        return result;
    }

    template <class Object> static std::string Name(const Object* object)
    {
        return object ? dynamic_cast<const Named&>(*object).name : "none";
    }
    static const char* Name(Stage stage) { return stage == Stage::Vertex ? "Vertex" : "Pixel"; }
    static const char* Name(Primitive primitive)
    {
        constexpr const char* kNames[] = {"Lines", "Triangles", "TriangleStrip"};
        return kNames[int(primitive)];
    }
    static const char* Name(State state)
    {
        constexpr const char* kNames[] = {
            "CullMode",         "BlendEnable", "SrcBlend",         "DestBlend",   "AlphaTest",  "AlphaFunc",
            "AlphaRef",         "DepthTest",   "DepthFunc",        "DepthWrite",  "DepthBias",  "FogEnable",
            "FogColor",         "ColorWrite",  "StencilTest",      "StencilFunc", "StencilRef", "StencilMask",
            "StencilWriteMask", "StencilFail", "StencilDepthFail", "StencilPass", "ClipPlane",  "FillMode"};
        return state == State::SlopeScaledDepthBias ? "SlopeScaledDepthBias" : kNames[int(state)];
    }
    static const char* Name(Sampler state)
    {
        constexpr const char* kNames[] = {"AddressU",  "AddressV",      "AddressW", "MinFilter", "MagFilter",
                                          "MipFilter", "MaxAnisotropy", "",         "MipLodBias"};
        return kNames[int(state)];
    }

    NamedTexture mBackBuffer, mBackDepth;
    std::map<std::string, int> mCounts;
    std::array<Register, kRegisters> mConstants[2]{};
};

} // namespace gfx
