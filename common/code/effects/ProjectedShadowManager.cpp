#include "common/code/effects/ProjectedShadowManager.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>

namespace {

constexpr std::size_t kSlots = 32;
constexpr std::uint32_t kSide = 32;
constexpr float kBorder = 1; // white rim, so that shadows have soft edges
constexpr float kReach = 3;  // how far shadows reach down, in radii

// Changes when the caster moves, or an object that its shadow may reach.
BFVector3 SumPlaces(const Actor& caster)
{
    const BFSphere bounds = caster.GetBoundingSphere(), reached = {bounds.center, kReach * bounds.radius};
    BFVector3 sum = bounds.center;
    for (const Actor* const thing : caster.GetRoom()->GetActors()) {
        if (thing != &caster && thing->mNode && thing->mCategory == kLevelCategory &&
            reached.Intersects(thing->GetBoundingSphere())) {
            sum += thing->GetBoundingSphere().center;
        }
    }
    return sum;
}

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
    mProjector.mProjection = BFProjectorNode::kOrthographic;
    mProjector.mClips = true;
    mProjector.SetOrientation(BFCamera::LookRotation({0, 0, -1}, {1, 0, 0})); // must match DrawPicture
}

ProjectedShadowManager::~ProjectedShadowManager() = default;

void ProjectedShadowManager::Request(Actor& actor)
{
    if (mCasters.size() == mSlots.size()) {
        return; // among so many, a missing shadow goes unnoticed
    }
    const auto isWanted = [this](const Slot& slot) {
        return std::ranges::count(mCasters, slot.actor, &Caster::actor) > 0;
    };
    auto slot = std::ranges::find(mSlots, &actor, &Slot::actor);
    if (slot == mSlots.end()) {
        slot = std::ranges::find_if_not(mSlots, isWanted);
        slot->actor = &actor;
        slot->time = -1;
        slot->places.reset();
    }
    mCasters.push_back({&actor, std::size_t(slot - mSlots.begin())});
}

void ProjectedShadowManager::Update(float time)
{
    constexpr float kLifetime = 0.1f, kMoved = 0.02f; // the latter in radii: less than a texel
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    const BFRect viewport = renderer.GetViewport();
    // One slot per frame is refreshed in any case, as doors may have opened. The number of turns is odd, so
    // that each view of a split screen gets to all slots.
    const std::size_t turn = mTurn++ % (kSlots + 1);
    bool isAnyDrawn = false;
    for (const Caster& caster : mCasters) {
        Slot& slot = mSlots[caster.slot];
        const bool isThere = slot.picture->GetTexture(); // its memory may have been reused, even in a pause
        const BFVector3 places = SumPlaces(*caster.actor);
        const float moved = kMoved * caster.actor->GetBoundingSphere().radius;
        if (!slot.places || caster.slot == turn || BFVector3::Distance(*slot.places, places) > moved) {
            slot.places = places;
            FindGround(*caster.actor, slot.ground);
        }
        if (slot.ground.indices.empty() || (isThere && slot.time >= 0 && time - slot.time < kLifetime)) {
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

void ProjectedShadowManager::FindGround(const Actor& actor, BFProjectedMesh& ground)
{
    constexpr float kFarthest = 5;         // a helicopter must not darken the whole yard
    constexpr float kAboveGround = 0.005f; // thinner than a carpet, or the floor below would be darkened too
    const BFSphere bounds = actor.GetBoundingSphere();
    // The picture is a little larger than its content.
    mProjector.mWidth = mProjector.mHeight = 2 * bounds.radius * float(kSide) / (float(kSide) - 2 * kBorder);
    mProjector.mFar = std::min(kReach * bounds.radius, kFarthest);
    mProjector.SetPosition(bounds.center);
    mProjector.UpdateTransform();
    ground.Clear();
    ProjectOn(*actor.GetRoom(), actor, ground);
    for (const BFPortal* const portal : actor.GetRoom()->GetPortals()) {
        const BFRoom* const next = portal->OtherRoom(actor.GetRoom());
        if (next != actor.GetRoom() && portal->mIsOpen && portal->SphereTouches(bounds)) {
            ProjectOn(*next, actor, ground);
            break;
        }
    }
    for (BFProjectedMesh::Vertex& vertex : ground.vertices) {
        vertex.position.z += kAboveGround;
    }
}

void ProjectedShadowManager::ProjectOn(const BFRoom& room, const Actor& caster, BFProjectedMesh& ground)
{
    std::vector<BFPolygonalModelBase*> receivers;
    if (auto* const walls = dynamic_cast<BFPolygonalModelBase*>(room.GetModel())) {
        receivers.push_back(walls);
    }
    for (const Actor* const thing : room.GetActors()) {
        if (thing != &caster) {
            CollectReceivers(*thing, mProjector, receivers);
        }
    }
    for (const BFPolygonalModelBase* const receiver : receivers) {
        BFProjectionClipper(mProjector)
            .ProjectModelToMesh(*receiver, BFProjectionClipper::kSolid, true, false, ground);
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
    for (const Caster& caster : mCasters) {
        if (const Slot& slot = mSlots[caster.slot]; !slot.ground.indices.empty()) {
            mTriangles.AddMesh(slot.ground);
            mTriangles.Draw(*slot.picture, WorldTriangles::kDarkens);
        }
    }
}
