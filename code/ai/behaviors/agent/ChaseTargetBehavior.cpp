#include "code/ai/behaviors/agent/ChaseTargetBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

void ChaseTargetBehavior::Exchange(BehaviorStream& stream)
{
    stream(mRetryTimer, mTargetId);
}

const SimHuman* ChaseTargetBehavior::FindTarget(const HumanAI& agent) const
{
    for (const SimHuman* const target :
         {agent.mAwareness->GetPrimaryThreat(), BFGameObjectMgr::Find<SimHuman>(mTargetId)}) {
        if (target && !target->IsDead() && target->IsInWorld()) {
            return target;
        }
    }
    return nullptr;
}

BehaviorOutcome ChaseTargetBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kClose = 4;
    mRetryTimer -= BFClockMgr::Get()->GetFrameTime();
    const SimHuman* const target = FindTarget(agent);
    if (target && BFVector3::DistanceSquared(target->GetPosition(), agent.mPosition) < kClose * kClose) {
        mSubList.Clear();
        return false;
    }
    if (!mSubList.IsEmpty() && mRetryTimer >= 0) {
        mSubList.ProcessAgent(agent);
        agent.mBody.mStanceLocked = false;
        agent.SetStance(kStanding);
        return false;
    }
    if (!target) {
        agent.RelaxAlertness();
        return true;
    }
    auto way = MakeBehavior<LocationBehavior>();
    way->SetLocationAndRoom(target->GetPosition(), target->GetRoom());
    way->mArriveRadius = kClose;
    way->mFaceTarget = false;
    way->mPace = AgentBody::kRun;
    mSubList.Clear();
    mSubList.PushFront(way);
    mRetryTimer = BFRandom::GetShared().GetFloatInRange(3, 5);
    agent.RequestLookAt(target->GetWeaponPointWorld(), AgentLook::kScan, true);
    if (agent.mSimHuman->GetStatusFlag()) {
        agent.mSimHuman->ArmVoiceEvent6();
    }
    return false;
}
