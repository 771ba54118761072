// Enemies and noises that a fire team knows of, and how alert it is.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/ai/behaviors/team/TeamSuppressBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

bool IsKeptCalm(const HumanAI* leader) // whether a script holds the leader's alertness down
{
    return leader && leader->mBody.mAlertnessLocked && leader->mSimHuman &&
           leader->mSimHuman->mState.mControls.mAlertness <= Alertness::kWary;
}

} // namespace

bool FireTeamAI::AddThreat(const Threat& threat)
{
    const SimHuman* const enemy = BFGameObjectMgr::Find<SimHuman>(threat.mHuman);
    return enemy && !enemy->IsDead() && mThreats.Add(threat);
}

void FireTeamAI::RaiseAlert(int level)
{
    if (mAlertLevel < level && !IsKeptCalm(GetLeader())) {
        mCalmTime = -1;
        mAlertLevel = level;
        mMayAlert &= level < kAlert;
    }
}

void FireTeamAI::UpdateThreats()
{
    constexpr float kMemory = 6, kRelief = 0.25f;
    const float now = BFClockMgr::Get()->GetTime();
    mThreats.Forget(now - kMemory);
    if (mThreats.IsEmpty()) {
        if (mAlertLevel == kCalm) {
            return;
        }
        if (mCalmTime < 0) {
            mCalmTime = now + BFRandom::GetShared().GetFloatInRange(3, 5);
        } else if (now >= mCalmTime) {
            mAlertLevel = kCalm;
            mMayAlert = true;
            for (const BFRef<HumanAI>& member : mMembers) {
                member->mMood.mSuppression -= kRelief * member->GetSuppressionFactor();
            }
        }
        return;
    }
    mCalmTime = -1;
    const HumanAI* const leader = GetLeader();
    const Behavior* const current = mBehaviors.GetCurrent();
    const bool isBusy =
        current && (current->GetPriority() == Behavior::kScripted ||
                    current->GetType() == TeamWatchDirectionBehavior::kType ||
                    current->GetType() == TeamSuppressBehavior::kType ||
                    (current->GetType() == TeamSettingBehavior::kType &&
                     static_cast<const TeamSettingBehavior*>(current)->SetsMovementRulesTwo()));
    if (!mAILed || mEngagementMode != kFollow || !mFollowThreats || !leader || !leader->CanAct() || isBusy ||
        IsKeptCalm(leader)) {
        return;
    }
    if (mThreats.FindPending()) {
        if (mBehaviors.IsCurrentType(TeamRushToBehavior::kType)) {
            mBehaviors.RemoveFront();
        }
    } else if (mInvestigateEnabled && (mUpdateCount + mSerial) % kLookPeriod == 0) {
        RequestInvestigation(mThreats.GetLatest()->mPosition, false);
    }
}

void FireTeamAI::RequestInvestigation(const BFVector3& point, bool isUrgent)
{
    constexpr float kNear = 3, kMuchNearer = 25; // the latter squared
    const HumanAI* const leader = GetLeader();
    const HumanAI* const nearest = NearestMember(point);
    if (!leader || !nearest || BFVector3::DistanceSquared(nearest->mPosition, point) < kNear * kNear ||
        nearest->HasLineOfSight(point + kAimHeight, 0)) {
        return;
    }
    if (mBehaviors.IsCurrentType(TeamRushToBehavior::kType)) {
        auto& rush = static_cast<TeamRushToBehavior&>(*mBehaviors.GetCurrent());
        if (BFVector3::DistanceSquared(point, leader->mPosition) + kMuchNearer <
            BFVector3::DistanceSquared(rush.mTarget, leader->mPosition)) {
            rush.mTarget = point;
            return;
        }
    }
    mInvestigation = {point, BFClockMgr::Get()->GetTime(), isUrgent};
}

void FireTeamAI::SetInvestigationPoint(const Awareness& noise)
{
    mInvestigation = {noise.mPosition, noise.mTime, false};
}

std::optional<BFVector3> FireTeamAI::GetInvestigatePoint() const
{
    return mInvestigation ? std::optional(mInvestigation->mPoint) : std::nullopt;
}

bool FireTeamAI::HeardRecentNoise() const
{
    constexpr float kRecent = 3;
    return mThreats.IsEmpty() && mLastNoiseTime > 0 &&
           BFClockMgr::Get()->GetTime() - mLastNoiseTime < kRecent;
}

void FireTeamAI::ClearPlatoonHoldFire()
{
    PlatoonAI* const platoon =
        mHoldFire ? OzeAIMgr::Get()->GetPlatoon(std::uint32_t(mCompanyIndex), std::uint32_t(mPlatoonIndex))
                  : nullptr;
    if (platoon) {
        platoon->SetHoldFire(false);
    }
}

bool FireTeamAI::FindCoverFromThreats(BFCoverList& found, float radius, const HumanAI* agent) const
{
    agent = agent ? agent : GetLeader();
    const std::vector<BFVector3> threats = mThreats.CollectPositions(-1);
    return agent && agent->mRoom && agent->mRoom->ScoreCover(agent->mPosition, threats, radius, found) > 0;
}

// The nearest enemy, else the nearest opening of the room, else where the last enemy was.
BFVector3 FireTeamAI::GetWatchPoint(const HumanAI& member) const
{
    if (const Threat* const nearest = mThreats.GetNearest(member.mPosition)) {
        return nearest->mPosition;
    }
    const BFSimPortal* nearest = nullptr;
    for (const BFSimPortal* const portal :
         member.mRoom ? member.mRoom->mPortals : std::vector<BFSimPortal*>()) {
        if (!nearest || BFVector3::DistanceSquared(portal->mCentre, member.mPosition) <
                            BFVector3::DistanceSquared(nearest->mCentre, member.mPosition)) {
            nearest = portal;
        }
    }
    return nearest ? nearest->mCentre : mThreats.mLatestPosition;
}
