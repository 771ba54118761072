#include "code/ai/behaviors/agent/HandsUpBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void HandsUpBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mReserved[0], mReserved[1], mLock);
}

BehaviorOutcome HandsUpBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr std::int32_t kAnnounced = 3;
    agent.PutWeaponAway();
    agent.mSimHuman->SetAIAlert(true);
    if (std::exchange(agent.mMood.mSurrenderState, AgentMood::kGivenUp) != AgentMood::kGivenUp) {
        agent.GiveUp(); // only once, as the plan may change the alertness later
    }
    agent.mMood.mCaptive = true;
    if (mState == 0) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgMemberOutOfAction, agent.mSimHumanId);
    }
    mState = kAnnounced;
    mSubList.ProcessAgent(agent);
    return false;
}
