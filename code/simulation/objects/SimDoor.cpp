#include "code/simulation/objects/SimDoor.h"

#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::array<std::uint16_t, 6> kHeard = {kMsgOperateDoor, kMsgManipulateObject, kMsgUnlockDoor,
                                                 kMsgLockDoor,    kMsgDoorFused,        kMsgSetDoorAngle};
constexpr float kHandSpeed = 2.0944f; // 120 degrees per second
constexpr std::int32_t kCutting = 0x7001D, kWelding = 0x7001E;

// Stops others from cutting the same door: it is no longer blocked, so finishing would push it open.
void StopOthers(std::int32_t door, std::int32_t user)
{
    OzeSimulationMgr::Get()->VisitRing([door, user](OzeSimController& object) {
        auto* const human = dynamic_cast<SimHuman*>(&object);
        if (human && human->GetObjectID() != user && human->mUse.mObject == door) {
            human->StopUse();
        }
    });
}

bool IsAlive(std::int32_t person)
{
    const SimHuman* const human = SimQueries::GetSimHumanFromID(person);
    return human && !human->IsDead();
}

} // namespace

void SimDoor::InitializeFromMessage(const BFGameMessage& setup)
{
    SimDynamic::InitializeFromMessage(setup);
    if (mStates.empty()) {
        return;
    }
    SetFlag(kAutomatic, mName.Contains("<adoor>"));
    SetFlag(kLoops, false);
    if (const auto version = ModelProperties(*mStates[0].mNode).FindInt("doorversion=")) {
        constexpr std::uint32_t kVersionBits = 0xFF << 6;
        mDoorFlags = (mDoorFlags & ~kVersionBits) | (std::uint32_t(*version) << 6 & kVersionBits);
    }
    FindShape();
}

void SimDoor::Reset()
{
    RemoveStateBodies();
    for (SimDamageState& state : mStates) {
        state.mHinges.clear();
    }
    VisitBodies([](PhysBody& body) {
        if (body.GetMotion() != PhysMotion::Fixed) {
            body.SetMotion(PhysMotion::Keyframed);
            body.SetMaxAngularSpeed(1);
        }
    });
    constexpr std::uint32_t kPassing = kOpen | kOutOfUse | kLocked | kBlocked | kOpens | kFollows | kAjar |
                                       kSwings | kIsSlowed | kAwaitsSquad;
    mDoorFlags &= ~kPassing;
    for (WeakPoint* const point : {&mHinge, &mLocks[0], &mLocks[1]}) {
        point->mHitPoints = kSoundPoints;
    }
    SimDynamic::Reset();
    SetFlag(kLoops, false);
    mCuttingSound.Release();
}

void SimDoor::LeaveWorld() // hidden by a script, or destroyed
{
    SimDynamic::LeaveWorld();
    mCuttingSound.Release();
}

bool SimDoor::IsUsable() const
{
    return !HasFlag(kAutomatic) && !HasFlag(kDestroyed) && !HasFlag(kAnimating) && !HasFlag(kFollows);
}

bool SimDoor::IsAnimating() const
{
    const bool isInHand = HasFlag(kFollows) && mAnimationStart > 0 && mAnimationStart < mAnimationLength;
    return HasFlag(kAnimating) || HasFlag(kAwake) || isInHand;
}

bool SimDoor::IsPassage() const
{
    return !IsInWorld() || HasFlag(kOpen) || HasFlag(kHangsFree) || HasFlag(kDestroyed) || IsAnimating();
}

float SimDoor::GetMotionLevel() const
{
    if (const PhysBody* const leaf = GetBody(); leaf && HasFlag(kHangsFree)) {
        return std::min(leaf->GetLinearVelocity().Length() / OzeGameConstants::kMaxSpeed, 1.0f);
    }
    return HasFlag(kFollows) ? kHandSpeed / OzeGameConstants::kMaxSpeed : SimDynamic::GetMotionLevel();
}

void SimDoor::UpdatePortals()
{
    for (BFSimPortal* const opening : mOpenings) {
        const auto isPassage = [](const BFSimEntity* object) {
            const auto* const door = dynamic_cast<const SimDoor*>(object);
            return door && door->IsPassage();
        };
        opening->mPortal.mIsOpen = opening->mIsOpen || std::ranges::any_of(opening->mObjects, isPassage);
    }
    SoundPropagationManager::RecordOpenings(mOpenings);
}

void SimDoor::SetAnimating(bool on)
{
    SimDynamic::SetAnimating(on);
    if (on) { // mAnimationStart is a time again, not the position of a door left ajar
        SetBackwards(false);
        SetFlag(kFollows, false);
        SetFlag(kAjar, false);
    }
    UpdatePortals(); // a door lets sight through as soon as it moves
}

// The door's current position, as a time in its opening animation.
float SimDoor::GetAnimationTime() const
{
    if (HasFlag(kAnimating)) {
        const float elapsed = BFClockMgr::Get()->GetTime() - mAnimationStart;
        return HasFlag(kRunsBackwards) ? mAnimationLength - elapsed : elapsed;
    }
    if (HasFlag(kAjar)) {
        return mAnimationStart;
    }
    return GetOpenPart() * mAnimationLength;
}

bool SimDoor::Refuses() const
{
    return HasFlag(kOutOfUse) || HasFlag(kLocked) || HasFlag(kBlocked) || HasFlag(kDestroyed);
}

void SimDoor::Operate(const BFGameMessage& message)
{
    constexpr std::uint8_t kOpensIt = 1;
    std::int32_t id = -1, user = -1;
    std::uint8_t mode = 0;
    if (!message.Read(id, user, mode) || Refuses()) {
        return;
    }
    if (HasFlag(kHangsFree)) {
        Push(OzeSimulationMgr::Get()->GetSimObjectFromID(user));
        return;
    }
    const bool opens = mode & kOpensIt;
    if (HasFlag(kAnimating) && opens != HasFlag(kRunsBackwards)) {
        return; // already moving that way
    }
    float done = 0; // seconds of the animation that are already over
    if (HasFlag(kAnimating) || HasFlag(kAjar)) {
        done = opens ? GetAnimationTime() : mAnimationLength - GetAnimationTime();
    }
    if (opens && done == 0) {
        PlaySound(DoorEmitter::kUnlatches);
    }
    PlaySound(DoorEmitter::kMoves);
    SetAnimating(true);
    SetBackwards(!opens);
    mAnimationStart -= done;
}

void SimDoor::Push(const OzeSimController* user)
{
    constexpr float kStrength = 160;
    if (user) {
        const std::size_t side = GetSide(user->GetPosition());
        const BFVector3 away = GetPlace().TransformVector(mSides[1 - side] - mSides[side]).GetNormalized();
        ApplyImpulseToBodies(GetPlace().TransformPoint(mBox.GetCenter()), kStrength * away);
    }
}

void SimDoor::SendAngle(AngleMode mode, std::int32_t mover)
{
    constexpr float kClosed = 0.0017453292f; // a tenth of a degree
    const float angle = GetOpeningAngle();
    mMover = mover;
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetDoorAngle, GetObjectID(), std::uint8_t(mode),
                           angle > kClosed ? angle : 0.0f);
}

void SimDoor::SetAngle(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t mode = 0;
    float angle = 0;
    if (message.Read(id, mode, angle) && std::isfinite(angle) && !Refuses() && !HasFlag(kHangsFree)) {
        PutAjar(angle / mMaxAngle * mAnimationLength, AngleMode(mode));
    }
}

void SimDoor::PutAjar(float animationTime, AngleMode mode)
{
    SetFlag(kAnimating, false);
    mAnimationStart = std::clamp(animationTime, 0.0f, mAnimationLength);
    PoseNode(mAnimationStart);
    SyncBodiesToNodes();
    SetFlag(kOpens, mode == AngleMode::Opening);
    SetFlag(kFollows, mode != AngleMode::Resting);
    SetFlag(kAjar, true);
    if (!HasFlag(kFollows)) {
        SetFlag(kOpen, mAnimationStart > 0);
    }
    UpdatePortals();
}

void SimDoor::PlaySound(DoorEmitter::State state)
{
    mSound.Enter(state, GetMaterial(), mOpenings.empty() ? nullptr : mOpenings.front(),
                 GetReferencePointWorld());
}

void SimDoor::FinishMove(bool isOpen)
{
    SetFlag(kOpens, false);
    SetFlag(kOpen, isOpen);
    PlaySound(isOpen ? DoorEmitter::kSilent : DoorEmitter::kShut);
    UpdatePortals();
    if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
        isOpen ? script->TriggerDoorOpened(GetObjectID()) : script->TriggerDoorClosed(GetObjectID());
    }
}

void SimDoor::FollowHand()
{
    const float step = kHandSpeed * BFClockMgr::Get()->GetFrameTime() / mMaxAngle * mAnimationLength;
    const float wanted = mAnimationStart + (HasFlag(kOpens) ? step : -step);
    mAnimationStart = std::clamp(wanted, 0.0f, mAnimationLength);
    PoseNode(mAnimationStart);
    SyncBodiesToNodes();
    const bool isOpen = mAnimationStart > 0, opens = HasFlag(kOpens);
    if (isOpen != HasFlag(kOpen)) {
        if (isOpen) {
            PlaySound(DoorEmitter::kUnlatches);
        }
        FinishMove(isOpen);
        SetFlag(kOpens, opens);
    }
    const bool isAbandoned = mMover != -1 && !IsAlive(mMover); // the player has left the match
    const bool isAtEnd = wanted != mAnimationStart;
    if (IsLocallyOwned() && (isAtEnd || isAbandoned)) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgSmoothOperateDoor, GetObjectID(), GetObjectID(),
                               std::uint8_t(AngleMode::Resting));
    }
}

void SimDoor::HangFree()
{
    constexpr float kNearEnd = 0.2617994f; // 15 degrees
    constexpr float kSlowed = 15 * kBFPi;
    SetFlag(kWasAwake, HasFlag(kAwake));
    SetFlag(kAwake, false);
    VisitBodies([this](PhysBody& body) { SetFlag(kAwake, HasFlag(kAwake) || body.IsActive()); });
    SyncNodesToBodies();
    const auto limitSpeed = [this](float speed) {
        VisitBodies([speed](PhysBody& body) { body.SetMaxAngularSpeed(speed); });
    };
    if (!HasFlag(kAwake)) {
        if (HasFlag(kIsSlowed)) {
            limitSpeed(1);
        }
        SetFlag(kSwings, false);
        SetFlag(kIsSlowed, false);
    } else if (HasFlag(kSwings) && std::abs(mMaxAngle - GetOpeningAngle()) < kNearEnd) {
        SetFlag(kSwings, false);
        SetFlag(kIsSlowed, true);
        limitSpeed(kSlowed / mMaxAngle);
    }
}

void SimDoor::Update()
{
    const bool wasMoving = HasFlag(kAnimating);
    SimDynamic::Update();
    if (mCuttingSound && !IsAlive(mCutter)) { // no message ends the sound if the player has left the match
        mCuttingSound.Release();
    }
    if (HasFlag(kOutOfWorld)) {
        return;
    }
    if (wasMoving && !HasFlag(kAnimating)) {
        FinishMove(!HasFlag(kRunsBackwards));
    } else if (HasFlag(kFollows)) {
        FollowHand();
    } else if (HasFlag(kHangsFree) && !HasFlag(kDestroyed)) {
        HangFree();
    }
}

void SimDoor::RegisterMessageHandlers()
{
    SimDynamic::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimDoor::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimDynamic::UnregisterMessageHandlers();
}

void SimDoor::CutOpen(const BFGameMessage& message)
{
    constexpr float kBeforeCutting = 1.5f; // seconds until the tool is at the door
    std::int32_t id = -1, user = -1;
    std::uint8_t phase = 0;
    if (!message.Read(id, user, phase)) {
        return;
    }
    mCutter = user;
    if (phase != kUseStarted) {
        mCuttingSound.Release();
    } else if (!mCuttingSound) {
        mCuttingSound = HoldSoundAt(kCutting, GetReferencePointWorld(), kBeforeCutting);
    }
    if (phase == kUseCompleted) {
        StopOthers(id, user);
        SetFlag(kBlocked, false);
    }
}

void SimDoor::HandleMessage(const BFGameMessage& message)
{
    switch (message.GetID()) {
    case kMsgOperateDoor:
        Operate(message);
        break;
    case kMsgSetDoorAngle:
        SetAngle(message);
        break;
    case kMsgLockDoor:
    case kMsgUnlockDoor:
        SetFlag(kLocked, message.GetID() == kMsgLockDoor);
        break;
    case kMsgDoorFused:
        PlaySoundAt(kWelding, GetReferencePointWorld());
        SetFlag(kBlocked, true);
        break;
    case kMsgManipulateObject:
        CutOpen(message);
        break;
    case kMsgStartObjectAnimating: {
        const float done = GetAnimationTime();
        SimDynamic::HandleMessage(message);
        mAnimationStart -= done;
        break;
    }
    case kMsgStopObjectAnimating:
        if (HasFlag(kAnimating) && !HasFlag(kHangsFree)) {
            PutAjar(GetAnimationTime(), AngleMode::Resting);
            break;
        }
        [[fallthrough]];
    default:
        SimDynamic::HandleMessage(message);
    }
}
