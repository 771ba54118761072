#pragma once

#include <algorithm>

// A volume fade. If it is reversed halfway, it continues from the current level.
class SndFade {
public:
    void StartIn(float seconds) // fades in from silence; immediate for 0
    {
        mLevel = seconds > 0 ? 0 : 1;
        mSpeed = seconds > 0 ? 1 / seconds : 0;
    }
    void TurnIn(float seconds)
    {
        mSpeed = 1 / seconds;
        mDelay = 0;
    }
    void TurnOut(float seconds, float delay = 0)
    {
        mSpeed = -1 / seconds;
        mDelay = delay;
    }

    bool Step(float seconds) // false if nothing changes
    {
        if (mSpeed == 0) {
            return false;
        }
        mDelay -= seconds;
        if (mDelay > 0) {
            return false;
        }
        mLevel = std::clamp(mLevel + mSpeed * seconds, 0.0f, 1.0f);
        mSpeed = mLevel == (mSpeed > 0 ? 1.0f : 0.0f) ? 0 : mSpeed;
        return true;
    }

    float GetLevel() const { return mLevel; }
    bool IsFallingSilent() const { return mSpeed < 0; }
    bool IsRunning() const { return mSpeed != 0; }
    bool IsSilent() const { return mLevel == 0 && mSpeed == 0; }

private:
    float mLevel = 1;
    float mSpeed = 0; // per second
    float mDelay = 0; // seconds left before it begins
};
