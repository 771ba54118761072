#include "common/code/framework/BFRunnableBase.h"

void BFRunnableBase::SetState(int state)
{
    mPreviousState = mState;
    mState = std::uint16_t(state);
}

void BFRunnableBase::Start()
{
    if (!IsReleased()) {
        SetState((mState & 0xF) | kStarted);
    }
}

void BFRunnableBase::Stop()
{
    SetState((mState & 0xF) | kStopped);
}

void BFRunnableBase::Pause()
{
    if (!IsReleased()) {
        SetState(mState | kPausedBit);
    }
}

void BFRunnableBase::Resume()
{
    SetState(mState & ~kPausedBit);
}

void BFRunnableBase::Hold()
{
    if (!IsReleased()) {
        SetState(mState | kHeldBit);
    }
}

void BFRunnableBase::Unhold()
{
    SetState(mState & ~kHeldBit);
}

void BFRunnableBase::Release()
{
    SetState(kReleased);
}
