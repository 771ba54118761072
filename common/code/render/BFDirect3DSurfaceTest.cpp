#include "common/code/render/BFDirect3DSurface.h"

#include "common/code/render/TextureProbe.h"

namespace {

using Format = BFSurface::Format;

class BFSurfaceTest : public TextureProbe {
protected:
    BFSurfaceTest() { Open(); }
};

TEST_F(BFSurfaceTest, SizesAreAdaptedToTheDevice)
{
    const struct {
        int width, height;
        std::uint32_t finalWidth, finalHeight, category;
    } kCases[] = {
        {300, 200, 128, 128, 9}, {256, 256, 256, 256, 10}, {64, 1024, 64, 1024, 10}, {1, 1, 1, 1, 2}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.width);
        WritePicture("picture.bfb", c.width, c.height, 0xFF204060);
        const BFRef<BFSurface> picture = Get("picture.bfb");
        EXPECT_EQ(picture->GetWidth(), c.width);
        EXPECT_EQ(Bind(*picture), 0xFF204060);
        EXPECT_EQ(picture->GetWidth(), c.finalWidth);
        EXPECT_EQ(picture->GetHeight(), c.finalHeight);
        EXPECT_EQ(picture->GetSizeCategory(), c.category);
    }
    EXPECT_EQ(mTextures.GetRenderTarget(800, 600, false, false, kType)->GetSizeCategory(), 12);
    EXPECT_EQ(mTextures.CreateScratchSurface(256, 256, kType, Format::DXT1, 9)->GetByteSize(), 43690);
}

TEST_F(BFSurfaceTest, ConvertsImageFormatsForTheDevice)
{
    const struct {
        const char* name;
        std::array<int, 4> bits;
        std::string pixel;
        Format format;
        std::uint32_t argb;
    } kCases[] = {
        {"24 bits", {8, 8, 8, 0}, "\xFF\x80\x40", Format::X8R8G8B8, 0xFFFF8040},
        {"32 bits", {8, 8, 8, 8}, "\x80\xFF\x40\x20", Format::A8R8G8B8, 0x80FF4020},
        {"5 bits and alpha", {5, 5, 5, 1}, "\x1F\x80", Format::A1R5G5B5, 0x801F},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        std::ostringstream file;
        WriteBytes(file, std::array{1, 8, 8});
        WriteBytes(file, c.bits);
        for (int i = 0; i < 64; ++i) {
            file << c.pixel;
        }
        TestFolder::Write("data/picture.bfb", file.str());
        BFFileSystem::Get().BuildRoots("data/");
        const BFRef<BFSurface> picture = Get("picture.bfb");
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->GetFormat(), c.format);
        ASSERT_TRUE(mRenderer.PrepareTexture(picture.Get(), true));
        std::uint32_t texel = 0;
        const gfx::Rect corner = {0, 0, 1, 1};
        EXPECT_EQ(mRenderer.GetDevice().Read(*picture->GetTexture(), &corner, &texel, 4, true),
                  gfx::Result::Ok);
        EXPECT_EQ(texel, c.argb);
    }
}

// Only the graphics device can decompress the texture, so the test draws it.
TEST_F(BFSurfaceTest, CompressesLevelTextures)
{
    mRenderer.SetTextureCompression(true);
    WritePicture("wall.bfb", 32, 32, 0xFF8400FF);
    const BFRef<BFSurface> wall = mTextures.GetTexture("wall.bfb", BFPerformanceType::Level);
    EXPECT_EQ(wall->GetFormat(), Format::DXT5);
    ASSERT_TRUE(mRenderer.PrepareTexture(wall.Get(), true));

    gfx::Device& device = mRenderer.GetDevice();
    const auto makeShader = [&device](gfx::Stage stage, const char* hlsl) {
        gfx::ShaderCode code;
        std::string messages;
        EXPECT_TRUE(gfx::CompileShader(hlsl, "main", stage, {}, code, messages)) << messages;
        std::unique_ptr<gfx::Shader> shader;
        device.CreateShader(code, shader);
        device.SetShader(stage, shader.get());
        return shader;
    };
    const auto vertexShader = makeShader(gfx::Stage::Vertex, R"(
        struct Corner { float4 place : POSITION; float4 color : COLOR0; float2 uv : TEXCOORD0; };
        Corner main(Corner corner) { return corner; })");
    const auto pixelShader = makeShader(gfx::Stage::Pixel, R"(
        sampler2D map : register(s0);
        float4 main(float4 color : COLOR0, float2 uv : TEXCOORD0) : COLOR { return tex2D(map, uv) * color; })");
    const gfx::Element elements[] = {{0, 0, gfx::ElementType::Float3, gfx::Semantic::Position},
                                     {0, 12, gfx::ElementType::PackedColor, gfx::Semantic::Color},
                                     {0, 16, gfx::ElementType::Float2, gfx::Semantic::TexCoord}};
    std::unique_ptr<gfx::Declaration> layout;
    device.CreateDeclaration(elements, layout);
    device.SetDeclaration(layout.get());
    device.SetTexture(0, wall->GetTexture());
    device.Set(gfx::State::CullMode, gfx::CullNone);
    mRenderer.BeginFrame();
    const std::uint32_t color = 0xFFFFFF80;
    const BFDynamicVertex corners[] = {
        {{-1, 1, 0}, color, 0, 0}, {{3, 1, 0}, color, 2, 0}, {{-1, -3, 0}, color, 0, 2}};
    EXPECT_TRUE(mRenderer.GetDrawManager().DrawTriangles(corners, std::array<std::uint16_t, 3>{0, 1, 2}));
    const gfx::Picture picture = gfx::TakePicture(device, *device.GetBackBuffer());
    EXPECT_TRUE(gfx::IsNear(picture.At(40, 20), 0xFF840080));
}

TEST_F(BFSurfaceTest, ConvertsPixelValuesToColours)
{
    const struct {
        Format format;
        std::uint32_t value;
        BFColor color;
    } kCases[] = {
        {Format::R8G8B8, 0xFFFF0033, {1, 0, 0.2f, 0}},
        {Format::A8R8G8B8, 0x33FF0000, {1, 0, 0, 0.2f}},
        {Format::R5G6B5, 0xFFFF, {248 / 255.0f, 252 / 255.0f, 248 / 255.0f, 0}},
        {Format::A1R5G5B5, 0xFFFF, {248 / 255.0f, 248 / 255.0f, 248 / 255.0f, 1}},
        {Format::A4R4G4B4, 0x0F00, {240 / 255.0f, 0, 0, 0}},
    };
    for (const auto& c : kCases) {
        const BFColor color = mTextures.CreateScratchSurface(1, 1, kType, c.format)->ValueToColor(c.value);
        EXPECT_FLOAT_EQ(color.red, c.color.red);
        EXPECT_FLOAT_EQ(color.green, c.color.green);
        EXPECT_FLOAT_EQ(color.blue, c.color.blue);
        EXPECT_FLOAT_EQ(color.alpha, c.color.alpha);
    }
}

TEST_F(BFSurfaceTest, ReplacedImageSurvivesReloading)
{
    WritePicture("poster.bfb", 32, 32, 0xFF000000);
    const BFRef<BFSurface> poster = Get("poster.bfb");
    Bind(*poster);
    BFB image;
    image.SetFromPixels(std::vector<std::uint8_t>(64 * 16 * 3, 255), 64, 16, 3, BFB::Format::R8G8B8);
    poster->ReplaceImage(image);
    EXPECT_EQ(Bind(*poster), 0xFFFFFFFF);
    EXPECT_EQ(poster->GetWidth(), 32);
    mTextures.ReloadTextures(kType);
    mMemory.EvictAll();
    EXPECT_EQ(Bind(*poster), 0xFFFFFFFF);
}

TEST_F(BFSurfaceTest, GeneratesLookupTables)
{
    const auto make = [this](std::uint32_t width, std::uint32_t height, auto generate, auto... arguments) {
        const BFRef<BFSurface> table = mTextures.CreateScratchSurface(width, height, kType);
        generate(*table, arguments...);
        return table;
    };
    const auto read = [](const BFRef<BFSurface>& table, std::uint32_t x, std::uint32_t y) {
        return table->GetPixel(x, y).alpha;
    };
    using S = BFDirect3DSurface;
    const auto atten = make(129, 129, S::Generate2DAttenMap);
    EXPECT_EQ(read(atten, 64, 64), 0);
    EXPECT_NEAR(read(atten, 96, 64), 0.25f, 0.003f);
    EXPECT_EQ(read(atten, 0, 64), 1);
    EXPECT_EQ(read(make(128, 1, S::Generate1DAttenMap), 127, 0), 1);
    EXPECT_EQ(read(make(129, 129, S::Generate2DFalloffMap), 64, 64), 1);
    EXPECT_EQ(read(make(129, 129, S::Generate2DFalloffMap), 5, 5), 0);
    EXPECT_GT(read(make(129, 129, S::Generate2DSquareFalloffMap), 5, 5), 0);
    EXPECT_NEAR(read(make(513, 1, S::Generate1DSpecularPowerMap, 2.0f, 0.8f), 256, 0), 0.2f, 0.003f);
    EXPECT_NEAR(read(make(257, 1, S::Generate1DFresnelMap, 1.0f, 0.2f), 128, 0), 0.6f, 0.003f);

    const BFRef<BFSurface> noise = mTextures.CreateScratchVolumeSurface(32, 32, 32, kType, Format::A8);
    S::Generate3DNoise(*noise, 16, 0.125f, 0.01f, 1, 8);
    EXPECT_TRUE(mRenderer.PrepareTexture(noise.Get(), true));
    EXPECT_EQ(noise->GetTexture()->desc.depth, 32);
    const BFRef<BFSurface> shine = mTextures.GetProceduralTexture("shine", 16, {0, 0, 1}, kType);
    EXPECT_TRUE(mRenderer.PrepareTexture(shine.Get(), true));
}

} // namespace
