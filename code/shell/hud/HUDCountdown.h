#pragma once

#include "common/code/core/BFString.h"

class BFLabel;

// Counts down in game time. During the last ten seconds, its label pulses if it has an animation for that.
class HUDCountdown {
public:
    enum class Caption { kClock, kWords }; // "0:12" or "Starts in 12"

    void Start(float seconds, Caption caption);
    void Stop() { mEnd = 0; }
    void Update(BFLabel& label) const; // hides the label when no countdown runs

private:
    BFString GetText(int seconds) const;

    Caption mCaption = Caption::kClock;
    float mEnd = 0; // game time at which it ends
};
