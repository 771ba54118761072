#include "code/effects/GuideEffects.h"

#include "common/code/effects/BaseEffect.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

constexpr std::uint32_t kMostRings = 48, kMostTags = 32;

std::unique_ptr<SpriteMesh> MakeMesh(const char* picture, std::uint32_t capacity)
{
    auto mesh = std::make_unique<SpriteMesh>(SpriteMesh::kFlat, capacity);
    mesh->SetMaterial(EffectFrames(picture, EffectFrames::kInSpace).GetAt(0));
    return mesh;
}

} // namespace

void GuideEffects::SetPathRings(std::span<const BFVector4> path, bool hits)
{
    constexpr float kSmallest = 0.025f, kGrowth = 0.05f, kLargest = 0.2f;
    constexpr BFColor kHit = {1, 0.25f, 0.15f, 1};
    if (path.size() < 3) {
        if (mRingMesh) {
            mRingMesh->SetCount(0);
        }
        return;
    }
    if (!mRingMesh) {
        mRingMesh = MakeMesh("pathring.bfb", kMostRings);
        mRingMesh->SetNormalVision(true); // the colour of the last ring shows a hit
    }
    const BFVector4 theme = BFGameStateMgr::Get()->GetOptions()->GetHudThemeForeground();
    const BFColor colour = {theme.x, theme.y, theme.z, 0.5f};
    const auto count = std::uint32_t(std::min<std::size_t>(path.size() - 1, kMostRings));
    float length = 0;
    for (std::uint32_t i = 1; i <= count; ++i) { // the end is drawn first
        length += path[i].w;
        const float size = std::min(kSmallest + kGrowth * length, kLargest);
        mRingMesh->SetSprite(count - i, path[i].XYZ(), size, hits && i == count ? kHit : colour);
    }
    mRingMesh->SetCount(count);
}

void GuideEffects::AddIRTag(const BFVector3& point)
{
    if (mTags.size() < kMostTags) {
        mTags.push_back(point);
    }
}

void GuideEffects::DrawGuides(BFCamera& camera)
{
    constexpr float kSize = 0.1f, kGrowth = 0.05f, kMostGrowth = 4;
    if (mRingMesh && mRingMesh->GetCount() > 0) {
        mRingMesh->Draw(camera);
    }
    if (mTags.empty()) {
        return;
    }
    if (!mTagMesh) {
        mTagMesh = MakeMesh("irtag.bfb", kMostTags);
    }
    for (std::uint32_t i = 0; i < mTags.size(); ++i) {
        const float distance = GetDistanceScale(camera) * BFVector3::Distance(camera.mEye, mTags[i]);
        mTagMesh->SetSprite(i, mTags[i], kSize * std::min(1 + kGrowth * distance * distance, kMostGrowth),
                            {});
    }
    mTagMesh->SetCount(std::uint32_t(mTags.size()));
    mTagMesh->Draw(camera);
}

void GuideEffects::ClearGuides()
{
    mTags.clear();
    mRingMesh.reset();
    mTagMesh.reset();
}
