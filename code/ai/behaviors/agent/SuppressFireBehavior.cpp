#include "code/ai/behaviors/agent/SuppressFireBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/data/Chance.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

float GetAverageRandom(float least, float most) // mostly near the middle
{
    return (GetRandom(least, most) + GetRandom(least, most) + GetRandom(least, most)) / 3;
}

bool IsBlocked(const HumanAI& agent, const BFVector3& point) // checks for friends, even behind the point
{
    constexpr float kBeyond = 10, kFriendRadius = 0.5f;
    const BFVector3 way = (point - agent.mSimHuman->GetWeaponPointWorld()).GetNormalized();
    return agent.FindFriendInLineOfFire(point + way * kBeyond, kFriendRadius);
}

float AwayFromZero(float sway)
{
    constexpr float kLeast = 0.1f;
    return sway == 0 ? 0 : sway > 0 ? std::max(sway, kLeast) : std::min(sway, -kLeast);
}

} // namespace

BFRef<SuppressFireBehavior> SuppressFireBehavior::At(const BFVector3& point, float endTime)
{
    auto behavior = MakeBehavior<SuppressFireBehavior>();
    behavior->SetAimPoint(point);
    behavior->mEndTime = endTime;
    return behavior;
}

void SuppressFireBehavior::SetAimPoint(const BFVector3& point)
{
    mAimPoint = point;
    mUsePoint = 1;
}

void SuppressFireBehavior::Exchange(BehaviorStream& stream)
{
    stream(mBurstStart, mStep, mUsePoint, mSwayX, mSwayY, mSwayRateX, mSwayRateY, mBurstLength, mSwayBase,
           mEndTime, mDirection, mAimPoint);
}

BehaviorOutcome SuppressFireBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kRange = 50;
    if (mEndTime > 0 && BFClockMgr::Get()->GetTime() > mEndTime) {
        return true;
    }
    if (!agent.mInventory->mReady || agent.IsMotionActive(HumanMotionSlot::kTurn)) {
        mStep = kStart;
    }
    agent.mLook.mGlancing = false;
    ChooseStance(agent);
    if (!agent.mInventory->mReady) {
        return !agent.HasWeapon();
    }
    switch (mStep) {
    case kStart:
        mAimPoint = mUsePoint ? mAimPoint : agent.mPosition + mDirection * kRange;
        if (ShouldThrowGrenade(agent)) {
            agent.mFireTeam->SetLeader(agent);
            agent.mBehaviors.PushFront(ThrowGrenadeBehavior::At(mAimPoint, 0));
            mStep = kThrown;
        } else {
            StartBurst(agent);
        }
        break;
    case kFiring:
        if (IsBlocked(agent, mAimPoint)) {
            mStep = kBlocked;
        } else {
            Burst(agent);
        }
        break;
    case kBlocked:
        if (IsBlocked(agent, mAimPoint)) {
            agent.RequestLookAt(mAimPoint, AgentLook::kAim, true);
            agent.mFormationSlot % 2 == 0 ? agent.StrafePositive() : agent.StrafeNegative();
        } else {
            mStep = kStart;
        }
        break;
    default:
        mStep = kStart;
    }
    return false;
}

void SuppressFireBehavior::ChooseStance(HumanAI& agent) const
{
    if (!agent.mInteraction.mIsInCover) {
        agent.SetStance(agent.GetCoverPoint() ? kStanding : kCrouched);
    }
}

bool SuppressFireBehavior::ShouldThrowGrenade(const HumanAI& agent) const
{
    constexpr float kNearest = 10, kFarthest = 40, kFarthestLaunch = 75, kThrows = 0.5f;
    const FireTeamAI& team = *agent.mFireTeam;
    if (!agent.mGrenadesAllowed || agent.IsCorvale() || agent.CountGrenades() < (team.mAILed ? 1 : 2) ||
        (!team.mAILed && team.GetFirstPlayerMember()) || team.mSecondaryMode == FireTeamAI::kHoldFire ||
        team.mEngagementMode == FireTeamAI::kHold) {
        return false;
    }
    const float distance = BFVector3::Distance(mAimPoint, agent.mPosition);
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(mAimPoint);
    return distance >= kNearest && distance <= (agent.HasLauncher() ? kFarthestLaunch : kFarthest) &&
           BFRandom::GetShared().GetFloat() <= kThrows && team.IsRoomUnoccupied(mAimPoint, room, agent);
}

void SuppressFireBehavior::StartBurst(HumanAI& agent)
{
    constexpr float kSpan = 1.05f, kSpanPerUnit = 0.04f, kUp = 0.3f, kDown = -0.65625f, kRise = 0.525f;
    const bool isAILed = agent.mFireTeam->mAILed;
    const float span = kSpan * std::max(1.0f, kSpanPerUnit * BFVector3::Distance(mAimPoint, agent.mPosition));
    agent.RaiseWeapon();
    mBurstStart = BFClockMgr::Get()->GetTime();
    mBurstLength = GetRandom(0.5f, 1.25f);
    mSwayBase = GetAverageRandom(span / 2, span) * (BFRandom::GetShared().GetBool() ? 1.0f : -1.0f);
    mSwayX = mSwayBase;
    mSwayY = GetRandom(-1.25f, 0.75f) < 0 ? GetAverageRandom(kDown, 0) : GetAverageRandom(0, kUp);
    mSwayRateX = -(isAILed ? GetRandom(0.1f, 1) : GetRandom(1, 2)) * mSwayBase / mBurstLength;
    mSwayRateY = GetRandom(1, isAILed ? 2.5f : 2.0f) / mBurstLength * kRise;
    mStep = kFiring;
    mHasShouted = false;
    agent.mInventory->mPreferFullAuto = true;
    agent.RequestLookAt(mAimPoint, AgentLook::kAim, true);
}

void SuppressFireBehavior::Burst(HumanAI& agent)
{
    constexpr float kAhead = 0.866f;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    const float time = BFClockMgr::Get()->GetTime() - mBurstStart;
    if (!std::exchange(mHasShouted, true) && agent.mSimHuman->GetStatusFlag()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, agent.mSimHumanId, kCrySuppress);
    }
    if (time >= OzeGameConstants::kAimDelay + mBurstLength) {
        mStep = kStart;
        return;
    }
    if (time < OzeGameConstants::kAimDelay) {
        agent.RequestLookAt(mAimPoint, AgentLook::kAim, true);
        return;
    }
    mSwayX += mSwayRateX * frameTime;
    mSwayY += mSwayRateY * frameTime;
    const BFVector3 point = AimPoint(agent);
    agent.RequestLookAt(point, AgentLook::kAim, true);
    const BFVector3 way = (point - agent.mSimHuman->GetViewPoint()).GetNormalized();
    if (way.Dot(agent.mSimHuman->GetViewDirection()) >= kAhead && !IsBlocked(agent, point)) {
        agent.FireAt(point);
    }
}

BFVector3 SuppressFireBehavior::AimPoint(const HumanAI& agent) const
{
    const BFVector3 direction = mUsePoint ? (mAimPoint - agent.mPosition).GetNormalized() : mDirection;
    const BFVector3 side = OzeGameConstants::kUp.Cross(direction), up = direction.Cross(side);
    return mAimPoint + side * AwayFromZero(mSwayX) + up * AwayFromZero(mSwayY);
}
