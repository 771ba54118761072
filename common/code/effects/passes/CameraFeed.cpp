#include "common/code/effects/passes/CameraFeed.h"

#include "common/code/core/BFRandom.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"

#include <cmath>

namespace {

using Desc = LensMesh::Desc;
using Area = LensMesh::Area;

LensMesh Make(const BFRef<BFSurface>& picture, const Area& area, std::uint32_t argb,
              const BFVector2& from = {0, 0}, const BFVector2& to = {1, 1})
{
    Desc desc = LensMesh::GetDesc();
    desc.SetPrimaryTexture(picture, 1, Desc::kWrap, Desc::kLinear);
    LensMesh mesh(desc, std::array{area}, from, to);
    mesh.SetColour(argb);
    return mesh;
}

} // namespace

CameraFeed::CameraFeed(const PostProcessManager& passes)
    : mGhost(Make(passes.GetBlurA(), {}, 0x40FFFFFF, {0.015f, 0}, {1.015f, 1})),
      mScanLines(Make(LensMesh::GetTexture("scanlines4.bfb"), {}, 0x20FFFFFF)),
      mStaticLines(Make(LensMesh::GetTexture("static_lines.bfb"), {{}, {2, 3.5f}}, 0xB3FFFFFF)),
      mRecordMark(Make(LensMesh::GetTexture("hud-mpicons.bfb"), {{0.0039f, 0.5039f}, {0.5f, 0.20313f}},
                       0xFFB50000, {0.83398f, 0.04464f}, {0.96093f, 0.10491f}))
{
}

void CameraFeed::Draw(PostProcessManager& passes)
{
    BFRandom& random = BFRandom::GetShared();
    const float now = BFClockMgr::Get()->GetTime();
    constexpr float kShortest = 0.015f, kLongest = 0.02f;
    if (mIsDisturbed && (now >= mNextJump || now + kLongest < mNextJump)) { // a mission sets the clock back
        mNextJump = now + random.GetFloatInRange(kShortest, kLongest);
        const float u = random.GetFloatInRange(-1, 1);
        mStaticLines.SetArea({{u, random.GetFloatInRange(-0.5f, 0.5f)}, {2, 3.5f}});
    }
    constexpr float kLines = 128 / 640.0f; // per pixel, so their distance is constant
    const BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    mScanLines.SetArea(
        {{},
         {float(renderer.GetBackBufferWidth()) * kLines, float(renderer.GetBackBufferHeight()) * kLines}});
    passes.CopyBackBufferToQuarter();
    mGhost.Draw();
    mScanLines.Draw();
    if (mIsDisturbed) {
        mStaticLines.Draw();
    } else {
        mRecordMark.Draw(std::fmod(now, 1.0f)); // fades in every second
    }
}
