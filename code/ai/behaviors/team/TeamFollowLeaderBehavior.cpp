#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kTogether = 6;

float DrawReactionTime()
{
    return BFRandom::GetShared().GetFloatInRange(0.25f, 0.75f);
}

bool AreWithin(const BFVector3& a, const BFVector3& b, float distance)
{
    return BFVector3::DistanceSquared(a, b) < distance * distance;
}

} // namespace

void TeamFollowLeaderBehavior::Exchange(BehaviorStream& stream)
{
    constexpr int kUpdateBit = 8; // above the phase; 0 in older saved games
    std::int32_t word = mPhase | (mLastUpdate + 1) << kUpdateBit;
    stream(mLeaderPosition, mPhaseTime, word, mLeader, mLadderSetUp);
    if (stream.IsReading()) {
        mPhase = word & 0xFF;
        mLastUpdate = (word >> kUpdateBit) - 1;
    }
    bool hasLadder = mLadder;
    stream(hasLadder);
    if (hasLadder) {
        stream(mLadder);
    }
    stream(mClimber, mLeaderHeight, mHeightTaken, mLeaderOnLadder);
}

void TeamFollowLeaderBehavior::LineUpAnew()
{
    constexpr float kFarAway = 10;
    if (mPhase >= kResting && mPhase <= kHelpingLeader) {
        mLeaderPosition.x += kFarAway;
    }
}

void TeamFollowLeaderBehavior::WaitAt(const BFVector3& point, BFSimRoom* room)
{
    mPhase = kResting;
    mLeaderPosition = point;
    mLeaderRoom = room;
}

BehaviorOutcome TeamFollowLeaderBehavior::ProcessTeam(FireTeamAI& team)
{
    HumanAI* const leader = team.GetFirstPlayerMember();
    if (!leader || !leader->IsAlive()) {
        if (team.mEngagementMode != FireTeamAI::kHold) {
            team.FaceOutward();
            return true;
        }
        const Behavior* const next = team.mBehaviors.GetLeafAt(1);
        const bool isNext = next && next->GetType() == SecureAreaBehavior::kType;
        return {true, isNext ? BFRef<Behavior>() : BFRef<Behavior>(MakeBehavior<SecureAreaBehavior>())};
    }
    team.SetLeader(*leader);
    mPhaseTime += BFClockMgr::Get()->GetFrameTime();
    const bool isClimbing = leader->IsOnLadder();
    // After another order, the members no longer have the tasks given here.
    const bool wasInterrupted = mLastUpdate >= 0 && team.mUpdateCount != mLastUpdate + 1;
    mLastUpdate = team.mUpdateCount;
    if (isClimbing && mPhase != kLadder) {
        mPhase = kLadder;
        mLadderSetUp = mHeightTaken = false;
    } else if (mPhase != kLadder && (wasInterrupted || !(mLeader == AgentLink(leader)) ||
                                     (team.mEngagementMode != FireTeamAI::kHold && HasIdleMember(team)))) {
        mPhase = kRegrouping;
    }
    mLeaderOnLadder = isClimbing;
    switch (mPhase) {
    case kRegrouping:
        Regroup(team, *leader);
        break;
    case kMarching:
        MatchStance(team, *leader);
        FollowAgain(team, *leader);
        break;
    case kLadder:
        if (PassLadder(team, *leader)) {
            mPhase = kRegrouping;
            mLadderSetUp = team.mFormationSuspended = false;
        }
        break;
    default:
        Rest(team, *leader);
    }
    return false;
}

bool TeamFollowLeaderBehavior::HasIdleMember(const FireTeamAI& team)
{
    return std::ranges::any_of(team.ActingMembers(), [](const BFRef<HumanAI>& member) {
        return !member->IsPlayer() && member->mBehaviors.IsEmpty();
    });
}

bool TeamFollowLeaderBehavior::AreTogether(const FireTeamAI& team, const HumanAI& leader, float range) const
{
    return std::ranges::all_of(team.ActingMembers(&leader), [&](const BFRef<HumanAI>& member) {
        return AreWithin(member->mPosition, leader.mPosition, range) &&
               leader.IsJoinedBy(member->mRoom, member->mFeetPosition);
    });
}

// The members rest if they are near the leader or have orders to hold. Otherwise all of them come.
void TeamFollowLeaderBehavior::Regroup(FireTeamAI& team, HumanAI& leader)
{
    constexpr float kAhead = 20, kSpread = 25 * kBFPi / 180;
    mLeader = AgentLink(&leader);
    mLeaderPosition = leader.mPosition;
    mLeaderRoom = leader.mRoom;
    if (team.mPrimaryOrderMode != FireTeamAI::kHold && !AreTogether(team, leader, kTogether)) {
        LineUp(team, leader);
        return;
    }
    mPhase = kResting;
    for (const BFRef<HumanAI>& member : team.ActingMembers(&leader)) {
        if (member->IsPlayer()) {
            continue;
        }
        const CoverPlace cover = member->GetCoverPoint();
        const BFVector3 direction = cover ? cover.GetFacing() : member->mSimHuman->GetViewDirection();
        member->ResetBehaviors();
        member->mBehaviors.PushFront(GuardPositionBehavior::Watching(member->mPosition + direction * kAhead,
                                                                     cover ? cover.GetHalfWidth() : kSpread));
        member->mLook.mRescanRequested |= !cover;
        if (!cover || cover.mPoint->mValue == AgentPeek::kEitherSide) {
            member->mBehaviors.PushFront(MakeBehavior<SettingBehavior>(AISetting::kStance, kCrouched));
        }
    }
}

// The squad rests until the leader goes away.
void TeamFollowLeaderBehavior::Rest(FireTeamAI& team, HumanAI& leader)
{
    constexpr float kHasMoved = 2.5f, kClose = 5;
    Crouch(team);
    if (AreWithin(leader.mPosition, mLeaderPosition, kHasMoved)) {
        return;
    }
    const bool isStillHere =
        mPhase != kHelpingLeader && leader.mRoom == mLeaderRoom && AreTogether(team, leader, kClose);
    if (!isStillHere) {
        LineUp(team, leader);
    }
}

void TeamFollowLeaderBehavior::LineUp(FireTeamAI& team, HumanAI& leader)
{
    constexpr std::size_t kMostFollowers = 6;
    if (team.mLadderInUse) {
        return;
    }
    mLeaderPosition = leader.mPosition;
    mLeaderRoom = leader.mRoom;
    MatchStance(team, leader);
    leader.mFormationSlot = 0;
    Members members = team.ActingMembers(&leader);
    std::ranges::stable_sort(members, {}, [&leader](const BFRef<HumanAI>& member) {
        return BFVector3::DistanceSquared(member->mPosition, leader.mPosition);
    });
    std::size_t slot = 1;
    for (HumanAI* const led : team.GetAttachedAgents()) { // right behind the leader
        led->mFormationSlot = slot++;
    }
    for (const BFRef<HumanAI>& member : members) {
        if (member->IsPlayer() || slot > kMostFollowers) {
            continue;
        }
        member->ResetBehaviors();
        if (team.mEngagementMode != FireTeamAI::kHold) {
            member->mBehaviors.PushFront(MakeBehavior<FollowBehavior>(&leader));
            member->mFormationSlot = slot++;
        }
    }
    mPhase = kMarching;
    mPhaseTime = 0;
}

// Once the members have caught up with a leader who has stopped, they rest, too.
void TeamFollowLeaderBehavior::FollowAgain(FireTeamAI& team, const HumanAI& leader)
{
    constexpr float kStands = 3;
    const bool hasMoved = !AreWithin(leader.mPosition, mLeaderPosition, 0.1f);
    mPhaseTime = hasMoved ? 0 : mPhaseTime;
    mLeaderPosition = leader.mPosition;
    mLeaderRoom = leader.mRoom;
    if (mPhaseTime > kStands && AreTogether(team, leader, kTogether)) {
        mPhase = kRegrouping;
    }
}

void TeamFollowLeaderBehavior::MatchStance(const FireTeamAI& team, const HumanAI& leader) const
{
    for (const BFRef<HumanAI>& member : team.ActingMembers(&leader)) {
        const bool sneaks = team.mSecondaryMode == FireTeamAI::kHoldFire && !member->mInteraction.mIsAtDoor;
        member->SetStance(sneaks ? kCrouched : leader.mSimHuman->GetStance(), DrawReactionTime());
    }
    for (HumanAI* const led : team.GetAttachedAgents()) {
        led->SetStance(leader.mSimHuman->GetStance(), DrawReactionTime());
    }
}

void TeamFollowLeaderBehavior::Crouch(FireTeamAI& team) const
{
    if (team.mSecondaryMode != FireTeamAI::kHoldFire) {
        return;
    }
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (!member->IsPlayer() && !member->mInteraction.mIsInCover) {
            member->SetStance(kCrouched, DrawReactionTime());
        }
    }
}

// Reactions: members come to the side of a teammate in a fight.

bool TeamFollowLeaderBehavior::PrepareReaction(FireTeamAI& team, float& lastTime) const
{
    constexpr float kInterval = 1, kSettling = 0.5f, kDelay = 0.2f;
    const float now = BFClockMgr::Get()->GetTime();
    if ((mPhase == kMarching && mPhaseTime < kSettling) || now - lastTime < kInterval) {
        return false;
    }
    lastTime = now;
    if (team.mEngagementMode == FireTeamAI::kHold) {
        team.SetPrimaryOrderMode(FireTeamAI::kFollow, kDelay, false); // keeps tasks from scripts
    }
    return true;
}

TeamFollowLeaderBehavior::Members TeamFollowLeaderBehavior::GetFreeMembers(const FireTeamAI& team,
                                                                           const HumanAI& skipped) const
{
    Members free = team.ActingMembers(&skipped);
    std::erase_if(free, [](const BFRef<HumanAI>& member) {
        return member->IsPlayer() ||
               !(member->mBehaviors.IsEmpty() || member->IsCurrentBehaviorType(FollowBehavior::kType) ||
                 member->IsCurrentBehaviorType(GuardPositionBehavior::kType));
    });
    return free;
}

void TeamFollowLeaderBehavior::OnMemberUsedItem(FireTeamAI& team, const HumanAI& member)
{
    constexpr float kAhead = 10, kSpread = kBFPi / 6;
    const bool seesEnemy = OzeSimulationMgr::Get()->SeesEnemies(0);
    if (!member.mSimHuman || !member.mSimHuman->mPoints.mEyeRoom || !seesEnemy ||
        !PrepareReaction(team, mLastAimCheck)) {
        return;
    }
    const BFVector3 &head = member.mSimHuman->mPoints.mHead, &view = member.mSimHuman->GetViewDirection();
    for (const BFRef<HumanAI>& mate : GetFreeMembers(team, member)) {
        const float distance = (head - mate->mFeetPosition).Dot(view);
        mate->ResetBehaviors();
        mate->mBehaviors.PushFront(
            GuardPositionBehavior::Watching(mate->mFeetPosition + view * kAhead, kSpread));
        BFVector3 beside = mate->mFeetPosition + view * distance;
        if (distance > 0 && SimQueries::SnapToFloor(beside)) {
            mate->mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(beside, distance));
        }
    }
    mPhase = kAheadWithLeader;
}

void TeamFollowLeaderBehavior::OnLeaderAttacked(FireTeamAI& team, const HumanAI& leader,
                                                const HumanAI& attacker)
{
    constexpr float kNear = 5, kNotWorthIt = 0.5f, kSpread = kBFPi / 6;
    if (!PrepareReaction(team, mLastTargetCheck)) {
        return;
    }
    const BFVector3& enemy = attacker.mFeetPosition;
    for (const BFRef<HumanAI>& mate : GetFreeMembers(team, leader)) {
        const BFVector3 way = leader.mFeetPosition - mate->mFeetPosition;
        const float distance = way.Length();
        const bool isBehind = way.Dot(enemy - mate->mFeetPosition) > 0;
        const float advance = isBehind ? distance + kNear : kNear - distance;
        if (advance <= kNotWorthIt) {
            continue;
        }
        mate->ResetBehaviors();
        mate->mBehaviors.PushFront(GuardPositionBehavior::Watching(enemy, kSpread));
        if (mate->IsPointInRoomGroup(enemy)) {
            mate->mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(enemy, advance));
        }
        mPhase = kHelpingLeader;
    }
}
