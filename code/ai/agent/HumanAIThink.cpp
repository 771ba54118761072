// One frame of an agent, in its order.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"

void HumanAI::Think()
{
    if (!mThinkEnabled || !mFireTeam || !FindHuman() || !mSimHuman->IsInWorld()) {
        return;
    }
    if (mSimHuman->IsDead()) {
        ResetBehaviors();
        return;
    }
    RefreshPosition();
    UpdateStuckTimer();
    if (IsPlayer()) {
        mWasAIDriven = false;
        return;
    }
    if (!mWasAIDriven) {
        mWasAIDriven = true;
        SetStance(mSimHuman->GetStance(), -0.01f);
    }
    if (BFClockMgr::Get()->GetTime() > mBody.mStanceTime) {
        mControls.mStance = mBody.mStance;
    }
    mBehaviors.ProcessAgent(*this);
    TurnLook();
    TurnBody();
    IdleScan();
    mLook.mSmoothTurn = true;
    ApplyPace();
    SendControls();
}

void HumanAI::RefreshPosition()
{
    constexpr float kStep = 0.1f;
    mPosition = mSimHuman->GetPosition();
    mFeetPosition = mSimHuman->GetFeetPosition();
    mRoom = mSimHuman->GetRoom();
    mForward = mSimHuman->mState.mLife.mFacing;
    mSideAxis = {-mForward.y, mForward.x, 0};
    mTrail.Walk(mFeetPosition, mRoom);
    BFVector3 walked = mFeetPosition - mTrail.Get(0).mPoint;
    walked.z = 0;
    if (walked.LengthSquared() > kStep * kStep) {
        mHeading = walked.GetNormalized();
    }
}

void HumanAI::UpdateStuckTimer()
{
    const BFClockMgr& clock = *BFClockMgr::Get();
    if (IsPlayer() || IsOnLadder()) {
        mStuck.Reset();
    } else if (mStuck.Update(mPosition, clock.GetTime(), clock.GetFrameTime(),
                             mSimHuman->mState.mControls.IsMoving()) &&
               mCurrentLocation) {
        mCurrentLocation->ResetPath();
    }
}
