// Using objects. A key leads to a request, the request to an event, and the event starts the use. If the use
// takes time, UpdateUse completes it.
#include "code/ai/OzeAIMgr.h"
#include "code/ai/RoomEntry.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/CaptiveBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <utility>

namespace {

// Players needn't wait for single shots and bursts, which soon end by themselves.
bool IsFiring(const SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    return gun && gun->IsInUse() &&
           (!human.IsLocalPlayerControlled() || gun->GetFireMode() == RateOfFireSelector::kFullAuto);
}

bool IsBusy(const SimHuman& human)
{
    return IsFiring(human) || human.IsUsingCurrentItem() ||
           human.IsDoing({HumanMotionSlot::kReload, HumanMotionSlot::kManipulate}) || human.IsHeld() ||
           human.mVision.mMode == HumanVision::kCamera;
}

// Returns false if the key has no effect now.
bool ReadKey(const SimHuman& human, const BFGameMessage& message, bool& isPressed)
{
    return message.Get(1, isPressed) && !OzeSimulationMgr::Get()->IsFrozen() && !human.IsActiveAndFlagged() &&
           !(isPressed && IsBusy(human));
}

void Act(SimHuman& human, const BFGameMessage& message)
{
    bool isPressed = false;
    human.mUse.mIsKeyWaiting = message.Get(1, isPressed) && isPressed && human.IsLocalPlayerControlled() &&
                               (human.IsDoing(HumanMotionSlot::kManipulate) || IsFiring(human));
    if (!ReadKey(human, message, isPressed)) {
        return;
    }
    std::int32_t target = -1;
    if (isPressed) {
        if (!human.IsLocalPlayerControlled()) {
            message.Get(2, target); // the AI may name its target
        }
        const OzeSimController* const object = target == -1
                                                   ? OzeSimulationMgr::Get()->FindInteractionTarget(human)
                                                   : BFGameObjectMgr::Find<OzeSimController>(target);
        if (object && object->IsManipulatable() && !SimQueries::MayManipulate(human, *object)) {
            return;
        }
        target = object ? object->GetObjectID() : -1;
    }
    human.Request(kMsgRequestAction, isPressed, target);
}

void MoveDoorByKey(SimHuman& human, const BFGameMessage& message)
{
    if (bool isPressed = false; ReadKey(human, message, isPressed)) {
        human.Request(message.GetID() == kMsgSmoothOpenDoor ? kMsgRequestOpenDoor : kMsgRequestCloseDoor,
                      isPressed);
    }
}

// A notch of the wheel is pressed and released in one frame, so the door moves on for a fixed time.
void LetDoorGoAfterNotch(SimHuman& human, float left = 0) // seconds that the door will still move
{
    constexpr float kNotch = 0.095f; // seconds
    human.mUse.mLetsDoorGo = BFClockMgr::Get()->GetTime() + left - human.mUse.mDoorTime < kNotch;
    if (!human.mUse.mLetsDoorGo) {
        human.LetDoorGo();
    }
}

void HandleActionEvent(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t event = 0, target = -1;
    if (human.IsDead() || human.HasFlag(OzeSimController::kOutOfWorld) || !message.Get(1, event)) {
        return;
    }
    switch (event) {
    case kEventAction:
        message.Get(2, target);
        human.StartUse(target);
        break;
    case kEventStopAction:
        human.StopUse();
        break;
    case kEventOpenDoor:
    case kEventCloseDoor:
        human.MoveDoor(event == kEventOpenDoor);
        break;
    case kEventStopOpening:
    case kEventStopClosing:
        LetDoorGoAfterNotch(human);
        break;
    default:
        break;
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgPerformAction, Act, true},
    {kMsgSmoothOpenDoor, MoveDoorByKey, true},
    {kMsgSmoothCloseDoor, MoveDoorByKey, true},
    {kMsgActionEvent, HandleActionEvent},
};

void EndUse(SimHuman& human, UsePhase phase)
{
    const std::int32_t object = std::exchange(human.mUse.mObject, -1);
    human.mUse.mStartTime = -1;
    if (object != -1 && human.IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgUseObject, human.GetObjectID(), object, std::uint8_t(phase));
    }
}

// While the squad waits at a door, the key cancels the order, unless it opens another door.
bool CancelsOrder(const SimHuman& human, const OzeSimController* object)
{
    OzeAIMgr* const ai = OzeAIMgr::Get();
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    if (!ai || !ai->mOrderFlag || !human.IsPlayerOfThisMachine() ||
        (door && !door->HasFlag(SimDoor::kAwaitsSquad))) {
        return false;
    }
    ai->CancelLocalTeamOrders();
    return true;
}

// What the player can't use may be a task or a destination for the squad.
void SendSquad(const SimHuman& human)
{
    OzeAIMgr* const ai = OzeAIMgr::Get();
    if (!ai || !human.IsPlayerOfThisMachine() || OzeStateMgr::Get()->IsMultiplayerOrMode5()) {
        return;
    }
    if (human.mUse.mKind == HumanUse::kHostage) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgOrderUseObject, human.mUse.mTarget);
    } else if (human.mUse.mHasMoveTarget) {
        std::uint32_t zone = 0, corner = 0;
        if (FindRoomEntryPoint(human.mUse.mMoveTarget, human.GetViewDirection(), zone, corner)) {
            PostMessageToTeamMask2(kPlayersTeam, kMsgOrderEntryPoint, zone, corner);
        } else {
            PostMessageToTeamMask2(kPlayersTeam, kMsgOrderMoveTo, human.mUse.mMoveTarget);
        }
    }
}

void MountLadder(SimHuman& human)
{
    if (!human.IsLocallyOwned()) {
        return; // the owner's machine decides whether the ladder is within reach
    }
    const float range =
        human.IsLocalPlayerControlled() ? OzeGameConstants::kUseRange : OzeGameConstants::kAIUseRange;
    if (BFVector3::Distance(human.GetViewPoint(), human.mUse.mPoint) <= range &&
        !human.IsDoing({HumanMotionSlot::kWalk, HumanMotionSlot::kStrafe}) &&
        (human.mState.mControls.mKeys & kPeekKeys) == 0) {
        human.Request(kMsgRequestClimb, true);
    }
}

void FreeCaptive(const SimHuman& human, SimHuman& captive)
{
    HumanAI* const agent = captive.GetAgent();
    const HumanAI* const leader = human.GetAgent();
    if (agent && agent->IsCurrentBehaviorType(CaptiveBehavior::kType)) {
        static_cast<CaptiveBehavior*>(agent->mBehaviors.GetCurrent())->Free(leader);
        captive.ArmCaptureCue();
    } else if (agent && leader && agent->IsCurrentBehaviorType(SurrenderBehavior::kType)) {
        static_cast<SurrenderBehavior*>(agent->mBehaviors.GetCurrent())->LeadAway(*agent, *leader);
    }
}

} // namespace

std::span<const HumanMessageRow> GetHumanUseMessages()
{
    return kRows;
}

void StepBackFromDoor(SimHuman& human, bool placesCharge)
{
    const float distance = (placesCharge ? 1.2f : 0.9f) * kHumanScale, time = placesCharge ? 1 : 0.25f;
    BFRayCastResult hit;
    const BFVector3& facing = human.mState.mLife.mFacing;
    if (!BFSimScene::Get()->CastRay({human.GetViewPoint(), facing}, hit, OzeGameConstants::kMostUseRange,
                                    &human, kUseRay) ||
        !dynamic_cast<SimDoor*>(SimExplosive::FindUsedThing(hit.mOwner)) || hit.mDistance >= distance) {
        return;
    }
    const BFVector3 place = human.GetPosition();
    human.mUse.mStepBack.Set(place, place - facing * (distance - hit.mDistance), time,
                             BFClockMgr::Get()->GetTime());
    human.mUse.mStepsBack = true;
}

void SimHuman::StartUse(std::int32_t objectID)
{
    if (mState.mControls.IsClimbing()) {
        SlideDown();
        return;
    }
    OzeSimController* const object = BFGameObjectMgr::Find<OzeSimController>(objectID);
    if (IsDoing({HumanMotionSlot::kManipulate, HumanMotionSlot::kUseItem}) || CancelsOrder(*this, object)) {
        return;
    }
    if (!IsLocalPlayerControlled()) { // other people don't look for targets in every frame
        mUse.mIsRefreshDue = true;
        UpdateInteractionTarget();
    }
    if (!object) {
        if (mUse.mLadder) {
            MountLadder(*this);
        } else {
            SendSquad(*this);
        }
        return;
    }
    mUse.mObject = objectID;
    mUse.mStartTime = BFClockMgr::Get()->GetTime();
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    if (door && !door->HasFlag(SimDoor::kBlocked)) {
        StepBackFromDoor(*this, false);
    } else if (IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgUseObject, GetObjectID(), objectID,
                               std::uint8_t(kUseStarted));
    }
    if (auto* const captive = dynamic_cast<SimHuman*>(object)) {
        FreeCaptive(*this, *captive);
    }
}

void SimHuman::StopUse()
{
    if (!IsUseFinished()) { // otherwise the next frame completes it
        EndUse(*this, kUseBrokenOff);
    }
}

void SimHuman::SendUseComplete()
{
    EndUse(*this, kUseCompleted);
}

float SimHuman::GetUseTime() const
{
    const OzeSimController* const object = BFGameObjectMgr::Find<OzeSimController>(mUse.mObject);
    if (const auto* const thing = dynamic_cast<const SimManipulatableObject*>(object)) {
        const bool isSkilled =
            thing->GetObjectKind() == SimManipulatableObject::kCamera && mRole.mPlayerClass == clsRecon;
        return thing->GetUseTime() * (isSkilled ? 0.5f : 1);
    }
    if (dynamic_cast<const SimExplosive*>(object)) {
        return OzeGameConstants::kExplosiveUseTime * (mRole.mPlayerClass == clsDemo ? 0.5f : 1);
    }
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    return door && door->HasFlag(SimDoor::kBlocked) ? OzeGameConstants::kDoorUseTime : 0;
}

bool SimHuman::IsUseFinished() const
{
    return !BFGameObjectMgr::Find<OzeSimController>(mUse.mObject) ||
           BFClockMgr::Get()->GetTime() - mUse.mStartTime >= GetUseTime();
}

void SimHuman::MoveDoor(bool opens)
{
    // An ajar door may have swung out of the line of sight, but still be near.
    const auto* door = BFGameObjectMgr::Find<SimDoor>(mUse.mDoor); // while the wheel turns
    door = door ? door : dynamic_cast<const SimDoor*>(SimQueries::FindInteractionTarget(*this));
    door = door ? door : SimQueries::FindDoorInFrontNearby(*this);
    if (!door || mState.mControls.IsClimbing()) {
        return;
    }
    mUse.mDoor = door->GetObjectID();
    mUse.mOpensDoor = opens;
    mUse.mDoorTime = BFClockMgr::Get()->GetTime();
    mUse.mLetsDoorGo = false;
    StepBackFromDoor(*this, false);
    if (IsLocallyOwned()) {
        PostMessageToTeamMask2(
            kPlayersTeam, kMsgSmoothOperateDoor, GetObjectID(), mUse.mDoor,
            std::uint8_t(opens ? SimDoor::AngleMode::Opening : SimDoor::AngleMode::Closing));
    }
}

void SimHuman::LetDoorGo()
{
    const std::int32_t door = std::exchange(mUse.mDoor, -1);
    if (door != -1 && IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgSmoothOperateDoor, GetObjectID(), door,
                               std::uint8_t(SimDoor::AngleMode::Resting));
    }
}

void SimHuman::UpdateUse(float dt)
{
    if (mUse.mIsKeyWaiting && !IsDoing(HumanMotionSlot::kManipulate) && !IsFiring(*this)) {
        Request(kMsgPerformAction, true);
    }
    if (mUse.mLetsDoorGo) {
        LetDoorGoAfterNotch(*this, dt);
    } else if (mUse.mDoor != -1 && IsLocallyOwned() && mState.mControls.IsMoving()) { // walking away lets go
        Request(mUse.mOpensDoor ? kMsgRequestOpenDoor : kMsgRequestCloseDoor, false);
    }
    // Uses that take no time are complete when the hand's motion ends.
    if (mUse.mObject != -1 && IsUseFinished() &&
        (GetUseTime() > 0 || !IsDoing({HumanMotionSlot::kHolster, HumanMotionSlot::kManipulate}))) {
        SendUseComplete();
    }
    UpdatePushBackVelocity(dt);
    if (!IsPlayerOfThisMachine()) {
        return;
    }
    UpdateInteractionTarget();
    if ((mState.mControls.mKeys & kPeekKeys) == 0 && mView.mLean == 0) { // leaning would close the menu
        UpdateOrderPrompt();
    }
    if (mUse.mKind == HumanUse::kNothing) {
        UpdateMoveOrderTarget();
    } else {
        mUse.mHasMoveTarget = false;
    }
}

void SimHuman::UpdatePushBackVelocity(float dt)
{
    mStride.mPush = {};
    if (mUse.mStepsBack && dt > 0) {
        const BFVector3 last = mUse.mStepBack.GetPosition();
        mUse.mStepBack.Update(BFClockMgr::Get()->GetTime());
        mStride.mPush = (mUse.mStepBack.GetPosition() - last) / dt;
        mUse.mStepsBack = mUse.mStepBack.GetPosition() != mUse.mStepBack.GetEnd();
    }
}

SimDoor* SimHuman::GetTouchedDoor() const
{
    return mBody.mTouchedDoors.empty() ? nullptr
                                       : BFGameObjectMgr::Find<SimDoor>(mBody.mTouchedDoors.front());
}

// A door that may hit the body when it moves.
SimDoor* SimHuman::FindDoorNearBody() const
{
    constexpr float kReachSquared = 10;
    const BFSimRoom* const room = GetRoom();
    const auto findIn = [this](const BFSimRoom& place) -> SimDoor* {
        for (BFSimEntity* const object : place.GetObjects()) {
            auto* const door = dynamic_cast<SimDoor*>(object);
            if (door && door->IsUsable() &&
                BFVector3::DistanceSquared(door->GetCenterPoint(), GetPosition()) < kReachSquared) {
                return door;
            }
        }
        return nullptr;
    };
    SimDoor* door = room ? findIn(*room) : nullptr;
    for (std::size_t i = 0; room && !door && i < room->mNeighbours.size(); ++i) {
        door = findIn(*room->mNeighbours[i]);
    }
    return door;
}
