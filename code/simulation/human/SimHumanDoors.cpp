// How people use things: a key becomes a request, that an event, and the event starts the work. What takes
// time is completed by the frame in which it is done.
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <utility>

namespace {

// Travels as a byte in kMsgUseObject, so sender and receiver must agree on the numbers. A use ends
// as either completed or broken off.
enum UsePhase : std::uint8_t { kStarted, kCompleted, kBrokenOff };

bool IsBusy(const SimHuman& human)
{
    const auto isInUse = [](const Item* item) { return item && item->IsInUse(); };
    return isInUse(human.mInventory.GetSelectedItem()) || isInUse(human.mInventory.GetCurrentItem()) ||
           human.mVision.mMode == HumanVision::kCamera;
}

// False: the key does nothing now.
bool ReadKey(const SimHuman& human, const BFGameMessage& message, bool& isPressed)
{
    // Order matters: Get fills isPressed before the last test reads it. Being busy blocks only the
    // press. A release must pass, or a use begun earlier couldn't be ended by letting go of the
    // key.
    return message.Get(1, isPressed) && !human.IsActiveAndFlagged() && !(isPressed && IsBusy(human));
}

// Turns the key into a request with a target. A release carries -1, and so does a press that finds
// nothing; the latter still goes out, because StartUse may then send the squad.
void Act(SimHuman& human, const BFGameMessage& message)
{
    bool isPressed = false;
    if (!ReadKey(human, message, isPressed)) {
        return;
    }
    std::int32_t target = -1;
    if (isPressed) {
        if (!human.IsLocalPlayerControlled()) {
            message.Get(2, target); // the AI may know what it wants
        }
        // Without a given target the object is searched for. An ID that no longer belongs to an
        // object becomes -1 below.
        const OzeSimController* const object =
            target == -1 ? OzeSimulationMgr::Get()->FindInteractionTarget(human) : FindSimObject(target);
        target = object ? object->GetObjectID() : -1;
    }
    human.Request(kMsgRequestAction, isPressed, target);
}

void MoveDoorByKey(SimHuman& human, const BFGameMessage& message)
{
    if (bool isPressed = false; ReadKey(human, message, isPressed)) {
        // Any message but kMsgSmoothOpenDoor means closing, so only the two door keys may lead
        // here, as in kRows.
        human.Request(message.GetID() == kMsgSmoothOpenDoor ? kMsgRequestOpenDoor : kMsgRequestCloseDoor,
                      isPressed);
    }
}

void HandleActionEvent(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t event = 0, target = -1;
    // An event may arrive after its person has died or left the world, and must then start
    // nothing.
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
        human.LetDoorGo();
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
    // The object is cleared before the message is sent, so a second call finds -1 and sends
    // nothing: each use is ended once.
    const std::int32_t object = std::exchange(human.mUse.mObject, -1);
    human.mUse.mStartTime = -1;
    if (object != -1 && human.IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgUseObject, human.GetObjectID(), object, std::uint8_t(phase));
    }
}

// What he can't use himself may be a place for his squad.
void SendSquad(const SimHuman& human)
{
    // The target is kept up to date by UpdateUse, which withdraws it while there is something to
    // use.
    if (human.IsPlayerOfThisMachine() && human.mUse.mHasMoveTarget &&
        !OzeStateMgr::Get()->IsMultiplayerOrMode5()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgOrderMoveTo, human.mUse.mMoveTarget);
    }
}

// Who stands close to a door first steps back from it.
void StepBackFromDoor(SimHuman& human)
{
    constexpr float kDistance = 0.9f * kHumanScale, kTime = 0.25f;
    BFRayCastResult hit;
    const BFVector3& facing = human.mState.mLife.mFacing;
    // Only the first thing the ray hits counts, so an object in front of the door prevents the
    // step.
    if (!BFSimScene::Get()->CastRay({human.GetViewPoint(), facing}, hit, OzeGameConstants::kMostUseRange,
                                    &human, kUseRay) ||
        !dynamic_cast<SimDoor*>(hit.mOwner) || hit.mDistance >= kDistance) {
        return;
    }
    const BFVector3 place = human.GetPosition();
    // Only the missing distance is covered: with a kDistance of 0.9 and a door at 0.5 he moves 0.4
    // back, on average 1.6 per second. UpdatePushBackVelocity carries it out.
    human.mUse.mStepBack.Start(place, place - facing * (kDistance - hit.mDistance), kTime,
                               BFClockMgr::Get()->GetTime());
    human.mUse.mStepsBack = true;
}

} // namespace

std::span<const HumanMessageRow> GetHumanUseMessages()
{
    // The table is static, so the span stays valid as long as the program runs.
    return kRows;
}

// Begins a use, which UpdateUse completes once GetUseTime has passed, or StopUse breaks off before
// that. Object and time are stored on every machine that gets the event, but only the owner sends
// messages.
void SimHuman::StartUse(std::int32_t objectID)
{
    const OzeSimController* const object = FindSimObject(objectID);
    if (mState.mControls.IsClimbing()) {
        return;
    }
    if (!object) {
        SendSquad(*this);
        return;
    }
    mUse.mObject = objectID;
    mUse.mStartTime = BFClockMgr::Get()->GetTime();
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    // A door that isn't blocked gets no kStarted. Its use takes no time, so the next UpdateUse
    // sends kCompleted. A blocked door, like any other object, is announced as started.
    if (door && !door->HasFlag(SimDoor::kBlocked)) {
        StepBackFromDoor(*this);
    } else if (IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgUseObject, GetObjectID(), objectID, std::uint8_t(kStarted));
    }
}

void SimHuman::StopUse()
{
    // Letting go after the full time but before the next frame therefore still counts as
    // completed.
    if (!IsUseFinished()) { // else the next frame completes it
        EndUse(*this, kBrokenOff);
    }
}

void SimHuman::SendUseComplete()
{
    EndUse(*this, kCompleted);
}

// Only a blocked door takes time. The flag is read anew at each call, so if the block goes during
// the use, the use is finished at once.
float SimHuman::GetUseTime() const
{
    const auto* const door = dynamic_cast<SimDoor*>(FindSimObject(mUse.mObject));
    return door && door->HasFlag(SimDoor::kBlocked) ? OzeGameConstants::kDoorUseTime : 0;
}

bool SimHuman::IsUseFinished() const
{
    // An object that has vanished counts as finished, or the use would never end.
    return !FindSimObject(mUse.mObject) || BFClockMgr::Get()->GetTime() - mUse.mStartTime >= GetUseTime();
}

// Remembers the door and the direction, so that LetDoorGo can stop the same door later, even if he
// has turned away from it.
void SimHuman::MoveDoor(bool opens)
{
    const SimDoor* const door =
        mState.mControls.IsClimbing() ? nullptr : OzeSimulationMgr::Get()->FindDoorInFrontNearby(*this);
    if (!door) {
        return;
    }
    mUse.mDoor = door->GetObjectID();
    mUse.mOpensDoor = opens;
    StepBackFromDoor(*this);
    if (IsLocallyOwned()) {
        PostMessageToTeamMask2(
            kPlayersTeam, kMsgSmoothOperateDoor, GetObjectID(), mUse.mDoor,
            std::uint8_t(opens ? SimDoor::AngleMode::Opening : SimDoor::AngleMode::Closing));
    }
}

void SimHuman::LetDoorGo()
{
    // Forgetting the door first makes a second call harmless: it finds -1 and sends nothing.
    const std::int32_t door = std::exchange(mUse.mDoor, -1);
    if (door != -1 && IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgSmoothOperateDoor, GetObjectID(), door,
                               std::uint8_t(SimDoor::AngleMode::Resting));
    }
}

// The door, the use and the step back are updated for everybody; prompts and targets further down
// only for a player of this machine.
void SimHuman::UpdateUse(float dt)
{
    if (mUse.mDoor != -1 && IsLocallyOwned() && mState.mControls.IsMoving()) { // he walks away
        // Same request as when the key is released. The door stays in mUse until LetDoorGo clears
        // it.
        Request(mUse.mOpensDoor ? kMsgRequestOpenDoor : kMsgRequestCloseDoor, false);
    }
    if (mUse.mObject != -1 && IsUseFinished()) {
        SendUseComplete();
    }
    UpdatePushBackVelocity(dt);
    if (!IsPlayerOfThisMachine()) {
        return;
    }
    UpdateInteractionTarget();
    if ((mState.mControls.mKeys & kPeekKeys) == 0) {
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
    // Cleared in each frame, or the last push would go on after the step has ended.
    mStride.mPush = {};
    // A dt of zero would divide by zero. The path isn't advanced then either, so no part of the
    // step is lost.
    if (mUse.mStepsBack && dt > 0) {
        const BFVector3 last = mUse.mStepBack.GetPoint();
        mUse.mStepBack.Advance(BFClockMgr::Get()->GetTime());
        // The way made in this frame becomes a speed: 0.1 in 0.05 seconds gives 2 per second.
        mStride.mPush = (mUse.mStepBack.GetPoint() - last) / dt;
        mUse.mStepsBack = !mUse.mStepBack.IsDone();
    }
}

// Looks only at the first touched object. Null if there is none, if it no longer exists or if it
// isn't a door.
SimDoor* SimHuman::GetTouchedDoor() const
{
    return mBody.mTouchedDoors.empty() ? nullptr
                                       : dynamic_cast<SimDoor*>(FindSimObject(mBody.mTouchedDoors.front()));
}

// Returns the first usable door in reach, not the nearest. His own room is searched first, then
// its direct neighbours until one is found; without a room the result is null.
SimDoor* SimHuman::FindDoorNearBody() const
{
    // Compared with squared distances, which saves the root: the reach is about 3.16.
    constexpr float kNearSquared = 10;
    const BFSimRoom* const room = GetRoom();
    const auto findIn = [this](const BFSimRoom& place) -> SimDoor* {
        for (BFSimEntity* const object : place.GetObjects()) {
            auto* const door = dynamic_cast<SimDoor*>(object);
            if (door && door->IsUsable() &&
                BFVector3::DistanceSquared(door->GetCenterPoint(), GetPosition()) < kNearSquared) {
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
