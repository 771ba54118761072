#include "code/simulation/SimThrows.h"

#include "code/data/HandHeldItemFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/PooledObjects.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// The item in that slot. Null if the person may no longer use it, or can't reach that place.
Item* FindUsableItem(const SimHuman* human, std::uint8_t slot, const BFVector3& place)
{
    const bool mayUse =
        human && OzeSimulationMgr::Get()->IsWorldReady() && human->CanUseItem() && human->CanReach(place);
    return mayUse ? human->mInventory.Get(slot) : nullptr;
}

// Uses up one item, unless uses are unlimited. False if there is none left.
template <class T> bool TakeUse(const SimHuman& human, std::uint8_t slot, const T& item)
{
    if (item.GetUsesLeft() <= 0) {
        return false;
    }
    if (!human.IsLocalPlayerControlled() || !OzeRulesMgr::Get()->IsUnlimitedUseOffline()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetItemState, human.GetObjectID(), slot,
                               std::uint32_t(item.GetUsesLeft() - 1));
    }
    return true;
}

void TellOthersOfThrow(const SimHuman& human, std::uint8_t slot, const BFVector3& direction)
{
    constexpr float kFar = 100;
    const auto notice = BFGameMessage::Create(kMsgShotNotice, human.GetObjectID(), slot, direction, kFar);
    notice->SetDestinationTeamMask1Except(kPlayersTeam, human.GetOwnerSlot());
    OzeMessageMgr::Get()->Post(*notice);
}

} // namespace

void SimThrows::RegisterThrowHandlers()
{
    static constexpr BFHandlerRow<SimThrows> kRows[] = {
        {kMsgRequestLaunch, &SimThrows::HandleRequestLaunch},
        {kMsgRequestPlaceItem, &SimThrows::HandleRequestPlace},
        {kMsgFuseDoor, &SimThrows::HandleFuseDoor},
    };
    RegisterHandlers(*this, kRows);
}

std::int32_t SimThrows::LaunchProjectile(const BFString& file, const BFVector3& start,
                                         const BFVector3& velocity, std::int32_t owner, const BFSimRoom& room)
{
    const std::int32_t id = PooledObjects::GetPooledProjectile(file);
    SendMessageToTeamMask1(kPlayersTeam, kMsgLaunchProjectile, id, start, velocity,
                           BFClockMgr::Get()->GetTime(), owner, room.GetID());
    return id;
}

std::int32_t SimThrows::PlaceItem(const BFString& file, const BFVector3& position,
                                  const BFQuaternion& orientation, std::int32_t owner, std::int32_t target,
                                  float fuse)
{
    const std::int32_t id = PooledObjects::GetPooledExplosive(file);
    SendMessageToTeamMask1(kPlayersTeam, kMsgPlaceExplosive, id, position, orientation,
                           BFClockMgr::Get()->GetTime(), owner, target, fuse);
    return id;
}

void SimThrows::HandleRequestLaunch(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    BFVector3 start, direction;
    float speed = 0;
    if (!message.Read(id, slot, start, direction, speed)) {
        return;
    }
    const SimHuman* const human = SimQueries::GetSimHumanFromID(id);
    Item* const item = FindUsableItem(human, slot, start);
    auto* const thrown = dynamic_cast<ProjectileItem*>(item);
    const auto* const gun = dynamic_cast<Firearm*>(item);
    const ProjectileFile* file = nullptr;
    if (gun && gun->IsLauncher()) { // its round has already left the magazine
        file = OzeDataMgr::Get()->FindDataFile<ProjectileFile>(gun->GetGun().mProjectile);
    } else if (thrown && TakeUse(*human, slot, *thrown)) {
        file = &thrown->GetProjectile();
    }
    const BFSimRoom* const below = BFSimScene::Get()->FindRoomBelow(start);
    const BFSimRoom* const room = below || !human ? below : human->GetRoom();
    if (!file || !room) {
        return;
    }
    speed = IsNearlyZero(speed) ? file->mVelocity : speed;
    LaunchProjectile(file->GetKey(), start, direction * speed, id, *room);
    if (thrown) {
        TellOthersOfThrow(*human, slot, direction);
    }
}

void SimThrows::HandleRequestPlace(const BFGameMessage& message)
{
    constexpr float kOffWall = 0.05f;
    std::int32_t id = -1, target = -1;
    std::uint8_t slot = 0;
    BFVector3 position;
    BFQuaternion orientation;
    float fuse = 0;
    if (!message.Read(id, slot, position, orientation, target, fuse)) {
        return;
    }
    const SimHuman* const human = SimQueries::GetSimHumanFromID(id);
    auto* const item = dynamic_cast<HandHeldItem*>(FindUsableItem(human, slot, position));
    if (!item) {
        return;
    }
    const bool hangsOnWall = item->GetItemClass() == ItemClass::LaserTripmine;
    const BFVector3 inFront = position + orientation.Rotate(OzeGameConstants::kForward) * kOffWall;
    const bool isInRoom = target != -1 || (hangsOnWall ? BFSimScene::Get()->FindRoomBelow(inFront, false, 0)
                                                       : BFSimScene::Get()->FindRoomBelow(position));
    if (isInRoom && TakeUse(*human, slot, *item)) {
        PlaceItem(item->GetFile().GetKey(), position, orientation, id, target, fuse);
    }
}

void SimThrows::HandleFuseDoor(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!OzeSimulationMgr::Get()->IsWorldReady() || !message.Read(id)) {
        return;
    }
    const auto* const door = dynamic_cast<SimDoor*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    if (!door) {
        BFErrorRecord("OzeSimulationMgr::HandleFuseDoorFromScript", 15454) << "No Door specified to fuse!\n";
        return;
    }
    BFQuaternion orientation;
    const BFVector3 place = door->GetApproachPoint(door->GetReferencePointWorld(), orientation);
    const std::int32_t fuser = PlaceItem("lock_fuser.itm", place, orientation, -1, id, -1);
    PostMessageToTeamMask2(kPlayersTeam, kMsgTriggerPlacedObject, fuser, -1);
}

// Predicts a throw of the current item.
SimThrows::Aim SimThrows::PredictThrowArc(const SimHuman& human)
{
    const auto* const item = dynamic_cast<ProjectileItem*>(human.mInventory.GetCurrentItem());
    if (!item) {
        return {.human = human.GetObjectID()};
    }
    const ThrowPath path(human, human.GetThrowPoint(), human.GetViewDirection() * item->GetThrowStrength(),
                         item->GetProjectile().mDetonationDelay);
    return {human.GetObjectID(), path.GetPoints(), path.HasHit()};
}

const SimThrows::Aim& SimThrows::GetAim(const SimHuman& human) const
{
    return mAims[GetPlayerOfSlot(human.GetControllerSlot())];
}

void SimThrows::SetFocusObject(const SimHuman& human)
{
    mAims[GetPlayerOfSlot(human.GetControllerSlot())] = {.human = human.GetObjectID()};
}

void SimThrows::ClearFocusObject(const SimHuman& human)
{
    mAims[GetPlayerOfSlot(human.GetControllerSlot())] = {};
}

void SimThrows::UpdateThrowArcs()
{
    for (Aim& aim : mAims) {
        const SimHuman* const human = SimQueries::GetSimHumanFromID(aim.human);
        aim = human && !human->IsDead() ? PredictThrowArc(*human) : Aim();
    }
}

void SimThrows::ShowThrowArc(std::size_t view) const
{
    OzeEffectsMgr::Get()->SetPathRings(mAims.at(view).arc, mAims.at(view).hits);
}
