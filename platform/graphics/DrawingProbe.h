#pragma once

#include "common/code/core/BFLog.h"
#include "platform/graphics/Device.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <gmock/gmock.h>
#include <png.h>
#include <sstream>

namespace gfx {

// A picture that a test has drawn. If GRAPHICS_DUMP names a folder, a copy is saved there for inspection.
struct Picture {
    int width = 0, height = 0;
    std::vector<std::uint32_t> argb;

    std::uint32_t At(int x, int y) const { return argb.at(std::size_t(y * width + x)); }
};

inline void DumpPicture(const Picture& picture)
{
    const char* folder = std::getenv("GRAPHICS_DUMP");
    if (!folder) {
        return;
    }
    static int count = 0;
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string name =
        std::string(test.test_suite_name()) + "." + test.name() + std::to_string(++count);
    std::vector<std::uint32_t> opaque = picture.argb; // windows ignore alpha, too
    std::ranges::for_each(opaque, [](std::uint32_t& pixel) { pixel |= 0xFF000000; });
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = PNG_FORMAT_BGRA;
    std::filesystem::create_directories(folder);
    png_image_write_to_file(&image, (std::string(folder) + "/" + name + ".png").c_str(), 0, opaque.data(), 0,
                            nullptr);
}

inline Picture TakePicture(Device& device, Texture& texture)
{
    Picture picture{texture.desc.width, texture.desc.height, {}};
    picture.argb.resize(std::size_t(picture.width * picture.height));
    EXPECT_EQ(device.Read(texture, nullptr, picture.argb.data(), std::size_t(picture.width) * 4, true),
              Result::Ok);
    DumpPicture(picture);
    return picture;
}

// Drivers round differently, so colours may differ by 3 of 255.
inline testing::AssertionResult IsNear(std::uint32_t actual, std::uint32_t expected)
{
    for (int shift = 0; shift < 32; shift += 8) {
        if (std::abs(int(actual >> shift & 255) - int(expected >> shift & 255)) > 3) {
            std::ostringstream text;
            text << std::hex << actual << " instead of " << expected;
            return testing::AssertionFailure() << text.str();
        }
    }
    return testing::AssertionSuccess();
}

// Runs the action and returns the error records that it writes.
template <class Action> std::string TakeErrors(Action act)
{
    BFLog::Create(BFLog::kMain);
    testing::internal::CaptureStderr();
    act();
    return testing::internal::GetCapturedStderr();
}

struct Quad { // in clip space
    float left = -1, top = 1, right = 1, bottom = -1, z = 0;
    float u = 0, v = 0, w = 0; // top left texture coordinates; u and v are 1 higher at the bottom right
};

// Provides an offscreen device and draws quads with it.
class DrawingTest : public testing::Test {
protected:
    struct Vertex {
        float x, y, z;
        std::uint32_t color;
        float u, v, w;
    };
    static constexpr const char* kQuadVertices = R"(
        struct Corner { float4 place : POSITION; float4 color : COLOR0; float3 uvw : TEXCOORD0; };
        Corner main(Corner corner) { return corner; })";
    static constexpr const char* kPlainPixels =
        "float4 main(float4 color : COLOR0) : COLOR { return color; }";
    static constexpr const char* kTexturePixels = R"(
        sampler2D primaryMap : register(s0);
        float4 main(float3 uvw : TEXCOORD0) : COLOR { return tex2D(primaryMap, uvw.xy); })";

    explicit DrawingTest(const Mode& mode = {.width = 64, .height = 64}, const Caps* caps = nullptr)
        : device(Device::Open("offscreen", nullptr, mode, caps))
    {
        const Element kElements[] = {{0, 0, ElementType::Float3, Semantic::Position},
                                     {0, 12, ElementType::PackedColor, Semantic::Color},
                                     {0, 16, ElementType::Float3, Semantic::TexCoord}};
        EXPECT_EQ(device->CreateDeclaration(kElements, layout), Result::Ok);
        EXPECT_EQ(device->CreateBuffer(6 * sizeof(Vertex), true, corners), Result::Ok);
        quadVertices = MakeShader(kQuadVertices, Stage::Vertex);
        plainPixels = MakeShader(kPlainPixels, Stage::Pixel);
        device->SetDeclaration(layout.get());
        device->SetStream(0, corners.get(), 0, sizeof(Vertex));
        UseShaders(quadVertices, plainPixels);
        device->Set(State::CullMode, CullNone);
        device->Clear(ClearTarget | ClearDepth | ClearStencil, 0, 1, 0);
    }

    std::unique_ptr<Shader> MakeShader(std::string_view hlsl, Stage stage)
    {
        ShaderCode code;
        std::string messages;
        EXPECT_TRUE(CompileShader(hlsl, "main", stage, {}, code, messages)) << messages;
        std::unique_ptr<Shader> shader;
        EXPECT_EQ(device->CreateShader(code, shader), Result::Ok);
        return shader;
    }
    std::unique_ptr<Texture> MakeTexture(const TextureDesc& desc)
    {
        std::unique_ptr<Texture> texture;
        EXPECT_EQ(device->CreateTexture(desc, texture), Result::Ok);
        return texture;
    }
    void UseShaders(const std::unique_ptr<Shader>& vertices, const std::unique_ptr<Shader>& pixels)
    {
        device->SetShader(Stage::Vertex, vertices.get());
        device->SetShader(Stage::Pixel, pixels.get());
    }

    void DrawQuad(std::uint32_t color = ~0u, const Quad& q = {})
    {
        const Vertex a{q.left, q.top, q.z, color, q.u, q.v, q.w},
            b{q.right, q.top, q.z, color, q.u + 1, q.v, q.w},
            c{q.right, q.bottom, q.z, color, q.u + 1, q.v + 1, q.w},
            d{q.left, q.bottom, q.z, color, q.u, q.v + 1, q.w};
        const Vertex all[] = {a, b, c, a, c, d};
        std::memcpy(corners->Lock(0, sizeof all, LockMode::Discard), all, sizeof all);
        corners->Unlock();
        device->Draw(Primitive::Triangles, 0, 2);
    }
    std::uint32_t TakePixel(int x = 32, int y = 32)
    {
        return TakePicture(*device, *device->GetBackBuffer()).At(x, y);
    }

    std::unique_ptr<Device> device;
    std::unique_ptr<Declaration> layout;
    std::unique_ptr<Buffer> corners;
    std::unique_ptr<Shader> quadVertices, plainPixels;
};

} // namespace gfx
