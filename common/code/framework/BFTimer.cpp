#include "common/code/framework/BFTimer.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Clock.h"

#include <cmath>

namespace {

constexpr std::uint32_t kLongestStep = 100;

float ToSeconds(std::uint32_t milliseconds)
{
    return float(milliseconds) * 0.001f;
}

} // namespace

void BFTimer::Reset(bool clamp)
{
    const std::uint32_t now = GetTickMs();
    mLastTick = mLastUpdate = now;
    mFrameStep = mScaledTotal = mRealTotal = mHoldStart = 0;
    mFrameTime = mScaledSeconds = mRealSeconds = 0;
    mScale = 1;
    mFrozen = false;
    mClamp = clamp;
}

void BFTimer::Step()
{
    const std::uint32_t now = GetTickMs();
    const std::uint32_t passed = now - mLastTick;
    mLastTick = mLastUpdate = now;
    if (mFrozen) {
        mFrameStep = 0;
        mFrameTime = 0;
        return;
    }
    mRealTotal += passed;
    mRealSeconds = ToSeconds(mRealTotal);
    mFrameStep = std::uint32_t(std::floor(mScale * float(passed) + 0.5f));
    if (mClamp && mFrameStep > kLongestStep && mScale < 1.01f) {
        mFrameStep = kLongestStep;
    }
    mScaledTotal += mFrameStep;
    mFrameTime = ToSeconds(mFrameStep); // exact however long the clock has been running
    mScaledSeconds = ToSeconds(mScaledTotal);
}

void BFTimer::Freeze()
{
    if (!mFrozen) {
        mHoldStart = mLastUpdate;
        mFrozen = true;
    }
}

void BFTimer::Unfreeze()
{
    mFrozen = false;
}

void BFTimer::ReadBin(std::istream& in)
{
    std::uint32_t lastUpdate = 0;
    ReadBytes(in, mFrameStep);
    ReadBytes(in, mScaledTotal);
    ReadBytes(in, mRealTotal);
    ReadBytes(in, lastUpdate);
    ReadBytes(in, mHoldStart);
    ReadBytes(in, mFrameTime);
    ReadBytes(in, mScaledSeconds);
    ReadBytes(in, mRealSeconds);
    ReadBytes(in, mScale);
    mFrozen = ReadBytes<std::uint8_t>(in) != 0;
    mClamp = ReadBytes<std::uint8_t>(in) != 0;
    constexpr float kFastest = 100, kLongestFrame = 60; // the data may come from another machine
    if (!(mScale >= 0 && mScale <= kFastest && mFrameTime >= 0 && mFrameTime <= kLongestFrame)) {
        in.setstate(std::ios::failbit);
    }
    mScaledSeconds = ToSeconds(mScaledTotal);
    mRealSeconds = ToSeconds(mRealTotal);
    mLastTick = mLastUpdate = GetTickMs();
    if (mFrozen) { // the writer's ticks mean nothing here, but the time spent frozen does
        mHoldStart += mLastUpdate - lastUpdate;
    }
}

void BFTimer::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mFrameStep);
    WriteBytes(out, mScaledTotal);
    WriteBytes(out, mRealTotal);
    WriteBytes(out, mLastUpdate);
    WriteBytes(out, mHoldStart);
    WriteBytes(out, mFrameTime);
    WriteBytes(out, mScaledSeconds);
    WriteBytes(out, mRealSeconds);
    WriteBytes(out, mScale);
    WriteBytes(out, std::uint8_t(mFrozen));
    WriteBytes(out, std::uint8_t(mClamp));
}
