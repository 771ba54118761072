#include "code/ai/behaviors/team/TeamEngageBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/data/Chance.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

namespace {

constexpr float kSpread = kBFPi / 6;

bool IsOtherwiseBusy(const HumanAI& member)
{
    const std::uint32_t alertness = member.mSimHuman->mState.mControls.mAlertness;
    return alertness == 1;
}

// Whether the team has been fighting, but nobody sees an enemy any more or hears one close by.
bool AwaitsEnemy(const FireTeamAI& team)
{
    constexpr float kRecent = 30, kHearing = 5;
    bool hasFought = false;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (!member->IsAlive()) {
            continue;
        }
        const Threat* const nearest = team.mThreats.GetNearest(member->mPosition);
        const bool isClose = nearest && BFVector3::DistanceSquared(nearest->mPosition, member->mPosition) <
                                            kHearing * kHearing;
        if (isClose || member->mAwareness->GetPrimaryThreat()) {
            return false;
        }
        hasFought |= member->GetRecentStimulusSource(kRecent) != AgentLink::kNobody;
    }
    return hasFought;
}

} // namespace

void TeamEngageBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mNextCycle, mStartPoint);
}

BehaviorOutcome TeamEngageBehavior::ProcessTeam(FireTeamAI& team)
{
    if (team.mThreats.IsEmpty() && team.mAlertLevel == FireTeamAI::kCalm) {
        for (const BFRef<HumanAI>& member : team.ActingMembers()) {
            member->ResetBehaviors();
        }
        return true;
    }
    if (team.mThreats.IsEmpty() || team.mHoldFire) {
        return false;
    }
    const float now = BFClockMgr::Get()->GetTime();
    if (mState == kStart) {
        TakeCover(team);
        mState = kWary;
        if (team.mAlertLevel > FireTeamAI::kWary) {
            mState = kAlert;
            OpenFire(team);
        }
    } else if (mState != kMovingUp) {
        Guard(team);
        const bool isReady = std::ranges::none_of(team.ActingMembers(), [](const BFRef<HumanAI>& member) {
            return member->IsCurrentBehaviorType(TakeCoverBehavior::kType) ||
                   member->IsCurrentBehaviorType(SuppressFireBehavior::kType);
        });
        if (isReady) {
            mState = kMovingUp;
            mNextCycle = now + GetRandom(2, 5);
        } else if (team.mAlertLevel > FireTeamAI::kWary) {
            mState = kAlert;
        }
    } else if (now > mNextCycle) {
        mNextCycle = now + GetRandom(2, 7);
        if (!AwaitsEnemy(team)) { // else they would leave their posts to chase the enemy
            MoveUp(team);
        }
    }
    return false;
}

void TeamEngageBehavior::TakeCover(FireTeamAI& team)
{
    constexpr float kRadius = 30.01f;
    mStartPoint = team.mLastLeaderPosition;
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        const Threat* const threat = team.mThreats.GetNearest(member->mPosition);
        if (threat && !member->IsPlayer()) {
            member->ResetBehaviors();
            member->mBehaviors.PushFront(TakeCoverBehavior::From(threat->mPosition, kRadius));
        }
    }
}

void TeamEngageBehavior::OpenFire(FireTeamAI& team) const
{
    constexpr float kChance = 0.8f;
    const Threat* const threat = team.mThreats.GetLatest();
    HumanAI* const shooter = threat ? team.NearestMember(threat->mPosition) : nullptr;
    if (!std::exchange(team.mSkipOpeningFire, false) && shooter &&
        BFRandom::GetShared().GetFloat() < kChance && !IsOtherwiseBusy(*shooter) &&
        shooter->IsPathClear(threat->mPosition, kSpread)) {
        const float end = BFClockMgr::Get()->GetTime() + GetRandom(3, 7);
        shooter->mBehaviors.PushFront(
            SuppressFireBehavior::At(threat->mPosition + FireTeamAI::kAimHeight, end));
    }
}

void TeamEngageBehavior::Guard(FireTeamAI& team)
{
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (member->mBehaviors.IsEmpty() && !member->IsPlayer()) {
            member->mBehaviors.PushFront(
                GuardPositionBehavior::Watching(team.GetWatchPoint(*member), kSpread));
        }
    }
}

// One guards and fires while the next one advances.
void TeamEngageBehavior::MoveUp(FireTeamAI& team)
{
    constexpr float kThere = 2, kFarFromStart = 30;
    bool hasAdvanced = false;
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        const auto* const guard = member->IsCurrentBehaviorType(GuardPositionBehavior::kType)
                                      ? static_cast<GuardPositionBehavior*>(member->mBehaviors.GetCurrent())
                                      : nullptr;
        if (member->IsPlayer() || IsOtherwiseBusy(*member) || (!guard && !member->mBehaviors.IsEmpty()) ||
            (guard && guard->IsFiring())) {
            continue;
        }
        const BFVector3 point = team.GetWatchPoint(*member);
        if (hasAdvanced) {
            hasAdvanced = false;
            member->ResetBehaviors();
            member->mBehaviors.PushFront(GuardPositionBehavior::Watching(point, kSpread));
            if (member->IsPathClear(point, kSpread)) {
                const float end = BFClockMgr::Get()->GetTime() + GetRandom(2, 4);
                member->mBehaviors.PushFront(SuppressFireBehavior::At(point + FireTeamAI::kAimHeight, end));
            }
            continue;
        }
        const bool isBrave = member->mMood.mSuppressionStage != AgentMood::kTerrified ||
                             team.mEngagementMode == FireTeamAI::kCarryOn;
        const BFVector3 toStart = mStartPoint - member->mPosition, way = point - member->mPosition;
        const bool mayGo = (way.LengthSquared() > kThere * kThere && way.Dot(toStart) > 0) ||
                           toStart.LengthSquared() < kFarFromStart * kFarFromStart;
        if (mayGo || !isBrave) {
            hasAdvanced = true;
            Advance(*member, point, isBrave);
        }
    }
}

void TeamEngageBehavior::Advance(HumanAI& member, const BFVector3& point, bool isForReal) const
{
    constexpr float kSamePoint = 2, kNarrow = kBFPi / 12;
    const auto* const guard = member.IsCurrentBehaviorType(GuardPositionBehavior::kType)
                                  ? static_cast<GuardPositionBehavior*>(member.mBehaviors.GetCurrent())
                                  : nullptr;
    if (!guard || BFVector3::DistanceSquared(guard->GetWatchPoint(), point) > kSamePoint * kSamePoint) {
        member.ResetBehaviors();
        member.mBehaviors.PushFront(GuardPositionBehavior::Watching(point, kNarrow));
    }
    if (isForReal && member.IsPointInRoomGroup(point)) {
        member.mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(point));
    }
}
