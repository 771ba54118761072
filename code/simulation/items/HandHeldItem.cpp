#include "code/simulation/items/HandHeldItem.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/nodes/BFRayPick.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace {

using Spot = HandHeldItem::Spot;

bool TakesCharge(const SimDoor* door)
{
    return door && !door->HasFlag(SimDoor::kLocked) && !door->HasFlag(SimDoor::kBlocked) &&
           !door->HasFlag(SimDoor::kOpen) && door->GetMaterial() != kThickMetalDoor;
}

const SimDoor* FindChargeableDoor(const SimHuman& human)
{
    const auto* const door = dynamic_cast<const SimDoor*>(SimQueries::FindInteractionTarget(human));
    return TakesCharge(door) ? door : nullptr;
}

std::optional<Spot> FindPlaceOnDoor(const SimHuman& human)
{
    const SimDoor* door = FindChargeableDoor(human);
    door = door ? door : SimQueries::FindDoorInFrontNearby(human); // the person may have stepped back
    if (!TakesCharge(door)) {
        return {};
    }
    Spot place;
    place.position = door->GetApproachPoint(human.GetViewPoint(), place.orientation);
    place.target = door->GetObjectID();
    return place;
}

// True for walls and other parts of the map, and for posters on them. Anything else may move or break.
bool StaysInPlace(const BFRayCastResult& hit)
{
    const auto* const thing = dynamic_cast<const OzeSimController*>(hit.mOwner);
    return hit.mOwner ? thing && thing->GetClassID() == SimAdvertisement::kClassID : !hit.mLadder;
}

// The first visible surface on a line: the drawn room or an object. The room's collision shape won't do, as
// it lacks details such as pillars and frames.
std::optional<BFVector3> FindSurface(const SimHuman& human, const BFSimRoom* room, const BFVector3& from,
                                     const BFVector3& to)
{
    const BFRay ray = {from, (to - from).GetNormalized()};
    const float length = BFVector3::Distance(from, to);
    BFRayCastResult solid;
    const bool isThing =
        BFSimScene::Get()->CastRay(ray, solid, length, &human, kUseRay) && (solid.mOwner || solid.mLadder);
    float distance = isThing ? solid.mDistance : std::numeric_limits<float>::max();
    BFRayPick seen = {.trianglesOnly = true, .cullBackFaces = true};
    if (room) {
        room->mRoom->GetModel()->IntersectRay(ray, seen);
    }
    for (const BFRayPickHit& hit : seen.hits) {
        distance = std::min(distance, hit.distance);
    }
    return distance <= length ? std::optional(ray.At(distance)) : std::nullopt;
}

// The place in view, if the item's whole back lies flat on something upright there.
std::optional<Spot> FindPlaceOnWall(const SimHuman& human)
{
    constexpr float kMostSlope = 0.1f, kHalfWidth = 0.07f, kHalfHeight = 0.11f, kFlat = 0.03f, kDepth = 0.1f;
    const BFVector3 eye = human.GetViewPoint(), way = human.GetViewDirection();
    BFRayCastResult wall;
    if (!BFSimScene::Get()->CastRay({eye, way}, wall, OzeGameConstants::kPickUpRange, &human, kUseRay) ||
        !StaysInPlace(wall) || std::abs(wall.mNormal.z) > kMostSlope) {
        return {};
    }
    const float beyond = kFlat / -way.Dot(wall.mNormal);
    const auto surface = FindSurface(human, wall.mRoom, eye, wall.mPoint + way * beyond);
    if (!surface) {
        return {};
    }
    const bool isInside = way.Dot(*surface - wall.mPoint) > 0; // the collision shape would block the beam
    Spot place = {isInside ? wall.mPoint : *surface, {}};
    place.orientation.SetFromAxisAngle(OzeGameConstants::kUp, std::atan2(wall.mNormal.y, wall.mNormal.x));
    const auto isFlatAt = [&](float side, float up) {
        const BFVector3 corner = place.position + place.orientation.Rotate({-kFlat, side, up});
        const auto point = FindSurface(human, wall.mRoom, place.position + wall.mNormal * kDepth, corner);
        return point && std::abs((*point - place.position).Dot(wall.mNormal)) <= kFlat;
    };
    const bool isFlat = isFlatAt(-kHalfWidth, -kHalfHeight) && isFlatAt(-kHalfWidth, kHalfHeight) &&
                        isFlatAt(kHalfWidth, -kHalfHeight) && isFlatAt(kHalfWidth, kHalfHeight);
    return isFlat ? std::optional(place) : std::nullopt;
}

Spot FindPlaceOnFloor(const SimHuman& human)
{
    constexpr float kAboveFeet = 0.2f;
    const BFVector3 left = human.GetBonePoint(HumanBone::LeftHand);
    Spot place = {(left + human.GetBonePoint(HumanBone::RightHand)) / 2, {}};
    if (!SimQueries::DropToFloor(place.position)) {
        place.position = human.GetPosition() + OzeGameConstants::kUp * kAboveFeet;
        SimQueries::DropToFloor(place.position);
    }
    place.orientation.SetFromAxisAngle(OzeGameConstants::kUp, human.mState.mControls.mBodyYaw);
    return place;
}

} // namespace

void HandHeldItem::SetData(const BFRef<BFDataFile>& file)
{
    if (file && file->GetClassID() == HandHeldItemFile::kClassID) {
        Item::SetData(file);
        Reset();
        mModel = LoadModel(GetFile().mModelFile);
    }
}

bool HandHeldItem::CanUse(const SimHuman& human) const
{
    const bool isLeft = mUses > 0, isPlaced = FindPlacedCharge(human) != -1;
    switch (GetItemClass()) {
    case ItemClass::C4:
        return isLeft;
    case ItemClass::Claymore:
        return isPlaced || isLeft;
    case ItemClass::BreachingCharge:
        return isPlaced || (isLeft && FindChargeableDoor(human));
    case ItemClass::LockFuser: {
        const SimDoor* const door = FindChargeableDoor(human);
        const auto* const placed = dynamic_cast<const SimExplosive*>(
            OzeSimulationMgr::Get()->GetSimObjectFromID(FindPlacedCharge(human)));
        return door && (placed ? placed->GetTarget() == door->GetObjectID() : isLeft);
    }
    case ItemClass::Ram:
        return FindChargeableDoor(human);
    case ItemClass::ProximityMine:
        return isLeft && SimQueries::CountExplosivesLinkedTo(human);
    case ItemClass::LaserTripmine:
        return isLeft && FindPlaceOnWall(human);
    default:
        return true;
    }
}

void HandHeldItem::StartUse(SimHuman& human)
{
    Item::StartUse(human);
    if (GetItemClass() == ItemClass::LaserTripmine) {
        mWall = FindPlaceOnWall(human); // bending down changes the view
    }
}

void HandHeldItem::Place(SimHuman& human)
{
    const ItemClass kind = GetItemClass();
    if (mUses <= 0 || FindPlacedCharge(human) != -1) {
        return;
    }
    const bool isAtWall = // false after walking away or loading a game
        mWall &&
        BFVector3::Distance(mWall->position, human.GetViewPoint()) <= OzeGameConstants::kMostUseRange;
    const bool isForDoors = kind == ItemClass::BreachingCharge || kind == ItemClass::LockFuser;
    const std::optional<Spot> place = isForDoors                         ? FindPlaceOnDoor(human)
                                      : kind != ItemClass::LaserTripmine ? FindPlaceOnFloor(human)
                                      : isAtWall                         ? mWall
                                                                         : FindPlaceOnWall(human);
    if (!place) {
        return;
    }
    mIsArmed = false; // the detonator in hand belonged to the previous charge
    if (human.IsLocallyOwned()) {
        const float fuse = kind == ItemClass::C4 ? float(human.mHands.mBombTime) : -1;
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestPlaceItem, human.GetObjectID(),
                               human.mInventory.mItemSlot, place->position, place->orientation, place->target,
                               fuse);
        if (!IsAuthority(kPlayersTeam)) { // the authority sends everyone the new count
            --mUses;
        }
    }
}

std::int32_t HandHeldItem::FindPlacedCharge(const SimHuman& human) const
{
    const ItemClass kind = GetItemClass();
    std::int32_t charge = -1;
    if (kind == ItemClass::Claymore || kind == ItemClass::BreachingCharge || kind == ItemClass::LockFuser) {
        OzeSimulationMgr::Get()->VisitRing([&](const OzeSimController& object) {
            const auto* const placed = object.GetClassID() == SimExplosive::kClassID
                                           ? static_cast<const SimExplosive*>(&object)
                                           : nullptr;
            if (placed && placed->GetItemClass() == kind && placed->GetPlacer() == human.GetObjectID()) {
                charge = placed->GetObjectID();
            }
        });
    }
    return charge;
}

void HandHeldItem::Trigger(SimHuman& human)
{
    const std::int32_t charge = FindPlacedCharge(human);
    switch (GetItemClass()) {
    case ItemClass::Claymore:
    case ItemClass::BreachingCharge:
        if (!mIsArmed) {
            mIsArmed = charge != -1;
            return;
        }
        mIsArmed = false;
        break;
    case ItemClass::LockFuser:
        break;
    default:
        return; // other items need no trigger
    }
    if (charge != -1) {
        SendMessageToTeamMask0(kPlayersTeam, kMsgTriggerPlacedObject, charge, human.GetObjectID());
    }
}

void HandHeldItem::ReadBin(std::istream& in)
{
    Item::ReadBin(in);
    ReadBytes(in, mUses);
    ReadBytes(in, mIsArmed);
}

void HandHeldItem::WriteBin(std::ostream& out) const
{
    Item::WriteBin(out);
    WriteBytes(out, mUses);
    WriteBytes(out, mIsArmed);
}
