#pragma once

#include "common/code/ui/BFComponent.h"

// The night vision effect: grain and a grid over the view, which turns dark for a moment when night vision is
// switched on or off.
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
    float GetDarkness(); // from 0 to 1; resets mChange at the end

    std::unique_ptr<BFComponentModel> mGrain, mGrid, mDark;
    std::int32_t mHuman = -1; // id of the viewed human
    bool mIsOn = false;
    Change mChange = kNoChange;
    float mChangeTime = 0; // game time of the last change
    float mGrainTime = 0;  // seconds since the grain was moved
};
