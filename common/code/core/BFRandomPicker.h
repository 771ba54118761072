#pragma once

#include "common/code/core/BFRandom.h"

#include <limits>
#include <optional>

// Draws indices from a range. Unless repeats are allowed, no index comes twice in a row.
class BFRandomPicker {
public:
    static void SetTestRandom(bool on); // every picker then walks its range in order ("-testrandom")

    void Set(int minimum, int maximum, bool allowRepeat);
    int Next();

private:
    int Draw();

    BFRandom mRandom;
    int mMinimum = 0;
    int mMaximum = std::numeric_limits<int>::max();
    std::optional<int> mLast;
    bool mAllowRepeat = false;
};
