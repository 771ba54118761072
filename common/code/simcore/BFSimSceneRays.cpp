// Queries of the physics world, with results in terms of the map.
#include "common/code/simcore/BFSimEntity.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/BFSimSettings.h"
#include "platform/physics/PhysMesh.h"

namespace {

constexpr float kFarDown = 10000;

const PhysMesh* GetMesh(const PhysHit& hit)
{
    return hit.subpart >= 0 ? static_cast<const PhysMesh*>(hit.leaf) : nullptr;
}

std::uint32_t GetMaterialOf(std::uint16_t word)
{
    return word & 0xFF;
}

template <class Walker>
PhysHit CastPortalRay(PhysWorld* world, const BFRay& ray, float length, std::uint32_t mask, bool usesMask)
{
    const std::uint32_t word = usesMask ? mask : kOpening;
    Walker walker(word, usesMask ? 0 : kOpening);
    if (world) {
        world->CastRay(ray.origin, ray.At(length), word, walker);
    }
    return walker.mHit;
}

} // namespace

void BFSimScene::FillFloorResult(const PhysHit& hit, BFFloorQueryResult& result) const
{
    result = {};
    result.mNormal = hit.normal;
    result.mHeight = hit.point.z;
    if (const PhysMesh* const mesh = GetMesh(hit)) {
        const std::uint16_t word = mesh->GetSurfaceWord(hit.subpart, 1);
        result.mSurface = std::int16_t(mesh->GetSurfaceWord(hit.subpart, 0));
        result.mMaterial = GetMaterialOf(word);
        result.mRoom = GetRoom(word >> 8);
    }
}

bool BFSimScene::FindFloor(const BFVector3& point, BFFloorQueryResult& result) const
{
    BFSceneRayWalker walker(kWalkableFloor, kWalkableFloor);
    if (mWorld) {
        mWorld->CastRay(point, point - BFVector3{0, 0, kFarDown}, kWalkableFloor, walker);
    }
    if (walker.mHit.object) {
        FillFloorResult(walker.mHit, result);
    }
    return walker.mHit.object;
}

bool BFSimScene::FindFloorOnBody(PhysBody& body, const BFVector3& point, BFFloorQueryResult& result) const
{
    const BFBox box = body.GetBox();
    BFFloorRayCollector floor;
    if (box.Contains(point)) {
        PhysWorld::CastRay(body, point, {point.x, point.y, box.min.z}, kWalkableFloor, floor);
    }
    if (floor.mHit.object) {
        FillFloorResult(floor.mHit, result);
    }
    return floor.mHit.object;
}

void BFSimScene::FillRayResult(const PhysHit& hit, BFRayCastResult& result) const
{
    const PhysMesh* const mesh = GetMesh(hit);
    const std::uint16_t word = mesh ? mesh->GetSurfaceWord(hit.subpart, 1) : 0;
    result.mOwner = BFSimEntity::GetOwner(*hit.object);
    result.mHasSurface = mesh;
    result.mSurface = mesh ? std::int16_t(mesh->GetSurfaceWord(hit.subpart, 0)) : std::int16_t(0);
    result.mNormal = hit.normal;
    result.mPoint = hit.point;
    if (result.mOwner) {
        result.mRoom = result.mOwner->GetRoom();
        result.mMaterial = word;
        result.mPart = result.mOwner->DescribeHit(hit);
        return;
    }
    result.mLadder = static_cast<BFSimLadder*>(hit.object->GetProperty(kLadderProperty));
    result.mPart = hit.object->GetFilterWord();
    result.mMaterial = mesh ? GetMaterialOf(word) : hit.leaf->GetUserValue();
    result.mRoom = hit.object->HasProperty(kRoomProperty)
                       ? static_cast<BFSimRoom*>(hit.object->GetProperty(kRoomProperty))
                   : mesh ? GetRoom(word >> 8)
                          : nullptr;
}

bool BFSimScene::CastRay(const BFRay& ray, BFRayCastResult& result, float length, const BFSimEntity* ignored,
                         std::uint32_t mask) const
{
    BFSceneRayWalker walker(mask | kOpening, 0, ignored);
    if (mWorld) {
        mWorld->CastRay(ray.origin, ray.At(length), mask | kOpening, walker);
    }
    if (walker.mHit.object) {
        FillRayResult(walker.mHit, result);
        result.mDistance = walker.mHit.fraction * length;
    }
    return walker.mHit.object;
}

bool BFSimScene::CastRays(const BFVector3& origin, std::span<BFRayBatchEntry> results,
                          const BFSimEntity* ignored, std::uint32_t mask) const
{
    constexpr float kTooNear = 0.0001f;
    if (!mWorld || results.empty()) {
        return false;
    }
    BFBox box = {origin, origin};
    for (const BFRayBatchEntry& entry : results) {
        box.AddPoint(entry.mEnd);
    }
    const std::vector<PhysCollidable*> bodies = mWorld->QueryBox(box);
    bool isAnyHit = false;
    for (BFRayBatchEntry& entry : results) {
        BFSceneRayWalker walker(mask | kOpening, 0, ignored);
        for (PhysCollidable* const body : bodies) {
            if (walker.AcceptObject(*body)) {
                PhysWorld::CastRay(*body, origin, entry.mEnd, mask | kOpening, walker);
            }
        }
        entry.mLength = BFVector3::Distance(origin, entry.mEnd);
        entry.mIsHit = walker.mHit.object && walker.mHit.fraction > kTooNear;
        if (entry.mIsHit) {
            FillRayResult(walker.mHit, entry);
            entry.mDistance = walker.mHit.fraction * entry.mLength;
            isAnyHit = true;
        }
    }
    return isAnyHit;
}

bool BFSimScene::SphereCast(const BFVector3& from, const BFVector3& to, float radius,
                            BFSphereCastResult& result, const BFSimEntity* ignored, std::uint32_t mask,
                            std::uint32_t required) const
{
    if (!mWorld) {
        return false;
    }
    BFSphereCastCollector collector(mask | kOpening, required, ignored);
    mWorld->CastSphere(from, to, radius, collector);
    if (!collector.mHit.object) {
        return false;
    }
    FillRayResult(collector.mHit, result);
    result.mFraction = collector.mHit.fraction;
    result.mCentre = from + (to - from) * result.mFraction;
    result.mDistance = BFVector3::Distance(from, result.mCentre);
    return true;
}

BFSimRoom* BFSimScene::FindRoomBelow(const BFVector3& point, bool usesFloor, float raise) const
{
    const BFVector3 start = point + BFSimSettings::kUp * raise;
    if (usesFloor) {
        BFFloorQueryResult floor;
        return FindFloor(start, floor) ? floor.mRoom : nullptr;
    }
    BFRayCastResult hit;
    return CastRay({start, -BFSimSettings::kUp}, hit, kFarDown, nullptr, kWallRay) ? hit.mRoom : nullptr;
}

bool BFSimScene::IsSegmentBlocked(const BFVector3& from, const BFVector3& to) const
{
    BFRayCastResult hit;
    const float length = BFVector3::Distance(from, to);
    return length > 0 && CastRay({from, (to - from) / length}, hit, length, nullptr, kWallRay);
}

BFSimPortal* BFSimScene::GetPortalOf(const PhysHit& hit) const
{
    if (!hit.object || BFSimEntity::GetOwner(*hit.object) || !(hit.object->GetFilterWord() & kOpening)) {
        return nullptr;
    }
    const std::size_t index = GetMesh(hit) ? GetMesh(hit)->GetSurfaceWord(hit.subpart, 0) : mPortals.size();
    return index < mPortals.size() ? mPortals[index].get() : nullptr;
}

BFSimPortal* BFSimScene::FindPortalHitByRay(const BFRay& ray, float length, std::uint32_t mask,
                                            bool usesMask) const
{
    return GetPortalOf(CastPortalRay<BFSceneRayWalker>(mWorld.get(), ray, length, mask, usesMask));
}

BFSimPortal* BFSimScene::FindPortalAlongRay(const BFRay& ray, float length, std::uint32_t mask,
                                            bool usesMask) const
{
    return GetPortalOf(CastPortalRay<BFPortalRayWalker>(mWorld.get(), ray, length, mask, usesMask));
}

void BFSimScene::ForcePortalOverlaps(const BFBox&, PhysPhantom& phantom)
{
    phantom.SetTransform(phantom.GetTransform()); // finds its overlaps again
}
