#pragma once

#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>

// A preset that changes the colours of the picture. Without a timing it is disabled.
class BFRemapSettings {
public:
    bool LoadFromFile(const BFString& file);

    BFString mFile;
    bool mIsValid = false;
    std::uint8_t mRow = 0; // row in the texture that holds the curves
    float mScale = 1, mBias = 0;
    float mDesaturation = 0;
    float mDuration = 0; // seconds
    float mRamp = 0;     // fraction of the duration for fading in and out
};

// Two presets, blended for one frame.
struct RemapFrameSettings {
    bool isEnabled = false;
    int firstRow = 0, secondRow = 0;
    float blend = 0; // 1: the second row alone
    float scale = 1, bias = 0, desaturation = 0;

    static RemapFrameSettings Blend(const BFRemapSettings& first, const BFRemapSettings& second, float blend);
};
