// Blurs a copy of the picture at a quarter of its width and height, which also makes marked objects glow.
#include "common/code/effects/passes/PostProcessManager.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/view/BFCamera.h"

#include <algorithm>
#include <cmath>

namespace {

struct Term { // a bell curve; profiles add up two
    float spread, amplitude;
};
constexpr std::array<std::array<Term, 2>, 7> kProfiles = {{{{{0.18f, 0.24f}, {4.5f, 0.41f}}},
                                                           {{{0.18f, 0.06f}, {4.5f, 0.11f}}},
                                                           {{{0.25f, 0.06f}, {3.0f, 0.15f}}},
                                                           {{{0.5f, 0.55f}, {}}},
                                                           {{{0.18f, 0.24f}, {4.5f, 0.41f}}},
                                                           {{{0.2f, 0.3f}, {}}},
                                                           {{{0.11f, 0.1f}, {4.5f, 0.11f}}}}};
constexpr std::size_t kTapsPerDraw = 8;

BFVector4 GetGlowColour(std::uint32_t argb, bool isGrey)
{
    BFColor colour;
    colour.SetFromARGB(argb);
    const float grey = 0.3f * colour.red + 0.59f * colour.green + 0.11f * colour.blue;
    return isGrey ? BFVector4{grey, grey, grey, 1} : BFVector4{colour.red, colour.green, colour.blue, 1};
}

} // namespace

int PostProcessManager::FindKernel(int profile, int taps) const
{
    const auto kernel = std::ranges::find_if(
        mKernels, [&](const Kernel& k) { return k.profile == profile && k.tapCount == taps; });
    return kernel == mKernels.end() ? kNoKernel : int(kernel - mKernels.begin());
}

int PostProcessManager::BuildKernel(int profile, int taps)
{
    Kernel& kernel = mKernels.emplace_back(Kernel{profile, taps, {}});
    const float half = float(taps - 1) * 0.5f;
    for (int i = 0; i < taps; ++i) {
        const float x = float(i) - half - 0.1f;
        float weight = 0;
        for (const Term& term : kProfiles.at(std::size_t(profile))) {
            weight += half > 0 ? term.amplitude * std::exp(-term.spread * x * x / (half * half)) : 0;
        }
        kernel.taps.push_back({x, weight});
    }
    return int(mKernels.size()) - 1;
}

void PostProcessManager::Blur(int kernel, float strength)
{
    const auto width = float(mBlurA->GetWidth()), height = float(mBlurA->GetHeight());
    const Kernel& taps = mKernels.at(std::size_t(kernel));
    const BFRect viewport = mRenderer.GetViewport();
    mRenderer.SaveRenderTarget();
    BlurDirection(*mBlurA, *mBlurB, taps, strength, {1 / width, 0, 0, 0});
    BlurDirection(*mBlurB, *mBlurA, taps, strength, {0, 1 / height, 0, 0});
    mRenderer.RestoreRenderTarget();
    mRenderer.SetViewport(viewport);
}

void PostProcessManager::BlurScreen(float strength)
{
    constexpr int kProfile = 0, kTaps = 8;
    CopyBackBufferToQuarter();
    const int kernel = FindKernel(kProfile, kTaps);
    Blur(kernel == kNoKernel ? BuildKernel(kProfile, kTaps) : kernel, strength);
}

void PostProcessManager::BlurDirection(BFSurface& source, BFSurface& target, const Kernel& kernel,
                                       float strength, const BFVector4& direction)
{
    mRenderer.SetShadowTargets(target, nullptr);
    for (std::size_t first = 0; first < kernel.taps.size(); first += kTapsPerDraw) {
        std::array<BFVector4, kTapsPerDraw> taps{};
        for (std::size_t i = first; i < std::min(first + kTapsPerDraw, kernel.taps.size()); ++i) {
            const Tap& tap = kernel.taps[i];
            taps[i - first] = {direction.x * tap.offset, direction.y * tap.offset, strength * tap.weight, 0};
        }
        mRenderer.GetPCDevice().SetPSVectors(0, taps);
        mPass.Draw({.pixels = mBlur, .textures = {{&source}}, .adds = first > 0});
    }
}

void PostProcessManager::RenderGlow(const BFCamera& camera, const BFDrawBatchList& glowing)
{
    if (!mIsReady || glowing.GetRows().empty()) {
        return;
    }
    const bool hasFog = mRenderer.IsFogOn(), isGrey = mRenderer.GetAlternateVision();
    const BFStencilSettings stencil = mRenderer.GetStencilSettings();
    mRenderer.SetAlternateVision(false); // the colours are grey already
    for (const BFDrawBatchList::Row& row : glowing.GetRows()) {
        const int profile = row.key.bytes[1] - 1, taps = row.key.bytes[2];
        if (profile < 0 || profile >= int(kProfiles.size())) {
            continue;
        }
        mRenderer.RestoreMainTargets();
        DrawGlowSilhouettes(camera, row, isGrey);
        const int kernel = FindKernel(profile, taps);
        Blur(kernel == kNoKernel ? BuildKernel(profile, taps) : kernel, row.key.strength);
        mRenderer.SetStencilState(stencil);
        mRenderer.SetViewport(camera.mViewport);
        mPass.Draw({.pixels = mCopy, .textures = {{mBlurA.Get(), gfx::Linear}}, .adds = true, .shift = 1});
    }
    mRenderer.SetAlternateVision(isGrey);
    camera.Apply();
    if (hasFog) {
        mRenderer.FogOn();
    }
}

void PostProcessManager::ClearScreenAlpha()
{
    mRenderer.FogOff();
    mRenderer.SetColorWriteMask(false, false, false, true);
    mPass.Draw({.pixels = mRenderer.GetPCDevice().GetShaders().psFlat, .constants = {{0, 0, 0, 0}}});
    mRenderer.SetColorWriteMask(true, true, true, true);
}

// Marks silhouettes in the screen's alpha. This also works with multisampling, which other render targets
// lack.
void PostProcessManager::DrawGlowSilhouettes(const BFCamera& camera, const BFDrawBatchList::Row& row,
                                             bool isGrey)
{
    BFCamera view = camera;
    bool isFirst = true;
    for (const BFDrawBatchList::Bucket& bucket : row.buckets) {
        ClearScreenAlpha();
        mRenderer.SetColorWriteMask(false, false, false, true);
        view.Apply();
        mRenderer.SetMaterialOverride(mGlowMaterial);
        BFDrawBatchList::DrawRowBucket(view, bucket);
        mRenderer.ClearMaterialOverride();
        mRenderer.SetColorWriteMask(true, true, true, true);
        mRenderer.FogOff();
        CopyBackBufferToFull();
        mRenderer.SetShadowTargets(*mBlurA, nullptr);
        mPass.Draw({.pixels = mAlphaTint,
                    .textures = {{mSceneCopy.Get(), gfx::Linear}},
                    .constants = {GetGlowColour(bucket.colour, isGrey)},
                    .adds = !isFirst});
        mRenderer.RestoreMainTargets();
        isFirst = false;
    }
}
