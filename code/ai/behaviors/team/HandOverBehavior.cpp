#include "code/ai/behaviors/team/HandOverBehavior.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"

void HandOverBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mMemberId, mHeld);
}

BehaviorOutcome HandOverBehavior::ProcessTeam(FireTeamAI&)
{
    HumanAI* const member = OzeAIMgr::Get()->FindAgent(mMemberId);
    if (!member || !member->IsAlive()) {
        return true;
    }
    if (mState != 0) {
        return !GetDelegate();
    }
    if (!mHeld) {
        return true;
    }
    mState = 1;
    member->ResetBehaviors();
    HandOver(*mHeld);
    member->mBehaviors.PushFront(std::exchange(mHeld, {}));
    return false;
}
