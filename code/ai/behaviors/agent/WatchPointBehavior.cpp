#include "code/ai/behaviors/agent/WatchPointBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "common/code/simcore/BFSimScene.h"

void WatchPointBehavior::Exchange(BehaviorStream& stream)
{
    stream(mPoint, mPortalName);
}

bool WatchPointBehavior::HasPassed(const HumanAI& agent) const
{
    constexpr float kBehind = 1;
    return mPortal && agent.mRoom == mPointRoom &&
           (agent.mPosition - mPortal->mCentre).XY().LengthSquared() > kBehind * kBehind;
}

BehaviorOutcome WatchPointBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kThere = 1, kEyes = 1.6f;
    if (!mPortal) {
        mPointRoom = BFSimScene::Get()->FindRoomBelow(mPoint, false, 0.1f);
        mPortal = mPortalName.IsEmpty() ? nullptr : BFSimScene::Get()->FindPortalByName(mPortalName);
    }
    if (!mPortal || mSubList.IsEmpty()) {
        return true;
    }
    if (!mSubList.IsCurrentType(WaitBehavior::kType)) {
        agent.RaiseWeapon();
    }
    mSubList.ProcessAgent(agent);
    if (HasPassed(agent) && (agent.mPosition - mPoint).XY().LengthSquared() > kThere * kThere) {
        agent.RequestLookAt({mPoint.x, mPoint.y, agent.mPosition.z + kEyes}, AgentLook::kScan, true);
    }
    return false;
}
