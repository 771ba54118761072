// Finds the hinge, the locks and the two sides of a door.
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

bool IsLongInX(const BFBox& box)
{
    return box.max.x - box.min.x > box.max.y - box.min.y;
}

BFVector3 GetPointAlong(const BFBox& box, float along, float height)
{
    const BFVector3 centre = box.GetCenter();
    return IsLongInX(box) ? BFVector3{along, centre.y, height} : BFVector3{centre.x, along, height};
}

float GetGroundAngle(const BFVector3& from, const BFVector3& to) // positive to the left
{
    return std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
}

BFQuaternion Face(const BFVector3& direction)
{
    return BFQuaternion().SetFromTwoVectors(OzeGameConstants::kForward, direction.GetNormalized());
}

} // namespace

float SimDoor::WeakPoint::GetDistanceSquared(const BFVector3& point) const
{
    const float height = std::clamp(point.z, mBottom, mTop);
    return BFVector3::DistanceSquared(point, {mPoint.x, mPoint.y, height});
}

void SimDoor::FindShape()
{
    const BFVector3 centre = mBox.GetCenter();
    const bool isLongInX = IsLongInX(mBox);
    mSides = {centre, centre};
    (isLongInX ? mSides[0].y : mSides[0].x) = isLongInX ? mBox.min.y : mBox.min.x;
    (isLongInX ? mSides[1].y : mSides[1].x) = isLongInX ? mBox.max.y : mBox.max.x;
    const float towardsHandle = std::copysign(1.0f, isLongInX ? centre.x : centre.y);
    mLeafAxis = isLongInX ? BFVector3{towardsHandle, 0, 0} : BFVector3{0, towardsHandle, 0};
    FindWeakPoints();
}

void SimDoor::FindWeakPoints()
{
    constexpr float kFromEnd = 0.1f, kHingeHeight = 1, kHalfHinge = 0.15f;
    constexpr float kLockFromEnd = 0.05f;
    constexpr std::array kLockHeights = {0.65f, 1.85f};
    // The model turns about its origin, so the hinge is at the end nearest the origin.
    const float towardsHandle = mLeafAxis.x + mLeafAxis.y;
    const float least = IsLongInX(mBox) ? mBox.min.x : mBox.min.y;
    const float most = IsLongInX(mBox) ? mBox.max.x : mBox.max.y;
    const float hingeEnd = towardsHandle > 0 ? least : most, handleEnd = towardsHandle > 0 ? most : least;

    const std::vector<BFHelperPoint*> hinge = FindHelperPoints(*mNode->AsGroup(), "hinge");
    mHinge.mPoint = hinge.empty()
                        ? GetPointAlong(mBox, hingeEnd + kFromEnd * towardsHandle, mBox.min.z + kHingeHeight)
                        : hinge[0]->position;
    mHinge.mBottom = mHinge.mPoint.z - kHalfHinge;
    mHinge.mTop = mHinge.mPoint.z + kHalfHinge;

    const std::vector<BFHelperPoint*> locks = FindHelperPoints(*mNode->AsGroup(), "lock");
    const float middle = mBox.GetCenter().z;
    for (std::size_t i = 0; i < mLocks.size(); ++i) {
        WeakPoint& lock = mLocks[i];
        lock.mPoint =
            locks.size() == mLocks.size()
                ? locks[i]->position
                : GetPointAlong(mBox, handleEnd - kLockFromEnd * towardsHandle, mBox.min.z + kLockHeights[i]);
        const bool isUpper = lock.mPoint.z > middle;
        lock.mBottom = isUpper ? middle : mBox.min.z;
        lock.mTop = isUpper ? mBox.max.z : middle;
    }
}

bool SimDoor::IsNearHinge(const BFVector3& point) const
{
    constexpr float kRadius = 0.425f;
    return mHinge.GetDistanceSquared(point) <= kRadius * kRadius;
}

bool SimDoor::IsNearLock(std::size_t lock, const BFVector3& point) const
{
    constexpr float kRadius = 0.225f;
    return mLocks[lock].mBottom <= point.z && point.z <= mLocks[lock].mTop &&
           mLocks[lock].GetDistanceSquared(point) <= kRadius * kRadius;
}

std::uint32_t SimDoor::GetCollisionCategories() const
{
    return SimDynamic::GetCollisionCategories() | kDoor;
}

BFLayer SimDoor::GetCollisionLayer() const
{
    return kDoorLayer;
}

void SimDoor::PrepareBody(PhysBodyInfo& info, bool) const
{
    info.mass = info.mass > 0 ? info.mass : kUsualMass;
    info.restitution = 0;
    info.friction = info.linearDamping = info.angularDamping = 1;
    info.motion = PhysMotion::BoxInertia;
}

std::uint32_t SimDoor::ReadMaterial(std::string_view word) const
{
    return MaterialFromWord(word, true);
}

void SimDoor::CreatePhysics()
{
    SimDynamic::CreatePhysics();
    const float radiusSquared = (mBox.max - mBox.min).LengthSquared() / 4;
    for (const SimDamageState& state : mStates) {
        for (const SimBody& body : state.mBodies) {
            for (const SimBody::Piece& piece : body.mPieces) {
                if (piece.body->GetMotion() != PhysMotion::Fixed) {
                    piece.body->SetMotion(PhysMotion::Keyframed);
                }
                piece.body->SetDeactivator(2, {radiusSquared, 0.01f, 0.001f, 0.1f, 0});
            }
        }
    }
    mClosedDirection = GetPlace().TransformVector(mLeafAxis);
    MakeHinge();
    if (mMaterial == 0) {
        DetectMaterial();
    }
}

void SimDoor::MakeHinge()
{
    constexpr float kFriction = 2;
    float angle = 0;
    if (mAnimationLength > 0) {
        PoseNode(mAnimationLength);
        angle = GetGroundAngle(mClosedDirection, GetPlace().TransformVector(mLeafAxis));
        PoseNode(0);
    }
    mMaxAngle = IsNearlyZero(angle) ? kBFPi : std::abs(angle);
    mOpeningDirection = OzeGameConstants::kUp.Cross(mClosedDirection) * std::copysign(1.0f, angle);
    PhysWorld* const world = BFSimScene::Get() ? BFSimScene::Get()->GetWorld() : nullptr;
    PhysBody* const leaf = GetBody();
    if (!world || !leaf) {
        return;
    }
    PhysHingeInfo info =
        PhysConstraint::HingeInWorld(*leaf, *world->GetFixedBody(), GetPosition(), OzeGameConstants::kUp);
    info.limited = true;
    info.minAngle = IsNearlyZero(angle) ? -kBFPi : std::min(angle, 0.0f);
    info.maxAngle = IsNearlyZero(angle) ? kBFPi : std::max(angle, 0.0f);
    info.maxFrictionTorque = kFriction;
    mConstraint = PhysConstraint::MakeHinge(leaf, world->GetFixedBody(), info);
}

bool SimDoor::OpensTowards(const BFVector3& point) const
{
    return mOpeningDirection.Dot(point - GetPosition()) > 0;
}

float SimDoor::GetOpeningAngle() const
{
    return std::abs(GetGroundAngle(mClosedDirection, GetPlace().TransformVector(mLeafAxis)));
}

bool SimDoor::IsBelowMaxOpenAngle() const
{
    constexpr float kDegree = kBFPi / 180;
    return GetOpeningAngle() < mMaxAngle - kDegree;
}

std::size_t SimDoor::GetSide(const BFVector3& point) const
{
    const BFVector3 local = GetPlace().ToLocalPoint(point), centre = mBox.GetCenter();
    return (IsLongInX(mBox) ? local.y > centre.y : local.x > centre.x) ? 1 : 0;
}

BFVector3 SimDoor::GetApproachPoint(const BFVector3& point, BFQuaternion& facing) const
{
    const BFVector3& side = mSides[GetSide(point)];
    const BFVector3 out = GetPlace().TransformVector(side - mBox.GetCenter()); // charges face outwards
    facing = BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, std::atan2(out.y, out.x));
    return GetPlace().TransformPoint(side);
}

BFVector3 SimDoor::GetApproachPointOnFloor(const BFVector3& point, BFQuaternion& facing) const
{
    const std::size_t side = GetSide(point);
    BFVector3 place = GetPlace().TransformPoint(mSides[side]);
    place.z = GetPlace().TransformPoint(mBox.min).z;
    facing = Face(GetPlace().TransformVector(mSides[1 - side] - mSides[side]));
    return place;
}

bool SimDoor::PassesHandles(const BFRay& ray, float length) const
{
    constexpr float kNear = 0.5f, kFar = 10000;
    const auto passes = [&](std::size_t lock) {
        const BFVector3 way = GetPointWorld(lock) - ray.origin;
        const float along = std::clamp(way.Dot(ray.direction), 0.0f, length);
        return BFVector3::Distance(way, along * ray.direction) <= kNear;
    };
    BFRayCastResult hit;
    if ((!passes(0) && !passes(1)) || !RayCastOwnBodies(ray, hit, kFar, kShotRay)) {
        return false;
    }
    WorldToPart(hit.mPart, hit.mPoint, hit.mNormal);
    return IsNearLock(0, hit.mPoint) || IsNearLock(1, hit.mPoint);
}

void SimDoor::DetectMaterial()
{
    constexpr float kLength = 10, kAboveBottom = 0.1f;
    const BFVector3 hinge = GetReferencePointWorld();
    const BFVector3 normal = (GetPointWorld(0) - hinge).Cross(GetPointWorld(1) - hinge).GetNormalized();
    BFVector3 start = mBox.GetCenter();
    start.z = mBox.min.z + kAboveBottom;
    BFRayCastResult hit;
    if (RayCastOwnBodies({GetPlace().TransformPoint(start) + normal, -normal}, hit, kLength,
                         kPastPeopleRay)) {
        mMaterial = hit.mPart >> 8 & 0xFF;
    }
}
