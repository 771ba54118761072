#include "code/ai/behaviors/agent/StackPointBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

void StackPointBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mHeadingDir, mTimer, mReserved, mStanceSet, mFaceDir, mTurnTimer, mHandSignal);
}

BehaviorOutcome StackPointBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kAligned = kBFPi / 12, kLookTime = 1.4f, kSignalTime = 0.4f, kLongestTurn = 5;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    mTimer -= frameTime;
    mTurnTimer -= frameTime;
    switch (mStep) {
    case kStart:
        return !Place(agent);
    case kWalking:
        mSubList.ProcessAgent(agent);
        if (mSubList.IsEmpty()) {
            mTurnTimer = kLongestTurn;
            mStep = kTurning;
        }
        return false;
    case kTurning:
        agent.SetLookDirection(mFaceDir, AgentLook::kScan);
        agent.mLook.mMoveDirection = mFaceDir;
        if (mTurnTimer <= 0 ||
            AngleBetweenDirections(agent.mSimHuman->GetViewDirection(), mFaceDir) <= kAligned) {
            mStep = kLooking;
            mStanceSet = false;
            mTimer = 0.5f;
        }
        return false;
    case kLooking:
        if (mTimer > 0) {
            return false;
        }
        if (!mStanceSet) {
            mStanceSet = true;
            agent.SetGestureRequest(OzeGameConstants::kUp.Cross(agent.mForward).Dot(mFaceDir) > 0
                                        ? Gesture::kPeekRight
                                        : Gesture::kPeekLeft);
            mTimer = kLookTime;
        } else if (!agent.IsMotionActive(HumanMotionSlot::kGesture)) {
            mStep = kSignalling;
            mTimer = kSignalTime;
        }
        return false;
    case kSignalling:
        mHandSignal = true;
        if (mTimer <= 0) {
            Report(agent);
        }
        return false;
    default:
        return mTimer > 0 ? BehaviorOutcome(false) : Finish(agent);
    }
}

bool StackPointBehavior::Place(HumanAI& agent)
{
    constexpr float kAside = kBFPi / 4, kOpening = 20;
    const FireTeamAI& team = *agent.mFireTeam;
    const HumanAI* const player = team.GetFirstPlayerMember();
    const HumanAI* const leader = team.GetLeader();
    const HumanAI& reference = player ? *player : leader ? *leader : agent;
    const BFVector3 left = DirectionFromAngles(mHeading + kAside),
                    right = DirectionFromAngles(mHeading - kAside);
    const BFVector3 toLeader = (leader ? leader->mPosition : agent.mPosition) - mPoint;
    mFaceDir = left.Dot(toLeader) <= right.Dot(toLeader) ? left : right;
    const BFVector2 across = BFVector2{-mFaceDir.y, mFaceDir.x} * kOpening, point = mPoint.XY();
    if (reference.mAwareness->GetContactCount() == 0 &&
        SegmentsMeet2D(agent.mPosition.XY(), reference.mPosition.XY(), point - across, point + across) !=
            BFLineMeeting::kApart) {
        return false; // not on the player's side of the opening
    }
    mSubList.PushBack(MakeBehavior<SettingBehavior>(AISetting::kStance, kStanding));
    mStand = FindStandPoint(agent);
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(mStand, AgentBody::kSprint)) {
        mSubList.PushFront(way);
    }
    mStep = kWalking;
    return true;
}

// Whether a teammate stands at the point or is on the way there.
bool StackPointBehavior::IsTaken(const HumanAI& agent, const BFVector3& point)
{
    constexpr float kApart = 1.1f;
    return std::ranges::any_of(agent.mFireTeam->GetMembers(), [&](const BFRef<HumanAI>& mate) {
        const auto* const other = mate->IsCurrentBehaviorType(kType)
                                      ? static_cast<const StackPointBehavior*>(mate->mBehaviors.GetCurrent())
                                      : nullptr;
        const BFVector3& place = other && other->mStep == kWalking ? other->mStand : mate->mPosition;
        return mate.Get() != &agent && mate->IsAlive() &&
               BFVector3::DistanceSquared(place, point) < kApart * kApart;
    });
}

// Returns a place beside the opening, or further aside if that one is taken.
BFVector3 StackPointBehavior::FindStandPoint(const HumanAI& agent) const
{
    constexpr float kBack = 0.75f, kAside = 1.2f;
    BFVector3 stand = mPoint - mFaceDir * kBack;
    SimQueries::SnapToFloor(stand);
    const BFVector3 way = (mPoint - stand).GetNormalized(), left = BFVector3{-way.y, way.x, 0} * kAside;
    for (const BFVector3& place : {stand, stand + left, stand - left}) {
        if (!IsTaken(agent, place) &&
            BFSimScene::Get()->GetNavMesh().FindNodeContaining(place, kAnyRoom) != kNoNavNode) {
            return place;
        }
    }
    return mPoint;
}

void StackPointBehavior::Report(HumanAI& agent)
{
    const bool isClear = agent.mAwareness->GetContactCount() == 0;
    PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, isClear ? kCueClear : kCueEnemySpotted);
    if (isClear || agent.mFireTeam->mSecondaryMode == FireTeamAI::kHoldFire) {
        agent.SetGestureRequest(isClear ? Gesture::kAllClear : Gesture::kContact);
    }
    mTimer = isClear ? 2 : 1.5f;
    mStep = kReporting;
}

// If an enemy is known, steps in at once and fires.
BehaviorOutcome StackPointBehavior::Finish(HumanAI& agent) const
{
    constexpr float kStep = 0.8f;
    agent.SetGestureRequest(0);
    const Threat* const threat = agent.mFireTeam->mThreats.GetLatest();
    if (!threat) {
        return true;
    }
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(agent.mPosition + mHeadingDir * kStep)) {
        agent.mBehaviors.PushFront(way);
    }
    agent.mCombat->Reset();
    agent.mCombat->mEngaged = agent.mCombat->mAdvance = true;
    agent.mCombat->SetTarget(threat->mHuman);
    return true;
}
