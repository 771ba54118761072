/*
 * Keeps a half-size copy of the picture from the moment of a flash and draws it over the view
 * until it has faded. Request stores the flash and a countdown. Draw works through the countdown,
 * captures the picture once, and then derives the opacity from the time since the start. A hold
 * time of 0 marks that there is no flash and makes Draw do nothing.
 */
#include "common/code/effects/passes/FlashAfterImage.h"

#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>
#include <utility>

namespace {

using Desc = LensMesh::Desc;

LensMesh MakeMesh(const BFRef<BFSurface>& picture, bool adds)
{
    Desc desc = LensMesh::GetDesc();
    desc.SetPrimaryTexture(picture, 1, Desc::kClamp, Desc::kLinear);
    // Additive blending ignores alpha, so the alpha test is off too; it would drop texels that
    // still add light.
    if (adds) {
        desc.SetBlend(Desc::kOne, Desc::kOne);
        desc.SetState(Desc::kTestsAlpha, false);
    }
    return {desc, std::array{LensMesh::Area{}}};
}

} // namespace

FlashAfterImage::FlashAfterImage()
{
    const BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    constexpr bool kIsShared = false, kIsResized = false; // must last, even while a menu is open
    mPicture = renderer.GetSurfaceManager().GetRenderTarget(std::uint32_t(renderer.GetBackBufferWidth() / 2),
                                                            std::uint32_t(renderer.GetBackBufferHeight() / 2),
                                                            kIsShared, kIsResized, BFPerformanceType::Effect);
    mMesh = MakeMesh(mPicture, false);
    mCoronaMesh = MakeMesh(LensMesh::GetTexture("flashcorona.bfb"), true);
}

void FlashAfterImage::Request(const Flash& flash, int skipped)
{
    mFlash = flash;
    // With 2 skipped pictures the count is 3: two calls of Draw lower it to 1, and the third
    // captures.
    mPicturesLeft = skipped + 1;
}

std::optional<FlashAfterImage::Corona> FlashAfterImage::FindCorona(const BFCamera& camera) const
{
    constexpr float kRadius = 3; // in world units
    const BFVector3 way = mFlash.point - camera.mEye;
    // A point behind the camera would still project to some place on the screen. The test also
    // rules out a distance of 0, by which the scale is divided below.
    if (way.Dot(camera.GetView().forward) <= 0) {
        return {};
    }
    const BFVector4 place = camera.ProjectToScreen(mFlash.point);
    const BFRect& screen = camera.mViewport;
    return Corona{(place.x - screen.minX) / (screen.maxX - screen.minX),
                  (place.y - screen.minY) / (screen.maxY - screen.minY),
                  kRadius * camera.GetView().projection.r0.x / way.Length()};
}

void FlashAfterImage::Capture(const BFCamera& camera, PostProcessManager& passes)
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    passes.CopyView(*mPicture);
    const std::optional<Corona> corona = FindCorona(camera);
    if (!corona) {
        return;
    }
    const auto& [x, y, scale] = *corona;
    // Places the centre of the texture at x, y. For x = 0.5 and scale = 0.25, u starts at -1.5 and
    // spans 4, so the texture fills the screen from 0.375 to 0.625; clamping repeats its edge
    // elsewhere.
    mCoronaMesh.SetArea({{0.5f - x / scale, 0.5f - y / scale}, {1 / scale, 1 / scale}});
    const BFRect viewport = renderer.GetViewport();
    renderer.SaveRenderTarget();
    renderer.SetShadowTargets(*mPicture, nullptr);
    mCoronaMesh.Draw();
    renderer.RestoreRenderTarget();
    renderer.SetViewport(viewport);
}

void FlashAfterImage::Draw(const BFCamera& camera, PostProcessManager& passes, bool isHidden)
{
    constexpr float kOpacity = 0.85f, kFades = 1.5f; // fade time as a multiple of holdTime
    const float now = BFClockMgr::Get()->GetTime();
    if (mFlash.holdTime == 0) {
        return;
    }
    if (mPicturesLeft > 1) {
        --mPicturesLeft;
        return;
    }
    // The exchange ends the countdown, so the picture is captured only once, even if it is hidden
    // at that time.
    if (std::exchange(mPicturesLeft, 0) == 1) {
        Capture(camera, passes);
        // A start time given with the request is kept, so the image can begin partway through its
        // course.
        mFlash.startTime = mFlash.startTime == 0 ? now : mFlash.startTime;
    }
    // Negative while the image is held. With a hold time of 2, fading lasts 3 seconds; 3.5 seconds
    // after the start, half of it is over and the opacity is 0.425.
    const float fading = now - mFlash.startTime - mFlash.holdTime, end = mFlash.holdTime * kFades;
    if (fading >= end) {
        Reset();
    } else if (!isHidden) {
        mMesh.Draw(kOpacity * (fading > 0 ? 1 - fading / end : 1));
    }
}
