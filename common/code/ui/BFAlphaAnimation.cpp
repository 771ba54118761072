#include "common/code/ui/BFAlphaAnimation.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <algorithm>

namespace {

// Game time that keeps running while the game is held, so that the menu above it stays animated.
double GetNow()
{
    constexpr float kLongestFrame = 0.1f;
    static double sHeldTime = 0; // total since the program started: a float would stop growing after days
    static float sLast = 0;
    BFClockMgr* const clock = BFClockMgr::Get();
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    if (!clock) {
        return 0;
    }
    const float now = clock->GetSystemTimer().GetTime();
    if (state && state->IsHeld()) {
        sHeldTime += std::clamp(now - sLast, 0.0f, kLongestFrame);
    }
    sLast = now;
    return clock->GetTime() + sHeldTime;
}

} // namespace

void BFAlphaAnimation::SetKind(std::uint16_t word)
{
    constexpr std::uint16_t kCurves = 0xFFF;
    const auto curve = std::uint16_t(word & kCurves);
    if (curve >= kFadeOut && curve <= kFadeNotice) {
        mCurve = Curve(curve);
    }
    mFlags = std::uint16_t(word & ~kCurves);
}

void BFAlphaAnimation::SetFlags(std::uint16_t flags, bool on)
{
    mFlags = std::uint16_t(on ? mFlags | flags : mFlags & ~flags);
}

void BFAlphaAnimation::Start()
{
    const bool isHeld = mCurve == kFadeOutNotice && Has(kHeld) && mDelay == 0;
    if (!isHeld && !IsRunning()) {
        SetFlags(kReversed, false);
        SetFlags(kRuns, true);
        mSince = GetNow();
    }
}

void BFAlphaAnimation::Restart()
{
    SetFlags(kRuns | kReversed | kFinished, false);
    mSince = GetNow();
}

float BFAlphaAnimation::Evaluate()
{
    const double now = GetNow();
    if (mCurve == kFadeOutNotice && mDelay == 0) {
        return 1;
    }
    if (Has(kFinished)) {
        return End();
    }
    const bool isDelayed = mCurve == kFadeOut || mCurve == kFadeOutNotice;
    if (isDelayed && !IsRunning() && mSince != 0 && now - mSince >= mDelay) {
        SetFlags(kRuns, true);
        mSince = now;
    }
    if (!IsRunning()) {
        return 1;
    }

    const float left = mDuration - float(now - mSince);
    const float part = left > 0 ? left / mDuration : 0; // from 1 to 0
    const bool isOver = left <= 0;
    switch (mCurve) {
    case kFadeOut:
        return part;
    case kPulse: {
        const bool wasReversed = Has(kReversed);
        if (isOver) {
            SetFlags(kReversed, !wasReversed);
            mSince = now;
        }
        return wasReversed ? 1 - part : part;
    }
    case kFadeOutNotice:
        SetFlags(kFinished, isOver);
        return part;
    case kFadeNotice:
        if (left > mDuration) { // the clock was set back, e.g. by loading a game
            return End();
        }
        SetFlags(kFinished, isOver);
        return Has(kReversed) ? part : 1 - part;
    }
    return 1;
}

float BFAlphaAnimation::End()
{
    const float last = mCurve == kFadeNotice && !Has(kReversed) ? 1 : 0;
    SetFlags(kFinished | kRuns, false);
    if (mOnEnd) {
        mOnEnd(*mComponent);
    }
    return last;
}

void BFAlphaAnimation::SetEndCallback(EndCallback callback, BFComponent* component)
{
    mOnEnd = callback;
    mComponent = component;
}

void BFAlphaAnimation::Forget(const BFComponent& component)
{
    if (mComponent == &component) {
        SetEndCallback(nullptr, nullptr);
    }
}
