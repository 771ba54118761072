#include "code/ai/behaviors/agent/SurrenderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"

void SurrenderBehavior::LeadAway(const HumanAI& agent, const HumanAI& leader)
{
    OzeScriptMgr* const scripts = OzeScriptMgr::Get();
    if (mState != kLed && scripts) {
        scripts->TriggerEscortInitiated(agent.mSimHumanId);
    }
    mState = kLed;
    mNewLeader = AgentLink(&leader);
    mSubList.Clear();
    mSubList.PushFront(MakeBehavior<FollowBehavior>(&leader));
}

void SurrenderBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mLeader);
}

BehaviorOutcome SurrenderBehavior::ProcessAgent(HumanAI& agent)
{
    agent.PutWeaponAway();
    agent.mMood.mSurrenderState = AgentMood::kGivenUp; // the team fights on without them
    if (mState == kStart) {
        agent.mSimHuman->SetAIAlert(true);
        agent.GiveUp();
        agent.mMood.mCaptive = true;
        mLeader = {};
        mState = kSurrendered;
        agent.mFireTeam->mFollowThreats = agent.mFireTeam->mInvestigateEnabled = false;
        agent.mFireTeam->ClearBehaviors();
    } else if (mState == kLed) {
        Follow(agent);
    }
    mSubList.ProcessAgent(agent);
    return false;
}

void SurrenderBehavior::Follow(HumanAI& agent)
{
    if (mSubList.IsEmpty()) {
        mState = kSurrendered;
        mLeader = {};
        if (OzeScriptMgr* const scripts = OzeScriptMgr::Get()) {
            scripts->TriggerEscortAborted(agent.mSimHumanId);
        }
        return;
    }
    const HumanAI* const leader = mNewLeader.Get();
    if (!leader || !leader->mSimHuman || !mSubList.IsCurrentType(FollowBehavior::kType)) {
        return;
    }
    static_cast<FollowBehavior*>(mSubList.GetCurrent())->SetLeader(*leader);
    agent.RequestLookAt(leader->mSimHuman->GetEyePoint(), AgentLook::kStep, true);
    agent.SetStance(leader->mSimHuman->GetStance(), BFRandom::GetShared().GetFloatInRange(0.25f, 0.75f));
    mLeader = mNewLeader;
    mNewLeader = {};
}
