#include "common/code/effects/ProjectedShadowManager.h"

#include "common/code/core/BFQuaternion.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>

namespace {

constexpr std::size_t kSlots = 32;
constexpr std::uint32_t kSide = 32;
constexpr float kBorder = 1; // stays white, so that the picture ends softly

} // namespace

ProjectedShadowManager::ProjectedShadowManager(float shade) : mSlots(kSlots)
{
    constexpr int kFlatColour = 1;
    BFPCMaterialDescEx look;
    look.mSpecialKind = kFlatColour;
    look.SetDepthState(false, BFPCMaterialDesc::kDepthLessEqual, false, 0);
    look.mTint = {shade, shade, shade, 1};
    mMaterial = BFRenderer::Get()->FindOrCreateMaterial(look);
    for (Slot& slot : mSlots) {
        slot.picture = BFRenderer::Get()->GetSurfaceManager().GetRenderTarget(kSide, kSide, false, false,
                                                                              BFPerformanceType::Effect);
    }
}

ProjectedShadowManager::~ProjectedShadowManager() = default;

void ProjectedShadowManager::Request(Actor& actor, const BFVector3& ground, const BFVector3& normal)
{
    if (mCasters.size() == mSlots.size()) {
        return; // nobody misses one more
    }
    const auto isWanted = [this](const Slot& slot) {
        return std::ranges::count(mCasters, slot.actor, &Caster::actor) > 0;
    };
    auto slot = std::ranges::find(mSlots, &actor, &Slot::actor);
    if (slot == mSlots.end()) {
        slot = std::ranges::find_if_not(mSlots, isWanted);
        slot->actor = &actor;
        slot->time = -1;
    }
    mCasters.push_back({&actor, ground, normal, std::size_t(slot - mSlots.begin())});
}

void ProjectedShadowManager::DrawPictures(float time)
{
    constexpr float kLifetime = 0.1f;
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    const BFRect viewport = renderer.GetViewport();
    bool isAnyDrawn = false;
    for (const Caster& caster : mCasters) {
        Slot& slot = mSlots[caster.slot];
        const bool isThere = slot.picture->GetTexture(); // it may have made room for others, even in a pause
        if (isThere && slot.time >= 0 && time - slot.time < kLifetime) {
            continue;
        }
        if (!isAnyDrawn) {
            isAnyDrawn = true;
            renderer.SaveRenderTarget();
            renderer.SetMaterialOverride(mMaterial);
        }
        slot.time = time;
        DrawPicture(*caster.actor, slot);
    }
    if (isAnyDrawn) {
        renderer.ClearMaterialOverride();
        renderer.RestoreRenderTarget();
        renderer.SetViewport(viewport);
    }
}

void ProjectedShadowManager::DrawPicture(Actor& actor, Slot& slot)
{
    constexpr std::uint32_t kWhite = 0x00FFFFFF;
    constexpr float kAbove = 0.1f;
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.SetShadowTargets(*slot.picture, nullptr);
    renderer.Clear(gfx::ClearTarget, kWhite);
    const BFSphere bounds = actor.GetBoundingSphere();
    BFCamera camera;
    camera.mProjection = BFCamera::kOrthographic;
    camera.mFieldOfView = 2 * bounds.radius;
    camera.mAspect = 1;
    camera.mNear = kAbove;
    camera.mFar = kAbove + 2 * bounds.radius;
    camera.mViewport = {kBorder, float(kSide) - kBorder, kBorder, float(kSide) - kBorder};
    camera.SetLookAt(bounds.center + BFVector3{0, 0, bounds.radius + kAbove}, bounds.center, {0, 1, 0});
    camera.UpdateMatrices();
    camera.Apply();
    actor.Draw(camera);
}

void ProjectedShadowManager::RenderProjectedShadows()
{
    constexpr float kAboveGround = 0.015f;
    constexpr std::uint32_t kPlain = 0xFFFFFFFF;
    for (const Caster& caster : mCasters) {
        // The picture is a little larger than what is in it.
        const float half =
            caster.actor->GetBoundingSphere().radius * float(kSide) / (float(kSide) - 2 * kBorder);
        const BFQuaternion slope = BFQuaternion().SetFromTwoVectors({0, 0, 1}, caster.normal);
        const auto place = [&](float x, float y) {
            return BFDynamicVertex{caster.ground + slope.Rotate({x * half, y * half, kAboveGround}), kPlain,
                                   (x + 1) / 2, (1 - y) / 2};
        };
        mTriangles.AddQuad({place(-1, 1), place(1, 1), place(1, -1), place(-1, -1)});
        mTriangles.Draw(*mSlots[caster.slot].picture, WorldTriangles::kDarkens);
    }
}
