#include "common/code/render/BFPCLightConstants.h"
#include "common/code/render/MaterialProbe.h"

namespace {

class BFPCShadersTest : public MaterialProbe {
protected:
    void SetPS(int reg, const std::vector<BFVector4>& values) { mDevice->SetPSVectors(reg, values); }
    void SetVS(int reg, const std::vector<BFVector4>& values) { mDevice->SetVSVectors(reg, values); }
};

// The ball's centre faces the camera; its vertices are half grey.
TEST_F(BFPCShadersTest, ShadersProduceTheExpectedColours)
{
    BFFileSystem::Get().BuildRoots("assets/sample/");
    ASSERT_EQ(gfx::TakeErrors([&] { mDevice->RestoreDeviceObjects(); }), "");
    BFPCShaders& s = mDevice->GetShaders();
    const BFPCLightShaders& lights = *mDevice->GetLightShaders();
    BFPCTransformState& transforms = mDevice->GetTransforms();
    const BFRef<BFSurface> brown = MakeTexture(0xFFC86432),
                           blue = MakeTexture(0x80204060), // half transparent
        flat = MakeTexture(0xFF8080FF), white = MakeTexture(0xFFFFFFFF),
                           shine = mRenderer.GetSurfaceManager().CreateScratchSurface(
                               512, 1, BFPerformanceType::Effect, gfx::Format::A8);
    BFDirect3DSurface::Generate1DSpecularPowerMap(*shine, 20, 1);
    const BFMatrix surroundings = transforms.GetEnvironmentMatrix(), screen = transforms.GetScreenMatrix(),
                   spot = BuildSpotLightMatrix({-4, 0, 0}, {1, 0, 0}, 25, 10), picture = spot.Transpose();
    constexpr std::uint32_t kAmbient = 0, kDirectional = 1, kPoint = 0x100, kFog = BFPCShaderVariantMap::kFog;
    const std::vector<BFVector4> noLight = {{0.25f, 0.25f, 0.25f, 1}},
                                 sun = {{0, 0, 0, 1}, {0.6f, 0, -0.8f, 1}, {1, 0.5f, 0, 1}},
                                 lamp = {{0, 0, 0, 1}, {-3, 0, 0, 0.2f}, {2, 4, 0, 1}},
                                 ahead = {{1, 0, 0, 1}, {1, 1, 1, 1}}, halfway = {{-2, 0, 0, 0.5f}};

    const struct {
        const BFPCShader& vertices;
        const BFPCPixelShader& pixels;
        std::vector<BFRef<BFSurface>> textures;
        std::uint32_t argb;
        const BFMatrix* matrix = nullptr;                        // registers 0 to 3
        std::vector<BFVector4> lights{};                         // from register 11 on
        std::vector<BFVector4> constants{{0.5f, 0.5f, 0.5f, 1}}; // for the pixel shader
        bool monochrome = false;
    } kCases[] = {
        {s.vsDiffuse.plain, s.psColour, {}, 0xFF808080},
        {s.vsDiffuse.plain, s.psTexture, {brown}, 0xFFC86432},
        {s.vsDiffuse.plain, s.psTexture, {brown}, 0xFF787D70, nullptr, {}, {}, true},
        {s.vsDiffuse.plain, s.psTextureModulate, {brown}, 0xFF643219},
        {s.vsDiffuse.plain, s.psTextureModulate2x, {brown}, 0xFFC86432},
        {s.vsDiffuse.plain, s.psTwoMaps2x, {brown, blue}, 0xFF323226},
        {s.vsFogOverlay, s.psColour, {}, 0x8000FF00}, // at distance 3, in fog from 2 to 4
        {s.vsFogOverlay, s.psFogAlphaTest, {blue}, 0x8000FF00, nullptr, {}, {{0, 0, 0, 0.4f}}},
        {s.vsFogOverlay, s.psFogAlphaTest, {blue}, 0xFF00FF00, nullptr, {}, {{0, 0, 0, 0.6f}}}, // cut out
        {s.vsSphereEnv.plain, s.psTextureFactor, {brown}, 0xFF643219, &surroundings},
        {s.vsPrimarySphereEnv.plain, s.psPrimarySphereEnv, {blue, brown}, 0x80745249, &surroundings},
        {s.vsPrimarySphereEnv.plain, s.psPrimarySphereEnvLit, {blue, brown}, 0x80847279, &surroundings},
        {s.vsPrimarySphereEnv.plain, s.psSpecEnv, {blue, brown}, 0x8032190D, &surroundings},
        {s.vsDarkmapSphereEnv.plain, s.psDarkmapSphereEnv, {brown, blue, brown}, 0xFF96643F, &surroundings},
        {s.vsSpecMaskSphereEnv.plain, s.psSpecMaskSphereEnv, {brown, blue, brown}, 0xFFFA7D3E, &surroundings},
        {s.vsPrimaryScreenMap.plain, s.psPrimaryScreenMap, {brown, blue, brown}, 0xFFFA7D3E, &screen},
        {s.vsProjector, s.psProjector, {brown}, 0xFF643219, &picture},
        {s.vsProjector, s.psProjectorTextured, {brown, white}, 0xFF643219, &picture},
        {s.vsAttenLight,
         s.psAttenLight,
         {mDevice->GetAttenMap2D(), mDevice->GetAttenMap1D()},
         0xBF606060,
         nullptr,
         halfway},
        {s.vsAttenLight,
         s.psAttenLightTextured,
         {mDevice->GetAttenMap2D(), mDevice->GetAttenMap1D(), white},
         0xFF606060,
         nullptr,
         halfway},
        {s.vsDiffuseDynLit.Find(kAmbient), s.psColour2x, {}, 0xFF202020, nullptr, noLight},
        {s.vsDiffusePmDynLit.Find(kDirectional), s.psTextureModulate2x, {white}, 0xFF4D2600, nullptr, sun},
        {s.vsDiffusePmDynLit.Find(kPoint | kFog), s.psTextureModulate2x, {white}, 0xFF408000, nullptr, lamp},
        {lights.vsPixelLight[0][0][0],
         lights.psPixelLight[0][0],
         {shine, blue},
         0xFF404040,
         nullptr,
         ahead,
         {{1, 1, 1, 1}, {-1, 0, 0, 1}, {-4, 0, 0, 1}}},
        {lights.vsPixelLight[2][0][0],
         lights.psPixelLight[2][0],
         {flat, shine},
         0xFF808080,
         nullptr,
         ahead,
         {{1, 1, 1, 1}}},
        {lights.vsPixelLight[0][0][2],
         lights.psPixelLight[0][2],
         {shine, blue, mDevice->GetFalloffMap()},
         0xFF303030,
         &spot,
         ahead,
         {{1, 1, 1, 1}, {-3, 0, 0, 0.25f}, {1, 0, 0, 0}, {-4, 0, 0, 1}}},
    };
    int cell = 0;
    for (const auto& c : kCases) {
        for (std::size_t stage = 0; stage < c.textures.size(); ++stage) {
            Bind(int(stage), c.textures[stage]);
        }
        if (c.matrix) {
            mDevice->SetVSMatrix(0, *c.matrix);
        }
        if (!c.lights.empty()) {
            SetVS(kFirstLightRegister, c.lights);
        }
        if (!c.constants.empty()) {
            SetPS(0, c.constants);
        }
        mRenderer.SetAlternateVision(c.monochrome);
        transforms.SetFog({0, 1, 0, 1}, 2, 4); // SetAlternateVision has overwritten it
        SetCell(cell++);
        Draw(c.vertices, c.pixels);
    }
    const gfx::Picture drawn =
        gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
    cell = 0;
    for (const auto& c : kCases) {
        EXPECT_TRUE(gfx::IsNear(TakeMiddle(drawn, cell), c.argb)) << "case " << cell;
        ++cell;
    }
}

// A decal that is 1% of its distance behind another surface is hidden.
TEST_F(BFPCShadersTest, DecalsOnlyShowOnTheirOwnSurface)
{
    constexpr float kInFront = -0.0001f;
    constexpr std::uint32_t kGrey = 0xFF808080, kWhite = 0xFFFFFFFF;
    const BFPCShader place =
        mDevice->GetShaderFactory().CreateVertexShaderFromCode("Diffuse.hlsl", "vsDiffuse");
    const BFPCPixelShader colour =
        mDevice->GetShaderFactory().CreatePixelShaderFromCode("Texture.hlsl", "psFactor");
    BFPCTransformState& transforms = mDevice->GetTransforms();
    int cell = 0;
    for (const float distance : {1.0f, 13.0f, 100.0f}) {
        BFCamera camera;
        camera.SetLookAt({kWallDistance - distance, 0, 0}, {kWallDistance, 0, 0}, {0, 0, 1});
        camera.mFieldOfView = 0.6f;
        camera.mNear = 0.1f;
        camera.mFar = 1000;
        camera.UpdateMatrices();
        transforms.SetView(camera.GetView());
        for (const float behind : {0.0f, distance / 100}) {
            SetCell(cell);
            transforms.SetWorldMatrix({});
            mDevice->SetDepth(true, gfx::LessEqual, true, 0);
            SetPS(0, {{0.5f, 0.5f, 0.5f, 1}});
            Draw(place, colour, kWall);
            transforms.SetWorldMatrix({{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {behind, 0, 0, 1}});
            mDevice->SetDepth(true, gfx::Less, false, kInFront);
            SetPS(0, {{1, 1, 1, 1}});
            Draw(place, colour, kWall);
            const gfx::Picture drawn =
                gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
            EXPECT_TRUE(gfx::IsNear(TakeMiddle(drawn, cell++), behind > 0 ? kGrey : kWhite))
                << distance << ", " << behind;
        }
    }
}

// A light to the right of the camera casts the ball's shadow on the left half of the wall.
TEST_F(BFPCShadersTest, ShadowsFallOnTheWall)
{
    constexpr int kMapSize = 128;
    gfx::Device& device = mRenderer.GetDevice();
    const auto makeMap = [&](gfx::Format format) {
        std::unique_ptr<gfx::Texture> map;
        EXPECT_EQ(device.CreateTexture(
                      {.format = format, .width = kMapSize, .height = kMapSize, .target = true}, map),
                  gfx::Result::Ok);
        return map;
    };
    const auto colours = makeMap(gfx::Format::R32F), depths = makeMap(gfx::Format::D24S8);
    const BFPCShader wall =
        mDevice->GetShaderFactory().CreateVertexShaderFromCode("Diffuse.hlsl", "vsDiffuse");
    const BFPCPixelShader plain =
        mDevice->GetShaderFactory().CreatePixelShaderFromCode("Texture.hlsl", "psColour");
    const float texel = 1.0f / kMapSize;
    SetPS(5, {{0, 0, 0, 1}, {}, {0.25f, 0.25f, 0.25f, 1}, {0.75f, 0.75f, 0.75f, 1}, {0, 0, texel, kMapSize}});
    std::vector<BFVector4> jitter;
    for (const auto& [x, y] :
         {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}}) {
        jitter.push_back({float(x) * texel, float(y) * texel, 0, 0});
    }
    SetPS(10, jitter);

    int cell = 0;
    for (const bool hardware : {false, true}) {
        const BFPCLightShaders shaders(mDevice->GetShaderFactory(), hardware);
        device.SetTargets(colours.get(), depths.get());
        device.Clear(gfx::ClearTarget | gfx::ClearDepth, ~0u, 1, 0);
        mDevice->SetBlend(false);
        mDevice->SetAlphaTest(false);
        const BFCamera light = LookFrom({-4, -2, 0});
        SetVS(24, {{0.001f, 0, 0, 0}});
        Draw(shaders.vsDepth, shaders.psDepth);

        device.SetTargets(device.GetBackBuffer(), device.GetBackDepth());
        LookFrom({-4, 0, 0});
        for (const BFPCPixelShader& shadow : shaders.psShadow[BFPCLightShaders::kDirectional]) {
            SetCell(cell++);
            mDevice->SetBlend(false);
            mDevice->SetAlphaTest(false);
            Draw(wall, plain, kWall);
            mDevice->SetBlend(true, gfx::DestColor, gfx::Zero);
            mDevice->SetAlphaTest(true);
            mDevice->SetVSMatrix(
                0, mDevice->GetTransforms().GetShadowMatrix(light.GetViewProjection() * kTextureBias));
            SetVS(kFirstLightRegister, {{1, 0, 0, 0}});
            device.SetTexture(0, hardware ? depths.get() : colours.get());
            mDevice->SetFilters(0, hardware ? BFPCDevice::Filters{gfx::Linear, gfx::Linear, gfx::NoFilter}
                                            : BFPCDevice::Filters{gfx::Point, gfx::Point, gfx::NoFilter});
            mDevice->SetAddress(0, {gfx::Clamp, gfx::Clamp});
            Draw(shaders.vsShadowReceive[BFPCLightShaders::kDirectional], shadow, kWall);
        }
    }
    const gfx::Picture drawn = gfx::TakePicture(device, *device.GetBackBuffer());
    for (int i = 0; i < cell; ++i) {
        const int middle = i * kCell + kCell / 2; // the shadow is 1 to the left; the view is almost 4 wide
        EXPECT_TRUE(gfx::IsNear(drawn.At(middle - 17, kCell / 2) & 0xFFFFFF, 0x202020)) << i;
        EXPECT_TRUE(gfx::IsNear(drawn.At(middle + 28, kCell / 2) & 0xFFFFFF, 0x808080)) << i;
    }
}

// A shadow removes a light in proportion to its strength; on lit objects, the light is only added outside it.
TEST_F(BFPCShadersTest, ShadowsRemoveTheLightThatCastsThem)
{
    mDevice->RestoreDeviceObjects();
    const BFPCLightShaders& shaders = *mDevice->GetLightShaders();
    gfx::Device& device = mRenderer.GetDevice();
    std::unique_ptr<gfx::Texture> depths;
    ASSERT_EQ(
        device.CreateTexture({.format = gfx::Format::D24S8, .width = 8, .height = 8, .target = true}, depths),
        gfx::Result::Ok);
    const BFRef<BFSurface> white = MakeTexture(0xFFFFFFFF);
    const BFVector4 place = {-3, 0, 0, 0.25f}, ahead = {1, 0, 0, 1}, dark = {0, 0, 0, 1}; // 2 from the ball
    mDevice->SetVSMatrix(
        0, mDevice->GetTransforms().GetShadowMatrix(LookFrom({-4, 0, 0}).GetViewProjection() * kTextureBias));
    SetPS(5, {place, {1, 0, 0, 0.9f}, {0.25f, 0.25f, 0.25f, 1}, {0.75f, 0.75f, 0.75f, 1}});
    SetPS(9, {{0, 0, 0.125f, 8}, {}});

    using L = BFPCLightShaders;
    const BFRef<BFSurface> cone = mDevice->GetFalloffMap(), flat = mDevice->GetAttenMap2D(),
                           deep = mDevice->GetAttenMap1D();
    const struct {
        const BFPCShader& vertices;
        const BFPCPixelShader& pixels;
        int mapStage;
        std::vector<BFRef<BFSurface>> textures;
        std::vector<BFVector4> lights;
        std::uint32_t lit, shadowed;
    } kCases[] = {
        {shaders.vsShadowReceive[L::kDirectional],
         shaders.psShadow[L::kDirectional][0],
         0,
         {},
         {ahead, {}, {}},
         0xFFFFFF,
         0xFF404040},
        {shaders.vsShadowReceive[L::kPoint],
         shaders.psShadow[L::kPoint][0],
         0,
         {flat, deep},
         {place, ahead, {}},
         0xFFFFFF,
         0xBF707070},
        {shaders.vsShadowReceive[L::kSpot],
         shaders.psShadow[L::kSpot][0],
         0,
         {cone, flat, deep},
         {place, ahead, {}},
         0xFFFFFF,
         0xBF707070},
        {shaders.vsShadowReceiveLit[L::kDirectional],
         shaders.psShadowTextured[0],
         1,
         {white},
         {dark, {0.6f, 0, -0.8f, 1}, {1, 0.5f, 0, 1}},
         0xFF994D00,
         0xFF000000},
        {shaders.vsShadowReceiveLit[L::kPoint],
         shaders.psShadowTextured[0],
         1,
         {white},
         {dark, place, {2, 4, 0, 1}},
         0xFF80FF00,
         0xFF000000},
        {shaders.vsShadowReceiveLit[L::kSpot],
         shaders.psShadowTextured[0],
         1,
         {white},
         {dark, place, ahead, {2, 4, 0, 0.9f}},
         0xFF80FF00,
         0xFF000000},
    };
    int cell = 0;
    for (const float depth : {1.0f, 0.0f}) {
        device.SetTargets(nullptr, depths.get());
        device.Clear(gfx::ClearDepth, 0, depth, 0);
        device.SetTargets(device.GetBackBuffer(), device.GetBackDepth());
        for (const auto& c : kCases) {
            for (int stage = c.mapStage == 0 ? 1 : 0; const BFRef<BFSurface>& texture : c.textures) {
                Bind(stage++, texture);
            }
            device.SetTexture(c.mapStage, depths.get());
            mDevice->SetFilters(c.mapStage, {gfx::Linear, gfx::Linear, gfx::NoFilter});
            SetVS(kFirstLightRegister, c.lights);
            SetCell(cell++);
            Draw(c.vertices, c.pixels);
        }
    }
    const gfx::Picture drawn = gfx::TakePicture(device, *device.GetBackBuffer());
    for (std::size_t i = 0; i < std::size(kCases); ++i) {
        EXPECT_TRUE(gfx::IsNear(TakeMiddle(drawn, int(i)), kCases[i].lit)) << "case " << i;
        EXPECT_TRUE(gfx::IsNear(TakeMiddle(drawn, int(i + std::size(kCases))), kCases[i].shadowed))
            << "case " << i;
    }
}

} // namespace
