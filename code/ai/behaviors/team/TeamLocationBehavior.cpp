#include "code/ai/behaviors/team/TeamLocationBehavior.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

constexpr float kLeaderNear = 5, kFollowerNear = 10;

} // namespace

void TeamLocationBehavior::Exchange(BehaviorStream& stream)
{
    stream(mLocation, mStarted, mEngagementCopy, mSecondaryCopy, mAlertCopy, mAlertOnArrival);
}

BehaviorOutcome TeamLocationBehavior::ProcessTeam(FireTeamAI& team)
{
    HumanAI* const player = team.GetFirstPlayerMember();
    if (player && player->CanAct() && player != team.GetLeader()) {
        mStarted = false;
        team.SetLeader(*player);
    }
    const bool haveModesChanged = team.mSecondaryMode != mSecondaryCopy ||
                                  team.mEngagementMode != mEngagementCopy || team.mAlertLevel > mAlertCopy;
    if (!mStarted || haveModesChanged) {
        mEngagementCopy = team.mEngagementMode;
        mSecondaryCopy = team.mSecondaryMode;
        mAlertCopy = team.mAlertLevel;
        if (Start(team)) {
            return false;
        }
        BFErrorRecord("TeamLocationBehavior::Process", 383)
            << team.mName << ": WARNING -- this move command was invalid, ending team location command\n";
        return true;
    }
    mSubList.ProcessTeam(team);
    constexpr float kLongest = 60; // seconds; people may block each other, such as at the foot of a ladder
    mLeaderNearTime += LeaderNear(team) ? BFClockMgr::Get()->GetFrameTime() : 0;
    const bool isGivenUp = mLeaderNearTime > kLongest;
    if (isGivenUp || team.AreMembersInPlace()) {
        if (isGivenUp || HasArrived(team)) {
            for (const BFRef<HumanAI>& member : team.ActingMembers()) {
                member->ResetBehaviors();
            }
            if (mAlertOnArrival && !GoesOn(team)) {
                GetReady(team);
            }
            return true;
        }
        mStarted = LeaderNear(team) || team.GetLeader()->IsLedByPlayer(); // players find their own way
    }
    ApplyTeamStances(team, player);
    return false;
}

// Whether another point follows this one.
bool TeamLocationBehavior::GoesOn(const FireTeamAI& team) const
{
    for (std::size_t i = 0; const Behavior* const behavior = team.mBehaviors.GetLeafAt(i); ++i) {
        if (behavior != this && behavior->GetType() == kType) {
            return true;
        }
    }
    return false;
}

void TeamLocationBehavior::GetReady(FireTeamAI& team) const
{
    team.PostTeamEvent(FireTeamAI::kTeamIsInPosition);
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (!member->IsPlayer() && !member->mInteraction.mIsInCover) {
            member->SetStance(kCrouched, 0);
        }
    }
}

// A player stays the leader, and so does a member who is to throw a grenade first.
bool TeamLocationBehavior::KeepsLeader(const FireTeamAI& team)
{
    const Behavior* const current = team.mBehaviors.GetCurrent();
    return team.GetFirstPlayerMember() ||
           (current && current->GetType() == TeamRushToBehavior::kType &&
            static_cast<const TeamRushToBehavior*>(current)->HasThrowerAhead());
}

bool TeamLocationBehavior::Start(FireTeamAI& team)
{
    HumanAI* leader = team.GetLeader();
    if (!leader || !leader->CanAct()) {
        return true; // tries again in the next step
    }
    HumanAI* const nearest = KeepsLeader(team) ? nullptr : team.NearestMember(mLocation);
    if (nearest && nearest != leader) {
        leader = nearest;
        team.SetLeader(*leader);
        team.AssignFormationSlots(leader->mPosition, mLocation);
    }
    const BFRef<LocationBehavior> way = LocationBehavior::To(mLocation);
    if (!way) {
        return false;
    }
    if (team.mAILed) { // may have run to catch up or in a fight
        const bool isRush = team.mBehaviors.IsCurrentType(TeamRushToBehavior::kType);
        leader->SetLastingPace(isRush ? AgentBody::kRun : leader->mBody.mPlannedPace);
    }
    leader->ResetBehaviors();
    leader->mBehaviors.PushFront(way);
    GiveFollowers(team, *leader);
    mStarted = true;
    if (PlatoonAI* const platoon = OzeAIMgr::Get()->GetPlatoon(std::uint32_t(team.mCompanyIndex),
                                                               std::uint32_t(team.mPlatoonIndex))) {
        platoon->GiveFireTeamRightOfWay(team);
    }
    return true;
}

void TeamLocationBehavior::GiveFollowers(FireTeamAI& team, const HumanAI& leader) const
{
    std::size_t slot = 1;
    for (const BFRef<HumanAI>& member : team.ActingMembers(&leader)) {
        member->ResetBehaviors();
        member->mBehaviors.PushFront(MakeBehavior<FollowBehavior>(&leader));
        member->mFormationSlot = slot++;
        member->mLook.mGlancing = false;
    }
}

bool TeamLocationBehavior::LeaderNear(const FireTeamAI& team) const
{
    const HumanAI* const leader = team.GetLeader();
    return !leader || BFVector3::DistanceSquared(leader->mPosition, mLocation) <= kLeaderNear * kLeaderNear;
}

bool TeamLocationBehavior::HasArrived(const FireTeamAI& team) const
{
    const HumanAI* const leader = team.GetLeader();
    if (!LeaderNear(team)) {
        return false;
    }
    if (!leader || leader->IsLedByPlayer()) {
        return true; // nobody waits for a player
    }
    if (leader->IsOnLadder() || leader->IsCurrentBehaviorType(WaitBehavior::kType)) {
        return false; // still on the way, perhaps on another floor
    }
    return std::ranges::all_of(team.GetMembers(), [&](const BFRef<HumanAI>& member) {
        if (member.Get() == leader || !member->IsAlive()) {
            return true;
        }
        if (member->IsCurrentBehaviorType(FollowBehavior::kType)) {
            return static_cast<FollowBehavior*>(member->mBehaviors.GetCurrent())->HasArrived();
        }
        const BFVector3& place = team.mFormation.GetPoint(member->mFormationSlot);
        return BFVector3::DistanceSquared(member->mPosition, place) <= kFollowerNear * kFollowerNear;
    });
}

void TeamLocationBehavior::ApplyTeamStances(FireTeamAI& team, const HumanAI* player) const
{
    for (const BFRef<HumanAI>& member : team.ActingMembers(player)) {
        if (player) {
            member->SetPace(AgentBody::kRun);
            member->SetStance(player->mSimHuman->GetStance(),
                              BFRandom::GetShared().GetFloatInRange(0.25f, 0.75f));
        } else if (member->mMood.mCaptive) {
            member->SetStance(kStanding, 0);
        } else if (mSecondaryCopy == FireTeamAI::kHoldFire) {
            member->SetPace(AgentBody::kWalk);
            member->SetStance(kCrouched, 0);
        } else if (!member->mInteraction.mIsInCover) {
            const int stage = member->mMood.mSuppressionStage;
            const bool stands = stage == 0 || (stage == 1 && mEngagementCopy == FireTeamAI::kCarryOn);
            member->SetStance(stands ? kStanding : kCrouched, 0);
        }
    }
}
