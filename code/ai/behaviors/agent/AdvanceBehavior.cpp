#include "code/ai/behaviors/agent/AdvanceBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

void AdvanceBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStarted, mDestination, mCrouch, mNextLook, mLastLookPos, mLookPending, mTravelled, mMaxDistance,
           mIgnoreTeamWord);
}

BehaviorOutcome AdvanceBehavior::ProcessAgent(HumanAI& agent)
{
    const bool carriesOn = !mIgnoreTeamWord && agent.mFireTeam->mEngagementMode == FireTeamAI::kCarryOn;
    if (agent.mAwareness->HasSeenHumanContact() && !carriesOn) {
        mSubList.Clear();
        agent.ReleaseInteraction();
        return true;
    }
    mTravelled += agent.mSimHuman->GetVelocity().Length() * BFClockMgr::Get()->GetFrameTime();
    if (!mStarted) {
        mStarted = true;
        BuildRoute(agent);
        mNextLook = 0;
        mLastLookPos = agent.mPosition;
    }
    ChoosePace(agent);
    if (!agent.mInteraction.mIsInCover) {
        agent.SetStance(std::uint32_t(mLookPending && mCrouch > 0 ? mCrouch - 1 : mCrouch));
    }
    mSubList.ProcessAgent(agent);
    return mSubList.IsEmpty() || mTravelled > mMaxDistance;
}

void AdvanceBehavior::BuildRoute(HumanAI& agent)
{
    constexpr float kWindow = 3.5f, kDirectly = 7.35f;
    constexpr int kMostPlaces = 10;
    mSubList.Clear();
    agent.ReleaseInteraction();
    BFVector3 from = agent.mPosition;
    BFSimRoom* room = agent.mRoom;
    float length = 0;
    const bool isFar = BFVector3::DistanceSquared(from, mDestination) > kDirectly * kDirectly;
    for (int i = 0; isFar && room && i < kMostPlaces; ++i) {
        const CoverPlace next =
            BFSimScene::Get()->FindCoverAgainst(*room, from, mDestination, kWindow, kWindow);
        if (!next || (length += BFVector3::Distance(from, next.mPoint->mPosition)) >= mMaxDistance) {
            break;
        }
        auto cover = TakeCoverBehavior::At(agent, next);
        cover->SetFrom(mDestination);
        mSubList.PushBack(cover);
        from = next.mPoint->mPosition;
        room = next.mRoom;
    }
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(mDestination)) {
        mSubList.PushBack(way);
    }
}

// Rising suppression makes the agent run, then crouch as well, and finally walk crouched.
void AdvanceBehavior::ChoosePace(HumanAI& agent)
{
    const int stage = agent.mMood.mSuppressionStage;
    const FireTeamAI& team = *agent.mFireTeam;
    mCrouch = stage >= 2;
    agent.SetPace(stage == 1 || stage == 2 ? AgentBody::kRun : AgentBody::kWalk);
    if (!team.mAILed && team.mSecondaryMode == FireTeamAI::kHoldFire) {
        mCrouch = 1;
        mLookPending = false;
    } else if (mCrouch && !mSubList.IsCurrentType(GuardPositionBehavior::kType)) {
        const bool wasPending = std::exchange(mLookPending, false);
        if (!wasPending && stage != AgentMood::kTerrified) {
            LookAhead(agent);
        }
    }
}

void AdvanceBehavior::LookAhead(HumanAI& agent)
{
    constexpr float kInterval = 32, kDistance = 5, kAhead = 10, kDuration = 2, kSpread = kBFPi / 12;
    const float now = BFClockMgr::Get()->GetTime();
    if (now <= mNextLook &&
        BFVector3::DistanceSquared(agent.mPosition, mLastLookPos) <= kDistance * kDistance) {
        return;
    }
    mLookPending = true;
    const BFVector3 way = {mDestination.x - agent.mPosition.x, mDestination.y - agent.mPosition.y, 0};
    auto guard = GuardPositionBehavior::Watching(agent.mPosition + way.GetNormalized() * kAhead, kSpread);
    guard->mEndTime = now + kDuration;
    mSubList.PushFront(guard);
    mNextLook = now + kInterval;
    mLastLookPos = agent.mPosition;
    agent.PostRegionLeft();
}
