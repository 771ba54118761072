/*
 * Redraws a copy of the scene, displaced by scrolling noise, where hot air or the horizon strip
 * has marked the picture. The marks go into the alpha channel of the back buffer, and mScreen then
 * blends by that alpha. Draw therefore has a fixed order: copy the scene, clear the alpha, write
 * the marks, draw the screen. The scroll, tiling and strength settings are globals, shared by all
 * instances and tied to console variables.
 */
#include "common/code/effects/passes/HeatDistortion.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFMath.h"
#include "common/code/effects/ParticleEffect.h"
#include "common/code/effects/WorldTriangles.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/view/BFCamera.h"

#include <algorithm>
#include <cmath>

namespace {

using Desc = LensMesh::Desc;
using Area = LensMesh::Area;

BFVector2 gScroll = {0, 0.075f}; // scroll speed of the noise, per second
float gTiles = 2;                // repeats of the noise across 640 pixels
float gScale = 0.005f;
float gAddedAlpha = 0;
const BFConsoleVariable kVariables[] = {
    {"uScrollRate", &gScroll.x, "float"}, {"vScrollRate", &gScroll.y, "float"},
    {"heatTile", &gTiles, "float"},       {"heatScale", &gScale, "float"},
    {"alphaMod", &gAddedAlpha, "float"},
};

LensMesh MakeScreen(const PostProcessManager& passes)
{
    constexpr int kHeatHaze = 11;
    Desc desc = LensMesh::GetDesc();
    desc.mSpecialKind = kHeatHaze;
    desc.SetState(Desc::kTestsAlpha, false);
    // The mask is already in the target: alpha 0 leaves a pixel as it is, 1 replaces it with the
    // displaced copy, and values between mix the two.
    desc.SetBlend(Desc::kDestAlpha, Desc::kInvDestAlpha);
    desc.SetPrimaryTexture(passes.GetSceneCopy(), 1, Desc::kClamp, Desc::kLinear);
    desc.SetDistortionTexture(LensMesh::GetTexture("heat_noise.bfb"), Desc::kWrap, Desc::kLinear, nullptr, 0,
                              1);
    return {desc, std::array{Area{}, Area{}}};
}

BFRef<BFPCPrimitive> MakeMask()
{
    constexpr int kAdditive = 12;
    Desc desc;
    desc.mSpecialKind = kAdditive;
    desc.SetState(Desc::kPrivate, true);
    // Unlike the lens overlays, the mask is tested against depth, so hot air behind a wall leaves
    // no mark on it.
    desc.SetDepthState(true, Desc::kDepthLessEqual, false, 0);
    return BFRenderer::Get()->FindOrCreateMaterial(desc);
}

} // namespace

HeatDistortion::HeatDistortion(const PostProcessManager& passes)
    : mScreen(MakeScreen(passes)), mMask(MakeMask()), mCurve(LensMesh::GetTexture("heat_horizon_curve.bfb"))
{
}

void HeatDistortion::Draw(const BFCamera& camera, std::span<ParticleEffect* const> effects, float seconds,
                          PostProcessManager& passes)
{
    std::vector<ParticleEffect*> hot;
    std::ranges::copy_if(effects, std::back_inserter(hot), [&camera](const ParticleEffect* effect) {
        const ParticleEffect::LightKind kind = effect->mLightKind;
        return (kind == ParticleEffect::kHotAir || kind == ParticleEffect::kOnlyHotAir) &&
               effect->IsStarted() && effect->IsInView(camera);
    });
    // Returns before the costly copy. The noise does not scroll in such frames either.
    if (hot.empty() && !mHorizon) {
        return;
    }
    constexpr float kWidth = 640, kHeight = 480;
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    // The copy must precede the marks, and old alpha must go, or the picture would shimmer where
    // there is no heat.
    passes.CopyBackBufferToFull();
    passes.ClearScreenAlpha();
    BFCamera view = camera;
    // Sorted or batched drawing could run after the colour mask and the material override have
    // been undone.
    view.mSortedDraw = view.mBatching = false; // draws immediately
    view.Apply();
    renderer.SetColorWriteMask(false, false, false, true);
    // Drawn before the override is set, because the strip needs its own curve texture.
    if (mHorizon) {
        DrawHorizon(view);
    }
    mMask->SetColor({1, 1, 1, std::clamp(1 + gAddedAlpha, 0.0f, 1.0f)});
    renderer.SetMaterialOverride(mMask);
    for (ParticleEffect* const effect : hot) {
        effect->GetEmitter().Draw(view, kEffectCategory);
    }
    // Both must be undone before mScreen is drawn, or it would use the mask material and change no
    // colours.
    renderer.ClearMaterialOverride();
    renderer.SetColorWriteMask(true, true, true, true);

    // The noise wraps at 1, so dropping whole repeats is invisible and keeps the offset precise.
    // At 0.075 per second, one repeat takes about 13 seconds.
    mShift.x = std::fmod(mShift.x + seconds * gScroll.x, 1.0f);
    mShift.y = std::fmod(mShift.y + seconds * gScroll.y, 1.0f);
    const auto width = float(renderer.GetBackBufferWidth()), height = float(renderer.GetBackBufferHeight());
    // At 1280 by 960 pixels this gives 4 by 3 repeats, each 320 pixels wide and high.
    mScreen.SetArea({{}, {gTiles * width / kWidth, gTiles * height / kHeight * height / width}});
    mScreen.GetMaterial().SetBumpMatrix({gScale, 0, 0, gScale});
    mScreen.GetMaterial().mEffect.shift = mShift;
    mScreen.Draw();
    // Puts back the caller's camera in place of the changed copy.
    camera.Apply();
}

// Builds an upright, curved strip around the eye. It turns with the heading of the camera but not
// with its pitch, so it stays level when the player looks up or down.
void HeatDistortion::DrawHorizon(const BFCamera& camera) const
{
    constexpr int kParts = 12;
    constexpr float kReach = kBFPi / 2;
    const BFVector3 forward = camera.GetView().forward;
    const float heading = std::atan2(forward.y, forward.x);
    const std::uint32_t colour = BFColor{1, 1, 1, mHorizon->opacity}.ToARGB();
    const auto getCorner = [&](int i, float side) { // side: 1 the upper edge, -1 the lower one
        const float angle = (float(i) / kParts - 0.5f) * kReach;
        // The arc has 1.5 times the radius, and its centre lies half a radius behind the eye. The
        // strip is thus exactly one radius away straight ahead, and its ends, at angles of 45
        // degrees, appear about 62 degrees to each side.
        const float x = mHorizon->radius * (1.5f * std::cos(angle) - 0.5f);
        const float y = mHorizon->radius * 1.5f * std::sin(angle);
        const BFVector3 way = {x * std::cos(heading) - y * std::sin(heading),
                               x * std::sin(heading) + y * std::cos(heading), side * mHorizon->height};
        // The last value is 0 at the upper edge and 1 at the lower one, which runs the curve
        // texture from top to bottom.
        return BFDynamicVertex{camera.mEye + way, colour, 0, (1 - side) / 2};
    };
    WorldTriangles strip;
    for (int i = 0; i < kParts; ++i) {
        // Neighbours compute their common edge from the same index, so no gap opens between them.
        strip.AddQuad({getCorner(i, 1), getCorner(i, -1), getCorner(i + 1, -1), getCorner(i + 1, 1)});
    }
    strip.Draw(*mCurve, WorldTriangles::kReplaces);
}
