#include "common/code/effects/passes/PostProcessManager.h"

#include "common/code/core/BFConsole.h"
#include "common/code/effects/passes/BFRemapSettings.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cmath>

namespace {

// Overrides the mission's colour changes, for trying out values.
bool gOverridesRemap = false;
RemapFrameSettings gRemap;
const BFConsoleVariable kRemapVariables[] = {
    {"remapOverride", &gOverridesRemap, "bool"}, {"renderColorRemap", &gRemap.isEnabled, "bool"},
    {"remapRow1", &gRemap.firstRow, "int"},      {"remapRow2", &gRemap.secondRow, "int"},
    {"remapBlendAmt", &gRemap.blend, "float"},   {"remapScale", &gRemap.scale, "float"},
    {"remapBias", &gRemap.bias, "float"},        {"remapDesat", &gRemap.desaturation, "float"},
};

BFVector4 ToVector(const BFColor& color)
{
    return {color.red, color.green, color.blue, color.alpha};
}

} // namespace

PostProcessManager::PostProcessManager(BFDirect3DRenderer& renderer) : mRenderer(renderer), mPass(renderer) {}

PostProcessManager::~PostProcessManager() = default;

BFPCPixelShader PostProcessManager::MakeShader(const char* entry) const
{
    return mRenderer.GetPCDevice().GetShaderFactory().CreatePixelShaderFromCode("PostProcess.hlsl", entry);
}

bool PostProcessManager::Initialize()
{
    constexpr auto kType = BFPerformanceType::Effect;
    constexpr std::uint32_t kCurveSide = 64, kPaletteSide = 256;
    const auto width = std::uint32_t(mRenderer.GetBackBufferWidth());
    const auto height = std::uint32_t(mRenderer.GetBackBufferHeight());
    BFSurfaceManager& surfaces = mRenderer.GetSurfaceManager();
    mSceneCopy = surfaces.GetRenderTarget(width, height, true, true, kType);
    for (BFRef<BFSurface>* const quarter : {&mBlurA, &mBlurB}) {
        *quarter = surfaces.GetRenderTarget(width / 4, height / 4, false, true, kType);
    }
    mRemapPalette = surfaces.GetRenderTarget(kPaletteSide, kPaletteSide, false, false, kType);
    mLuminanceSurface = surfaces.GetRenderTarget(kCurveSide, kCurveSide, false, false, kType);
    mGammaCurve = surfaces.CreateScratchSurface(kCurveSide, kCurveSide, kType);
    BuildGammaCurve(); // else the first picture would be black

    const std::pair<BFPCPixelShader*, const char*> kShaders[] = {
        {&mCopy, "psCopy"},       {&mGreyTint, "psGreyTint"},     {&mAlphaTint, "psAlphaTint"},
        {&mBlur, "psBlur"},       {&mRemapTable, "psRemapTable"}, {&mRemap, "psRemap"},
        {&mApplyGamma, "psGamma"}};
    const auto makeShaders = [&] {
        bool isWhole = mPass.Initialize();
        for (const auto& [shader, entry] : kShaders) {
            *shader = MakeShader(entry);
            isWhole = isWhole && shader->colour;
        }
        return isWhole;
    };
    mRenderer.GetPCDevice().GetShaderFactory().Prepare([&] { makeShaders(); });
    mIsReady = makeShaders();

    constexpr int kFlatColour = 1;
    BFPCMaterialDescEx glow;
    glow.mSpecialKind = kFlatColour;
    glow.SetDepthState(true, BFPCMaterialDesc::kDepthLessEqual, false, 0);
    mGlowMaterial = mRenderer.FindOrCreateMaterial(glow);
    return mIsReady;
}

void PostProcessManager::CopyView(BFSurface& target)
{
    const BFRect& view = mRenderer.GetViewport();
    const gfx::Rect part = {int(std::lround(view.minX)), int(std::lround(view.minY)),
                            int(std::lround(view.maxX)), int(std::lround(view.maxY))};
    mRenderer.StretchBackBufferToTexture(&part, target, nullptr);
}

void PostProcessManager::DrawSceneCopy(std::span<const BFDynamicVertex> corners,
                                       std::span<const std::uint16_t> triangles)
{
    mPass.DrawMesh({.pixels = mCopy, .textures = {{mSceneCopy.Get(), gfx::Linear}}}, corners, triangles);
}

void PostProcessManager::Render(const RemapFrameSettings& settings, bool withGamma)
{
    const RemapFrameSettings& remap = gOverridesRemap ? gRemap : settings;
    const bool remaps = remap.isEnabled && mRemapTexture;
    const bool followsGamma = withGamma && sFollowsGamma && mLuminanceSurface;
    if (!mIsReady || (!remaps && !followsGamma)) {
        return;
    }
    const bool hasFog = mRenderer.IsFogOn();
    mRenderer.FogOff();
    CopyBackBufferToFull();
    if (remaps) {
        RemapPass(remap, followsGamma ? mSceneCopy.Get() : nullptr);
    }
    if (followsGamma) {
        UpdateGamma();
        mPass.Draw(
            {.pixels = mApplyGamma, .textures = {{mSceneCopy.Get()}, {mGammaCurve.Get(), gfx::Linear}}});
    }
    if (hasFog) {
        mRenderer.FogOn();
    }
}

void PostProcessManager::RemapPass(const RemapFrameSettings& settings, BFSurface* target)
{
    const BFRect viewport = mRenderer.GetViewport();
    const auto width = float(mRemapTexture->GetWidth()), height = float(mRemapTexture->GetHeight());
    const auto getMiddle = [height](int row) { return (float(row) + 0.5f) / height; };
    mRenderer.SaveRenderTarget();
    mRenderer.SetShadowTargets(*mRemapPalette, nullptr);
    mPass.Draw(
        {.pixels = mRemapTable,
         .textures = {{mRemapTexture.Get(), gfx::Linear}},
         .constants = {{settings.bias + 0.5f / width, settings.scale, 0, 0},
                       {getMiddle(settings.firstRow), getMiddle(settings.secondRow), settings.blend, 0}},
         .shift = 0});
    if (target) {
        mRenderer.SetShadowTargets(*target, nullptr);
    } else {
        mRenderer.RestoreRenderTarget();
        mRenderer.SetViewport(viewport);
    }
    mPass.Draw({.pixels = mRemap,
                .textures = {{mSceneCopy.Get()}, {mRemapPalette.Get()}},
                .constants = {{0, 0, 0, settings.desaturation}}});
    if (target) {
        mRenderer.RestoreRenderTarget();
        mRenderer.SetViewport(viewport);
    }
}

void PostProcessManager::TintScreen(const BFColor& color)
{
    const bool hasFog = mRenderer.IsFogOn();
    mRenderer.FogOff();
    CopyBackBufferToFull();
    mPass.Draw({.pixels = mGreyTint, .textures = {{mSceneCopy.Get()}}, .constants = {ToVector(color)}});
    if (hasFog) {
        mRenderer.FogOn();
    }
}
