#include "common/code/effects/passes/FlashAfterImage.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>

namespace {

using Desc = LensMesh::Desc;

LensMesh MakeMesh(const BFRef<BFSurface>& picture, bool adds)
{
    Desc desc = LensMesh::GetDesc();
    desc.SetPrimaryTexture(picture, 1, Desc::kClamp, Desc::kLinear);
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
    mPicture = renderer.GetSurfaceManager().GetRenderTarget(std::uint32_t(renderer.GetBackBufferWidth() / 2),
                                                            std::uint32_t(renderer.GetBackBufferHeight() / 2),
                                                            true, true, BFPerformanceType::Effect);
    mMesh = MakeMesh(mPicture, false);
    mCoronaMesh = MakeMesh(LensMesh::GetTexture("flashcorona.bfb"), true);
}

void FlashAfterImage::Request(const BFCamera& camera, const BFVector3& point, float seconds)
{
    constexpr float kRadius = 3; // of the corona, in the world
    mIsRequested = true;
    mHoldTime = seconds;
    mCorona.reset();
    const BFVector3 way = point - camera.mEye;
    if (way.Dot(camera.GetView().forward) > 0) {
        const BFVector4 place = camera.ProjectToScreen(point);
        const BFRect& screen = camera.mViewport;
        mCorona = Corona{(place.x - screen.minX) / (screen.maxX - screen.minX),
                         (place.y - screen.minY) / (screen.maxY - screen.minY),
                         kRadius * camera.GetView().projection.r0.x / way.Length()};
    }
}

void FlashAfterImage::Reset()
{
    mIsRequested = false;
    mCorona.reset();
    mStartTime.reset();
}

void FlashAfterImage::Capture()
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.StretchBackBufferToTexture(nullptr, *mPicture, nullptr);
    if (!mCorona) {
        return;
    }
    const auto& [x, y, scale] = *mCorona;
    mCoronaMesh.SetArea({{0.5f - x / scale, 0.5f - y / scale}, {1 / scale, 1 / scale}});
    const BFRect viewport = renderer.GetViewport();
    renderer.SaveRenderTarget();
    renderer.SetShadowTargets(*mPicture, nullptr);
    mCoronaMesh.Draw();
    renderer.RestoreRenderTarget();
    renderer.SetViewport(viewport);
}

void FlashAfterImage::Draw(bool isHidden)
{
    constexpr float kOpacity = 0.85f, kFades = 1.5f; // as long as it was held
    const float now = BFClockMgr::Get()->GetTime();
    if (mIsRequested) {
        Capture();
        mIsRequested = false;
        mStartTime = now;
    }
    if (!mStartTime) {
        return;
    }
    const float fading = now - *mStartTime - mHoldTime, end = mHoldTime * kFades;
    if (fading >= end) {
        mStartTime.reset();
    } else if (!isHidden) {
        mMesh.Draw(kOpacity * (fading > 0 ? 1 - fading / end : 1));
    }
}
