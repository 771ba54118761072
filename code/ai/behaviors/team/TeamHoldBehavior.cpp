#include "code/ai/behaviors/team/TeamHoldBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

void TeamHoldBehavior::Exchange(BehaviorStream& stream)
{
    stream(mHoldPoint, mReturnIfMoved, mFacing, mSpread, mDuration, mStartTime, mMembersBusy, mOrdered);
}

BehaviorOutcome TeamHoldBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kFar = 6;
    const float now = BFClockMgr::Get()->GetTime();
    mStartTime = mStartTime == 0 ? now : mStartTime;
    if (!mSubList.IsEmpty()) {
        mSubList.ProcessTeam(team);
        return false;
    }
    if (mReturnIfMoved && BFVector3::DistanceSquared(team.mLastLeaderPosition, mHoldPoint) > kFar * kFar) {
        mSubList.PushFront(MakeBehavior<TeamLocationBehavior>(mHoldPoint));
        return false;
    }
    mHoldPoint = team.mLastLeaderPosition;
    if (!std::exchange(mMembersBusy, true) && mOrdered) {
        Watch(team);
    }
    mMembersBusy = !team.AreMembersIdle();
    if (mDuration == kForGood || now - mStartTime <= mDuration) {
        return false;
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->ResetBehaviors();
    }
    return true;
}

void TeamHoldBehavior::Watch(FireTeamAI& team) const
{
    constexpr float kAhead = 10;
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (!member->IsPlayer()) {
            member->mBehaviors.PushFront(
                GuardPositionBehavior::Watching(member->mPosition + mFacing * kAhead, mSpread));
        }
    }
}
