#pragma once

#include "common/code/ui/BFComponent.h"

// What night vision looks like from inside: grain and a grid over the view, which is dark for a moment when
// it is switched on or off.
class HUDNightVision : public BFComponent {
public:
    HUDNightVision();
    ~HUDNightVision() override;
    void CreateResources() override;
    void ReleaseResources() override;
    void Update() override;

private:
    enum Change { kNoChange, kSwitchedOn, kSwitchedOff };
    void MoveGrain();
    float GetDarkness(); // from 0 to 1; at its end there is no change any more

    std::unique_ptr<BFComponentModel> mGrain, mGrid, mDark;
    std::int32_t mHuman = -1; // whose eyes it shows
    bool mIsOn = false;
    Change mChange = kNoChange;
    float mChangeTime = 0; // of the game's clock
    float mGrainTime = 0;  // seconds since it was moved
};
