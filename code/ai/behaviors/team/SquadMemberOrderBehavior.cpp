#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/RoomEntry.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/StackPointBehavior.h"
#include "code/ai/behaviors/agent/UseDoorBehavior.h"
#include "code/ai/behaviors/agent/UseObjectBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// The order that is shown for a kind of object.
std::uint8_t GetOrderFor(std::int32_t kind)
{
    enum Kind : std::int32_t { kDevice = 1, kSwitch = 3, kBomb, kComputer };
    enum Order : std::uint8_t { kBombOrder = 8, kSwitchOrder, kComputerOrder, kDeviceOrder = 12 };
    return kind == kDevice     ? kDeviceOrder
           : kind == kSwitch   ? kSwitchOrder
           : kind == kBomb     ? kBombOrder
           : kind == kComputer ? kComputerOrder
                               : std::uint8_t(OzeAIMgr::kObjectOrder);
}

// Some objects need a particular teammate.
HumanAI* FindMateFor(std::int32_t object)
{
    const OzeSimController* const thing = BFGameObjectMgr::Find<OzeSimController>(object);
    HumanAI* const mate = thing && thing->IsManipulatable()
                              ? OzeAIMgr::Get()->FindLocalSquadMember(thing->GetObjectKind())
                              : nullptr;
    return mate && mate->CanAct() ? mate : nullptr;
}

// Finds a place before the door on the teammate's side of the doorway. An open leaf may face the other side,
// from where closing the door would shut the teammate out.
BFVector3 FindPlaceBefore(const SimDoor& door, const BFVector3& from)
{
    constexpr float kBefore = 1.5f;
    BFQuaternion facing;
    const float floor = door.GetApproachPointOnFloor(from, facing).z;
    const BFVector3 handle = door.GetPointWorld(0);
    const BFVector3 place =
        BFVector3{handle.x, handle.y, floor} - facing.Rotate(OzeGameConstants::kForward) * kBefore;
    const BFSimPortal* const doorway = FindOpeningOf(door);
    if (!doorway) {
        return place;
    }
    const BFVector3 across = BFVector3{doorway->mNormal.x, doorway->mNormal.y, 0}.GetNormalized(),
                    centre = {doorway->mCentre.x, doorway->mCentre.y, floor};
    const float side = across.Dot(from - centre);
    return side * across.Dot(place - centre) >= 0 ? place : centre + across * std::copysign(kBefore, side);
}

} // namespace

SquadMemberOrderBehavior::SquadMemberOrderBehavior(std::int32_t order, std::int32_t first,
                                                   std::int32_t second)
    : mOrder(order)
{
    if (order == kEntryPoint) {
        mZoneId = first;
        mPointIndex = second;
    } else {
        mObjectId = first;
    }
}

bool SquadMemberOrderBehavior::KeepsCrouchMode() const
{
    return !mSubList.IsEmpty() && mSubList.GetCurrent()->KeepsCrouchMode();
}

void SquadMemberOrderBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mOrder, mZoneId, mPointIndex, mMember, mReturnPoint, mObjectId);
}

BehaviorOutcome SquadMemberOrderBehavior::ProcessTeam(FireTeamAI& team)
{
    static constexpr std::array kBusyTypes = {
        LocationBehavior::kType, WaitBehavior::kType,      OpenDoorBehavior::kType, StackPointBehavior::kType,
        SettingBehavior::kType,  UseObjectBehavior::kType, UseDoorBehavior::kType};
    const HumanAI* const player = team.GetFirstPlayerMember();
    if ((!player || !player->IsAlive()) && mOrder != kUseObject) {
        return true;
    }
    if (mStep == kStart) {
        mStep = kBusy;
        return !Give(team, player);
    }
    HumanAI* const mate = mMember.Get();
    if (mStep == kBusy && mate && mate->IsAlive()) {
        const Behavior* const task = mate->mBehaviors.GetCurrent();
        if (!task || std::ranges::find(kBusyTypes, task->GetType()) == kBusyTypes.end()) {
            Return(*mate);
            mStep = kReturning;
        }
        return false;
    }
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
    team.mFormationSuspended = false;
    return true;
}

bool SquadMemberOrderBehavior::Give(FireTeamAI& team, const HumanAI* player)
{
    constexpr float kAhead = 10, kSpread = 0.25f;
    HumanAI* mate = nullptr;
    for (const BFRef<HumanAI>& member : team.ActingMembers(player)) {
        if (member->IsPlayer()) {
            continue;
        }
        member->ResetBehaviors();
        member->mBehaviors.PushFront(
            GuardPositionBehavior::Watching(member->mPosition + member->mForward * kAhead, kSpread));
        mate = !mate || member->mFormationSlot < mate->mFormationSlot ? member.Get() : mate;
    }
    if (HumanAI* const named = mOrder == kUseObject ? FindMateFor(mObjectId) : nullptr;
        named && named->mFireTeam == &team) {
        mate = named;
    }
    if (!mate) {
        return false;
    }
    mMember = AgentLink(mate);
    mReturnPoint = mate->mPosition;
    mate->ResetBehaviors();
    const bool isGiven = mOrder == kEntryPoint  ? SendToEntryPoint(*mate)
                         : mOrder == kUseObject ? SendToObject(*mate)
                                                : SendToDoor(*mate);
    if (!isGiven) {
        PostToLocalSlot(kMsgVoiceCue, mate->mSimHumanId, kCueNegative);
        return false;
    }
    team.mFormationSuspended = true;
    RankMembers(team, *mate, player);
    mate->SetStance(kStanding);
    mate->SetPace(AgentBody::kRun);
    return true;
}

void SquadMemberOrderBehavior::RankMembers(FireTeamAI& team, const HumanAI& mate, const HumanAI* player) const
{
    int rank = 10;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (member.Get() != player) {
            member->SetWayRank(member.Get() == &mate ? 1 : rank++);
        }
    }
}

bool SquadMemberOrderBehavior::SendToEntryPoint(HumanAI& mate) const
{
    const RoomEntryZone zone = GetEntryZone(mZoneId);
    if (std::size_t(mPointIndex) >= zone.points.size()) {
        return false;
    }
    const RoomEntryPoint& point = zone.points[std::size_t(mPointIndex)];
    mate.mBehaviors.PushFront(MakeBehavior<StackPointBehavior>(point.position, point.heading));
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kEntryOrder;
    return true;
}

bool SquadMemberOrderBehavior::SendToDoor(HumanAI& mate)
{
    const SimDoor* const door = FindDoor(mObjectId);
    if (!door) {
        return false;
    }
    const BFRef<LocationBehavior> walk = LocationBehavior::To(FindPlaceBefore(*door, mate.mPosition));
    if (mOrder == kOpenDoor) {
        mate.mBehaviors.PushFront(MakeBehavior<OpenDoorBehavior>(mObjectId));
        if (walk) {
            mate.mBehaviors.PushFront(walk);
        }
    } else {
        const auto goal =
            door->HasFlag(SimDoor::kOpen) ? UseDoorBehavior::kToClose : UseDoorBehavior::kToOpen;
        const auto use = MakeBehavior<UseDoorBehavior>(mObjectId, goal);
        if (walk) {
            use->mSubList.PushFront(walk); // ends if others are faster
        }
        mate.mBehaviors.PushFront(use);
    }
    return true;
}

bool SquadMemberOrderBehavior::SendToObject(HumanAI& mate) const
{
    constexpr float kArrived = 1.5f, kBefore = 0.8f;
    const OzeSimController* const object = BFGameObjectMgr::Find<OzeSimController>(mObjectId);
    if (!object) {
        return false;
    }
    PostToLocalSlot(kMsgVoiceCue, mate.mSimHumanId, kCueAcknowledged);
    const BFVector3 point = object->GetTargetPoint();
    BFVector3 spot =
        point +
        BFVector3{mate.mPosition.x - point.x, mate.mPosition.y - point.y, 0}.GetNormalized() * kBefore;
    const BFSimRoom* const room = object->GetRoom();
    if (room) {
        BFSimScene::Get()->GetNavMesh().FindNearestNodes(room->GetID(), spot, &spot);
    }
    mate.mBehaviors.PushFront(MakeBehavior<UseObjectBehavior>(mObjectId, point));
    if (const BFRef<LocationBehavior> walk = LocationBehavior::To(spot)) {
        walk->mArriveRadius = object->IsManipulatable() ? walk->mArriveRadius : kArrived;
        mate.mBehaviors.PushFront(walk);
    }
    OzeAIMgr::Get()->mCurrentOrder = GetOrderFor(object->GetObjectKind());
    return true;
}

void SquadMemberOrderBehavior::Return(HumanAI& mate) const
{
    mate.ResetBehaviors();
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(mReturnPoint)) {
        mate.mBehaviors.PushFront(way);
    }
    mate.SetPace(AgentBody::kRun);
    mate.SetStance(kStanding);
}
