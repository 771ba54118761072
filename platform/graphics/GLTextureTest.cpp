#include "platform/graphics/DrawingProbe.h"
#include "platform/os/System.h"

namespace {

using namespace gfx;

class GLTextureTest : public DrawingTest {
protected:
    const std::unique_ptr<Shader> mTexturePixels = MakeShader(kTexturePixels, Stage::Pixel);
};

TEST_F(GLTextureTest, ShadersReadEveryFormat)
{
    const struct {
        Format format;
        std::vector<std::uint8_t> pixel; // compressed formats: a block
        std::uint32_t argb;
    } kCases[] = {
        {Format::R8G8B8, {0x20, 0x40, 0x80}, 0xFF804020},
        {Format::X8R8G8B8, {0x20, 0x40, 0x80, 0x33}, 0xFF804020},
        {Format::A8R8G8B8, {0x20, 0x40, 0x80, 0x33}, 0x33804020},
        {Format::Default, {0x20, 0x40, 0x80, 0x33}, 0x33804020},
        {Format::R5G6B5, {0x10, 0x84}, 0xFF848284},
        {Format::A1R5G5B5, {0x1F, 0x7C}, 0x00FF00FF},
        {Format::A4R4G4B4, {0x21, 0x84}, 0x88442211},
        {Format::P8, {7}, 0x44332211},
        {Format::V8U8, {0x40, 0x7F}, 0xFF81FFFF}, // u = 0x40 / 0x7F, v = 1
        {Format::X8L8V8U8, {0x40, 0x7F, 0x33, 0}, 0xFF81FF33},
        {Format::DXT1, {0, 0xF8, 0, 0xF8, 0, 0, 0, 0}, 0xFFFF0000},
        {Format::DXT2,
         {0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0xE0, 7, 0xE0, 7, 0, 0, 0, 0},
         0x8800FF00},
        {Format::DXT3,
         {0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0xE0, 7, 0xE0, 7, 0, 0, 0, 0},
         0x8800FF00},
        {Format::DXT4, {0x44, 0x44, 0, 0, 0, 0, 0, 0, 0x1F, 0, 0x1F, 0, 0, 0, 0, 0}, 0x440000FF},
        {Format::DXT5, {0x44, 0x44, 0, 0, 0, 0, 0, 0, 0x1F, 0, 0x1F, 0, 0, 0, 0, 0}, 0x440000FF},
        {Format::A8, {0x66}, 0x66000000},
        {Format::A2R10G10B10, {0, 0, 0xF0, 0x7F}, 0x55FF0000},
        {Format::A16B16G16R16, {0, 0x80, 0, 0x40, 0, 0x20, 0xFF, 0xFF}, 0xFF804020},
        {Format::A16B16G16R16F, {0, 0x38, 0, 0x34, 0, 0x30, 0, 0x3C}, 0xFF804020},
        {Format::R32F, {0, 0, 0, 0x3F}, 0xFF80FFFF},
    };
    std::uint32_t palette[256] = {};
    palette[7] = 0x44332211;
    UseShaders(quadVertices, mTexturePixels);
    for (const auto& c : kCases) {
        SCOPED_TRACE(int(c.format));
        constexpr int kSize = 5; // rows with an odd length, each followed by a gap
        const bool blocks = c.format >= Format::DXT1 && c.format <= Format::DXT5;
        const std::size_t count = blocks ? 2 : kSize;
        const std::size_t pitch = c.pixel.size() * count + 3;
        std::vector<std::uint8_t> memory(pitch * count, 0xEE);
        for (std::size_t i = 0; i < count * count; ++i) {
            std::ranges::copy(c.pixel, memory.begin() + long(i / count * pitch + i % count * c.pixel.size()));
        }
        EXPECT_TRUE(c.format == Format::Default || device->CanCreateTexture(c.format));
        const auto texture = MakeTexture({.format = c.format, .width = kSize, .height = kSize});
        device->Write(*texture, 0, 0, memory.data(), pitch);
        device->SetPalette(*texture, palette);
        device->SetTexture(0, texture.get());
        DrawQuad();
        EXPECT_TRUE(IsNear(TakePixel(0, 0), c.argb));
        EXPECT_TRUE(IsNear(TakePixel(63, 63), c.argb));
    }
}

TEST_F(GLTextureTest, ReadsFacesSlicesAndLevels)
{
    const std::uint32_t kColors[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00, 0xFFFF00FF, 0xFF00FFFF};
    const auto cube = MakeTexture({.width = 1, .height = 1, .shape = Shape::Cube});
    const auto volume = MakeTexture({.width = 1, .height = 1, .depth = 4, .shape = Shape::Volume});
    const auto flat = MakeTexture({.width = 4, .height = 4, .levels = 3});
    for (int i = 0; i < 6; ++i) {
        const std::vector<std::uint32_t> pixels(16, kColors[i]);
        device->Write(*cube, 0, i, pixels.data(), 4);
        if (i < 4) {
            device->Write(*volume, 0, i, pixels.data(), 4);
        }
        if (i < 3) {
            device->Write(*flat, i, 0, pixels.data(), std::size_t(4 >> i) * 4);
        }
    }
    const auto pixels = MakeShader(R"(
        sampler2D flatMap : register(s0);
        samplerCUBE cubeMap : register(s1);
        sampler3D volumeMap : register(s2);
        float4 which : register(c0);
        float4 place : register(c1);
        float4 main(float3 uvw : TEXCOORD0) : COLOR
        {
            return tex2D(flatMap, uvw.xy) * which.x + texCUBE(cubeMap, place.xyz) * which.y
                + tex3D(volumeMap, place.xyz) * which.z;
        })",
                                   Stage::Pixel);
    UseShaders(quadVertices, pixels);
    Texture* const kTextures[] = {flat.get(), cube.get(), volume.get()};
    for (int stage = 0; stage < 3; ++stage) {
        device->SetTexture(stage, kTextures[stage]);
        device->Set(stage, Sampler::MipFilter, Point);
    }
    const struct {
        float constants[8];
        float levelBias;
        std::uint32_t argb;
    } kCases[] = {
        {{1, 0, 0, 0, 0, 0, 0, 0}, 0, kColors[0]},
        {{1, 0, 0, 0, 0, 0, 0, 0}, 6, kColors[2]}, // the quad's 16-fold magnification alone gives level -4
        {{0, 1, 0, 0, 1, 0, 0, 0}, 0, kColors[0]},
        {{0, 1, 0, 0, -1, 0, 0, 0}, 0, kColors[1]},
        {{0, 1, 0, 0, 0, -1, 0, 0}, 0, kColors[3]},
        {{0, 1, 0, 0, 0, 0, 1, 0}, 0, kColors[4]},
        {{0, 0, 1, 0, 0.5f, 0.5f, 0.1f, 0}, 0, kColors[0]},
        {{0, 0, 1, 0, 0.5f, 0.5f, 0.9f, 0}, 0, kColors[3]},
    };
    for (const auto& c : kCases) {
        device->SetConstants(Stage::Pixel, 0, c.constants, 2);
        device->Set(0, Sampler::MipLodBias, std::bit_cast<std::uint32_t>(c.levelBias));
        DrawQuad();
        EXPECT_TRUE(IsNear(TakePixel(), c.argb)) << &c - kCases;
    }
}

TEST_F(GLTextureTest, ImpossibleTexturesAreRefused)
{
    const TextureDesc kCases[] = {
        {.format = Format::P4, .width = 4, .height = 4},
        {.format = Format(99), .width = 4, .height = 4},
        {.width = 0, .height = 4},
        {.width = 4, .height = -4},
        {.width = 1 << 20, .height = 1},
        {.width = 4, .height = 4, .levels = 9},
        {.width = 4, .height = 4, .samples = 99},
    };
    for (const TextureDesc& desc : kCases) {
        std::unique_ptr<Texture> texture;
        EXPECT_EQ(device->CreateTexture(desc, texture), Result::Failed) << &desc - kCases;
        EXPECT_FALSE(texture);
    }
}

TEST(GLTextureMemory, IsLimitedAndFreedAgain)
{
    Caps caps;
    caps.videoMemory = 100000;
    caps.depthTextures = false;
    const auto device = Device::Open("offscreen", nullptr, {.width = 64, .height = 64}, &caps);
    const std::size_t free = device->GetFreeTextureMemory();
    EXPECT_EQ(free, 100000u - 2 * 64 * 64 * 4); // the back buffer and its depth
    EXPECT_FALSE(device->CanCreateTexture(Format::D24S8));
    std::unique_ptr<Texture> first, second;
    const TextureDesc desc{.width = 128, .height = 64, .levels = 2};
    EXPECT_EQ(device->CreateTexture(desc, first), Result::Ok);
    EXPECT_EQ(device->GetFreeTextureMemory(), free - (128 * 64 + 64 * 32) * 4);
    EXPECT_EQ(device->CreateTexture(desc, second), Result::OutOfVideoMemory);
    first.reset();
    EXPECT_EQ(device->CreateTexture(desc, second), Result::Ok);
}

TEST(GLTextureMemory, IsAmpleWithoutACard) // otherwise, large textures are loaded anew in every frame
{
    const auto device = Device::Open("offscreen", nullptr, {.width = 64, .height = 64});
    if (!device->GetCaps().hasCard) {
        EXPECT_GT(device->GetFreeTextureMemory(), GetPhysicalMemory() / 5);
    }
}

} // namespace
