#include "code/ai/behaviors/agent/FleeBehavior.h"

#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

void FleeBehavior::Exchange(BehaviorStream& stream)
{
    stream(mFrom, mWatchId, mSuppress, mTimer, mSavedTurnRate);
}

BehaviorOutcome FleeBehavior::ProcessAgent(HumanAI& agent)
{
    const bool goesOn = mSubList.IsEmpty() ? Start(agent) : Run(agent);
    if (!goesOn && !agent.HasSurrendered()) {
        agent.SetAlertness(Alertness::kWary); // gets up to fight on
    }
    return !goesOn;
}

bool FleeBehavior::Run(HumanAI& agent)
{
    constexpr float kRuns = 2, kFires = 2.5f, kQuickTurn = 2 * kBFPi;
    mSubList.ProcessAgent(agent);
    agent.mBody.mStanceLocked = false;
    agent.SetStance(kStanding);
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mTimer < 0) {
        agent.mCombat->mEngaged = !mSuppress;
        if (mSuppress && agent.mInventory->IsMagazineLow()) {
            agent.RequestReload();
        }
        mTimer = mSuppress ? kRuns : kFires;
        mSuppress = !mSuppress;
    }
    const SimHuman* const enemy = mSuppress ? BFGameObjectMgr::Find<SimHuman>(mWatchId) : nullptr;
    if (enemy && enemy->IsInWorld()) {
        agent.RequestLookAt(enemy->GetEyePoint(), AgentLook::kFlight, true);
    }
    agent.mLook.mMaxTurnRate = kQuickTurn;
    mRunner = AgentLink(&agent);
    return !mSubList.IsEmpty();
}

void FleeBehavior::OnRemoved() // also runs when the flight is called off
{
    if (HumanAI* const runner = mRunner.Get()) {
        runner->mLook.mMaxTurnRate = mSavedTurnRate;
    }
}

bool FleeBehavior::Start(HumanAI& agent)
{
    mSavedTurnRate = agent.mLook.mMaxTurnRate;
    agent.mSimHuman->ArmVoiceEvent7();
    CoverPlace place = FindCover(agent);
    if (!place) {
        place = CoverPlace::FindNearest(agent.mRoom, agent.mFeetPosition);
        const CoverPlace held = agent.GetCoverPoint();
        if (held && BFSimCoverPoint::PickBetter(held.mPoint, place.mPoint, &mFrom) == held.mPoint) {
            return false;
        }
    }
    auto cover = TakeCoverBehavior::From(mFrom);
    cover->SetCoverPoint(agent, place);
    mSubList.PushFront(cover);
    return true;
}

// Finds cover far away in the same room, else behind the first exit that leads away from the danger.
CoverPlace FleeBehavior::FindCover(const HumanAI& agent) const
{
    constexpr float kFarEnough = 15;
    const BFVector3 danger = mFrom - agent.mPosition;
    const CoverPlace held = agent.GetCoverPoint();
    const auto getDistance = [this](const BFVector3& point) {
        return BFVector3::DistanceSquared(point, mFrom);
    };
    const float least = held ? getDistance(held.mPoint->mPosition) : 0;
    const CoverPlace far = CoverPlace::Choose(agent.mRoom, [&](const BFSimCoverPoint& point) {
        const float distance = getDistance(point.mPosition);
        return danger.Dot(point.mPosition - agent.mPosition) <= 0 && point.IsPointInArc(mFrom) &&
                       distance >= least
                   ? -distance
                   : CoverPlace::kUnfit;
    });
    if (far && getDistance(far.mPoint->mPosition) >= kFarEnough * kFarEnough) {
        return far;
    }
    for (const BFSimPortal* const doorway :
         agent.mRoom ? agent.mRoom->mPortals : std::vector<BFSimPortal*>()) {
        if (IsPassable(*doorway) && danger.Dot(doorway->mCentre - agent.mPosition) <= 0) {
            return CoverPlace::FindNearest(doorway->GetOtherRoom(agent.mRoom),
                                           {doorway->mCentre.x, doorway->mCentre.y, agent.mPosition.z});
        }
    }
    return {};
}
