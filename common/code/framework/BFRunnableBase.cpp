#include "common/code/framework/BFRunnableBase.h"

void BFRunnableBase::Start()
{
    if (!IsReleased()) {
        mState = std::uint16_t((mState & 0xF) | kStarted);
    }
}

void BFRunnableBase::Stop()
{
    mState = std::uint16_t((mState & 0xF) | kStopped);
}

void BFRunnableBase::Pause()
{
    if (!IsReleased()) {
        mState |= kPausedBit;
    }
}

void BFRunnableBase::Resume()
{
    mState &= std::uint16_t(~kPausedBit);
}

void BFRunnableBase::Hold()
{
    if (!IsReleased()) {
        mState |= kHeldBit;
    }
}

void BFRunnableBase::Unhold()
{
    mState &= std::uint16_t(~kHeldBit);
}

void BFRunnableBase::Release()
{
    mState = kReleased;
}
