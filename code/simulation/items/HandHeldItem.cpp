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
#include "common/code/simcore/BFSimScene.h"

#include <optional>

namespace {

struct Spot {
    BFVector3 position;
    BFQuaternion orientation;
    std::int32_t target = -1; // that it hangs on
};

std::optional<BFRayCastResult> FindInView(const SimHuman& human, float range)
{
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit,
                                                  range, &human, kUseRay);
    return isHit ? std::optional(hit) : std::nullopt;
}

const SimDoor* FindChargeableDoor(const SimHuman& human)
{
    const auto* const door = dynamic_cast<const SimDoor*>(SimQueries::FindInteractionTarget(human));
    const bool takesCharge = door && !door->HasFlag(SimDoor::kLocked) && !door->HasFlag(SimDoor::kBlocked) &&
                             !door->HasFlag(SimDoor::kOpen) && door->GetMaterial() != kThickMetalDoor;
    return takesCharge ? door : nullptr;
}

std::optional<BFRayCastResult> FindPoster(const SimHuman& human)
{
    const std::optional<BFRayCastResult> hit = FindInView(human, OzeGameConstants::kMostUseRange);
    const auto* const object = hit ? dynamic_cast<OzeSimController*>(hit->mOwner) : nullptr;
    return object && object->GetClassID() == SimAdvertisement::kClassID ? hit : std::nullopt;
}

std::optional<Spot> FindPlaceOnDoor(const SimHuman& human)
{
    const SimDoor* const door = FindChargeableDoor(human);
    if (!door) {
        return {};
    }
    Spot place;
    place.position = door->GetApproachPoint(human.GetViewPoint(), place.orientation);
    place.target = door->GetObjectID();
    return place;
}

std::optional<Spot> FindPlaceOnPoster(const SimHuman& human)
{
    const std::optional<BFRayCastResult> poster = FindPoster(human);
    if (!poster) {
        return {};
    }
    Spot place = {poster->mPoint, {}};
    place.orientation.SetFromTwoVectors(OzeGameConstants::kForward, poster->mNormal);
    return place;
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
        return isLeft && FindPoster(human);
    default:
        return true;
    }
}

void HandHeldItem::Place(SimHuman& human)
{
    const ItemClass kind = GetItemClass();
    if (mUses <= 0 || FindPlacedCharge(human) != -1) {
        return;
    }
    const bool isForDoors = kind == ItemClass::BreachingCharge || kind == ItemClass::LockFuser;
    const std::optional<Spot> place = isForDoors                         ? FindPlaceOnDoor(human)
                                      : kind == ItemClass::LaserTripmine ? FindPlaceOnPoster(human)
                                                                         : FindPlaceOnFloor(human);
    if (!place) {
        return;
    }
    mIsArmed = false; // the detonator in his hand was that of the last one
    if (human.IsLocallyOwned()) {
        const float fuse = kind == ItemClass::C4 ? float(human.mHands.mBombTime) : -1;
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestPlaceItem, human.GetObjectID(),
                               human.mInventory.mItemSlot, place->position, place->orientation, place->target,
                               fuse);
        if (!IsAuthority(kPlayersTeam)) { // which tells all when it places it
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
        return; // it goes off by itself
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
