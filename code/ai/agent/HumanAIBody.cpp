// What an agent wishes his body to do, and how it is told.
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/framework/BFClockMgr.h"

#include <cmath>

void HumanAI::PrepareControls()
{
    if (!FindHuman()) {
        return;
    }
    mControls = mSimHuman->mState.mControls;
    mControls.mForwardAxis = mControls.mSideAxis = 0;
    mControls.mSpeedFactor = 1;
    mControls.mEvents = 0;
    mControls.mKeysSet = mControls.mKeysCleared = 0;
}

void HumanAI::SetPace(int pace)
{
    if (!mBody.mPaceLocked) {
        mBody.mPace = pace;
    }
}

void HumanAI::SetStance(std::uint32_t stance, float delay)
{
    if (stance == mBody.mStance) {
        return;
    }
    mBody.mStanceTime = BFClockMgr::Get()->GetTime() + delay;
    if (!mBody.mStanceLocked) {
        mBody.mStance = stance;
    }
}

void HumanAI::StepToward(const BFVector3& point, bool isForced)
{
    BFVector3 way = point - mFeetPosition;
    if (mLook.mLookPriority <= AgentLook::kStep) {
        SetLookDirection(way.GetNormalized(), AgentLook::kStep);
    }
    if (!mWay.mGivingWay || isForced) {
        way.z = 0;
        way.Normalize();
        mControls.mForwardAxis = way.Dot(mForward);
        mControls.mSideAxis = -way.Dot(mSideAxis); // to the right
    }
}

void HumanAI::ApplyPace()
{
    constexpr float kMargin = 0.01f; // else rounding lets who runs diagonally walk
    const float length = std::hypot(mControls.mForwardAxis, mControls.mSideAxis);
    if (IsNearlyZero(length)) {
        return;
    }
    const float speed = mBody.mPace == AgentBody::kSprint ? kSprintAxis
                        : mBody.mPace == AgentBody::kRun  ? kRunAxis
                                                          : kWalkAxis;
    mControls.mForwardAxis *= (speed + kMargin) / length;
    mControls.mSideAxis *= (speed + kMargin) / length;
}

// As a player's input would: only what has changed, and angles as differences.
void HumanAI::SendControls()
{
    const HumanControls& now = mSimHuman->mState.mControls;
    const auto send = [this](std::uint16_t id, float value, float before) {
        if (!IsNearlyZero(value - before)) {
            mSimHuman->Tell(id, value);
        }
    };
    const auto turn = [&](std::uint16_t id, float wanted, float before) {
        send(id, std::remainder(wanted - before, 2 * kBFPi), 0);
    };
    turn(kMsgTurnBody, mControls.mBodyYaw, now.mBodyYaw);
    turn(kMsgLookYaw, mControls.mAimYaw, mSimHuman->mView.mYaw);
    turn(kMsgLookPitch, mControls.mAimPitch, mSimHuman->mView.mPitch);
    send(kMsgAxisForward, mControls.mForwardAxis, now.mForwardAxis);
    send(kMsgAxisSide, mControls.mSideAxis, now.mSideAxis);
    if (mControls.mStance != now.mStance) {
        mSimHuman->Tell(mControls.mStance > now.mStance ? kMsgStanceDown : kMsgStanceUp, true);
    }
}
