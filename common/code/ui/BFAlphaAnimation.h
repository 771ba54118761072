#pragma once

#include <cstdint>

class BFComponent;

// Fades whatever names it. Components share the animations of the shell file, and one clock starts them all.
class BFAlphaAnimation {
public:
    enum Curve : std::uint16_t {
        kFadeOut = 1,       // after the delay
        kPulse = 2,         // out and in again, for ever
        kFadeOutNotice = 3, // like kFadeOut, and calls back at the end
        kFadeNotice = 4     // in, or out when reversed; calls back at the end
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
    void SetKind(std::uint16_t word); // curve and flags; an unknown curve leaves the old one
    void SetFlags(std::uint16_t flags, bool on);
    bool Has(Flag flag) const { return mFlags & flag; }
    bool IsRunning() const { return Has(kRuns); }
    Curve GetCurve() const { return mCurve; }

    void Start();     // unless it runs
    void Restart();   // stops it; the delay begins now
    float Evaluate(); // steps it to the present and answers the factor for the alpha, from 0 to 1

    void SetEndCallback(EndCallback callback, BFComponent* component);
    void Forget(const BFComponent& component); // which goes away

private:
    float End();

    Curve mCurve = Curve(0);
    std::uint16_t mFlags = 0;
    float mDelay = 1, mDuration = 1;
    float mSince = 0; // game time of the start, or of the beginning of the delay; 0: never
    EndCallback mOnEnd = nullptr;
    BFComponent* mComponent = nullptr;
};
