/*
 * Tints the view and lets nearby people and weapons glow in it, the more clearly the stronger and
 * closer they are. Switch starts the clock for appearing or disappearing, Step updates the noise
 * and ends the view, and Draw puts the picture together. Contacts are first drawn into a separate
 * half-size picture, which is then laid over the tint. During a transition, a stencil mask
 * confines the tint, the picture and the scan lines to part of the screen. Draw needs the start
 * time that Switch sets and Reset clears.
 */
#include "common/code/effects/passes/MotionView.h"

#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>
#include <cmath>

namespace {

using Desc = LensMesh::Desc;
using Area = LensMesh::Area;

constexpr float kEndTime = 0.25f; // seconds to disappear; also the delay before appearing

LensMesh Make(const BFRef<BFSurface>& picture, const BFVector2& repeats, bool blends)
{
    Desc desc = LensMesh::GetDesc();
    desc.SetState(Desc::kBlends, blends);
    desc.SetPrimaryTexture(picture, 1, Desc::kWrap, Desc::kLinear);
    return {desc, std::array{Area{{}, repeats}}};
}

BFRef<BFPCPrimitive> MakeGlow()
{
    constexpr int kMotion = 2;
    constexpr std::uint32_t kSide = 32;
    const BFRef<BFSurface> noise = BFRenderer::Get()->GetSurfaceManager().CreateScratchVolumeSurface(
        kSide, kSide, kSide, BFPerformanceType::Effect);
    BFDirect3DSurface::Generate3DNoise(*noise, 16, 0.125f, 0.01f, 1, 8);
    Desc desc;
    desc.mSpecialKind = kMotion;
    desc.SetState(Desc::kPrivate, true);
    desc.SetDepthState(false, Desc::kDepthLessEqual, false, 0);
    desc.SetPrimaryTexture(LensMesh::GetTexture("motion_color.bfb"), 1, Desc::kClamp, Desc::kLinear);
    desc.SetPrimaryBlendTexture(0, noise, 1, Desc::kWrap, Desc::kLinear);
    return BFRenderer::Get()->FindOrCreateMaterial(desc);
}

void SetAlphaReference(BFPCPrimitive& material, int reference)
{
    // The cast is safe: the renderer creates only BFPCMaterial objects.
    static_cast<BFPCMaterial&>(material).SetAlphaReference(std::uint8_t(std::clamp(reference, 0, 255)));
}

} // namespace

MotionView::MotionView()
{
    const BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    // This target may be shared, unlike the one in FlashAfterImage, because it is cleared and
    // drawn anew whenever it is shown.
    mPicture = renderer.GetSurfaceManager().GetRenderTarget(
        std::uint32_t(renderer.GetBackBufferWidth() / 2), std::uint32_t(renderer.GetBackBufferHeight() / 2),
        true, true, BFPerformanceType::Effect, gfx::Format::A8R8G8B8);
    mPictureMesh = Make(mPicture, {1, 1}, false);
    mNoiseMesh = Make(LensMesh::GetTexture("motion_noise.bfb"), {0.5f, 0.375f}, false);
    mLinesMesh = Make(LensMesh::GetTexture("motion_scanlines.bfb"), {1, 1}, true);
    mGlow = MakeGlow();
}

// Switching off a view that is not active changes nothing. Otherwise the clock restarts in both
// directions, since Dissolve measures either transition from its beginning.
void MotionView::Switch(bool on)
{
    if (on || IsActive()) {
        mStartTime = BFClockMgr::Get()->GetTime();
        mIsEnding = !on;
    }
}

void MotionView::Reset()
{
    mStartTime.reset();
    mIsEnding = false;
    mNoise = 0;
}

void MotionView::Step(float speed, float turn)
{
    // Speed and turning raise the threshold for contacts in DrawContacts, so faint ones vanish
    // during movement. A speed of 5 and a turn of 2 give 52.
    mNoise = std::min(int(std::lround(8 * speed + 6 * turn)), 255);
    // The start time can be read here because mIsEnding is only set together with it, and Reset
    // clears both.
    if (mIsEnding && BFClockMgr::Get()->GetTime() - *mStartTime > kEndTime) {
        Reset();
    }
}

// Restricts drawing to where the noise is bright enough. Returns false if that is everywhere.
bool MotionView::Dissolve()
{
    constexpr float kAppearTime = 2;
    const float time = BFClockMgr::Get()->GetTime() - *mStartTime;
    // The share of the noise range that stays hidden. When appearing, it is 1 during the delay and
    // then falls to 0 within 2 seconds: after 1.25 seconds it is 0.5, an alpha reference of 128.
    // When ending, it rises from 0 to 1.
    const float part = mIsEnding          ? time / kEndTime
                       : time <= kEndTime ? 1
                                          : 1 - (time - kEndTime) / kAppearTime;
    if (part <= 0) {
        return false;
    }
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    constexpr std::uint32_t kEqual = 2, kReplace = 2, kKeep = 0;
    BFStencilSettings stencil = {.enabled = true, .reference = 1, .onPass = kReplace};
    // Marks left in the stencil would let the view show through in the wrong places.
    renderer.Clear(gfx::ClearStencil, 0);
    renderer.SetStencilState(stencil);
    // The noise itself must not be seen; it only sets the stencil to 1 where its alpha passes the
    // test.
    renderer.SetColorWriteMask(false, false, false, false);
    SetAlphaReference(mNoiseMesh.GetMaterial(), int(std::lround(std::min(part, 1.0f) * 255)));
    mNoiseMesh.Draw();
    renderer.SetColorWriteMask(true, true, true, true);
    // From here on, drawing is confined to the marked pixels. The state stays on after the return,
    // and Draw switches it off.
    stencil.compare = kEqual;
    stencil.onPass = kKeep;
    renderer.SetStencilState(stencil);
    return true;
}

void MotionView::Draw(const BFCamera& camera, std::span<const Contact> contacts, PostProcessManager& passes)
{
    constexpr BFColor kTint = {0.13725490f, 0.41960785f, 0.55686277f, 1};
    constexpr float kLines = 64 / 640.0f, kLineOpacity = 0.25f; // kLines: repeats per pixel
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    // Comes before Dissolve, whose stencil test must not apply to drawing into mPicture.
    if (!contacts.empty()) {
        DrawContacts(camera, contacts);
    }
    const bool isPartial = Dissolve();
    passes.TintScreen(kTint);
    if (!contacts.empty()) {
        // Drawn without blending, yet the tint stays visible around the contacts: the empty parts
        // have alpha 0 and fail the alpha test.
        mPictureMesh.Draw();
    }
    // Counted in pixels, so the lines keep their width at any resolution: 0.1 repeats per pixel
    // make 128 repeats across 1280 pixels.
    mLinesMesh.SetArea(
        {{},
         {float(renderer.GetBackBufferWidth()) * kLines, float(renderer.GetBackBufferHeight()) * kLines}});
    mLinesMesh.Draw(kLineOpacity);
    if (isPartial) {
        renderer.SetStencilState({});
    }
}

void MotionView::DrawContacts(const BFCamera& camera, std::span<const Contact> contacts)
{
    constexpr float kRange = 30, kNear = 0.3f * kRange;
    constexpr std::uint32_t kTransparentWhite = 0x00FFFFFF;
    constexpr BFColor kRed = {1, 0, 0, 1};
    constexpr int kClearer = 16; // weapons glow more clearly than people
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    const BFRect viewport = renderer.GetViewport();
    renderer.SaveRenderTarget();
    renderer.SetShadowTargets(*mPicture, nullptr);
    // White rather than black, so that linear filtering does not darken the edges of the glow.
    renderer.Clear(gfx::ClearTarget, kTransparentWhite);
    BFCamera view = camera;
    // Each contact changes the colour and threshold of the one shared material, so it must be
    // drawn at once, before the next change.
    view.mSortedDraw = view.mBatching = false;
    view.mViewport = {0, float(mPicture->GetWidth()), 0, float(mPicture->GetHeight())};
    view.UpdateMatrices();
    view.Apply();
    renderer.SetMaterialOverride(mGlow);
    for (const Contact& contact : contacts) {
        // 0 up to a distance of 9, and 1 from 30 onwards.
        const float distance = std::clamp((contact.distance - kNear) / (kRange - kNear), 0.0f, 1.0f);
        const float strength = std::min(contact.strength * std::sqrt(1 - distance), 1.0f);
        // The alpha threshold: 96 at full strength, 255 at none, plus the noise. A contact of
        // strength 1 at distance 19.5 keeps 0.707 of it, which gives 47 + 96 = 143.
        const int level = int(std::lround((1 - strength) * 159)) + 96 + mNoise;
        // At 255 or above next to nothing could pass the test, so the person is skipped.
        if (level < 255) {
            SetAlphaReference(*mGlow, level);
            mGlow->SetColor(contact.isRed ? kRed : BFColor());
            contact.actor->Draw(view);
        }
        // Checked separately, so a weapon can still glow when the person carrying it is too faint
        // to be drawn.
        if (contact.weapon) {
            SetAlphaReference(*mGlow, level - kClearer);
            mGlow->SetColor(kRed);
            contact.weapon->Draw(view, kCharacterCategory);
        }
    }
    // The viewport is put back after the target, and the caller's camera last, so that the rest of
    // Draw covers the whole screen again.
    renderer.ClearMaterialOverride();
    renderer.RestoreRenderTarget();
    renderer.SetViewport(viewport);
    camera.Apply();
}
