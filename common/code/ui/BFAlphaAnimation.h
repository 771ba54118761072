#pragma once

#include <cstdint>

class BFComponent;

// Fades components. Components that share an animation in the shell file fade together.
class BFAlphaAnimation {
public:
    enum Curve : std::uint16_t {
        kFadeOut = 1,       // after the delay
        kPulse = 2,         // out and in again, endlessly
        kFadeOutNotice = 3, // like kFadeOut, but calls back at the end
        kFadeNotice = 4     // fades in, or out when reversed; calls back at the end
    };
    enum Flag : std::uint16_t {
        kRuns = 0x1000,
        kReversed = 0x2000,
        kHeld = 0x4000, // with kFadeOutNotice and no delay: never starts
        kFinished = 0x8000
    };
    using EndCallback = void (*)(BFComponent& component);

    void SetTimes(float delay, float duration) { mDelay = delay, mDuration = duration; } // in seconds
    void SetDelay(float delay) { mDelay = delay; }
    void SetKind(std::uint16_t word); // curve and flags; an unknown curve is ignored
    void SetFlags(std::uint16_t flags, bool on);
    bool Has(Flag flag) const { return mFlags & flag; }
    bool IsRunning() const { return Has(kRuns); }
    Curve GetCurve() const { return mCurve; }

    void Start();     // does nothing while it runs
    void Restart();   // stops it; the delay begins now
    float Evaluate(); // advances to the current time; returns the alpha factor, from 0 to 1

    void SetEndCallback(EndCallback callback, BFComponent* component);
    void Forget(const BFComponent& component); // drops the callback if it belongs to the component

private:
    float End();

    Curve mCurve = Curve(0);
    std::uint16_t mFlags = 0;
    float mDelay = 1, mDuration = 1;
    double mSince = 0; // game time when the fade or its delay began; 0: never
    EndCallback mOnEnd = nullptr;
    BFComponent* mComponent = nullptr;
};
