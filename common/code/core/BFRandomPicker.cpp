/*
 * Draws indices at random, or in order while the static switch, shared by all pickers, is on.
 */
#include "common/code/core/BFRandomPicker.h"

#include <algorithm>

namespace {
bool sTestRandom = false;
}

void BFRandomPicker::SetTestRandom(bool on)
{
    sTestRandom = on;
}

void BFRandomPicker::Set(int minimum, int maximum, bool allowRepeat)
{
    mMinimum = std::min(minimum, maximum);
    mMaximum = std::max(minimum, maximum);
    // The first index after Set may equal the last one before it.
    mLast.reset();
    mAllowRepeat = allowRepeat;
}

int BFRandomPicker::Next()
{
    mLast = Draw();
    return *mLast;
}

int BFRandomPicker::Draw()
{
    if (sTestRandom) {
        return !mLast || *mLast >= mMaximum ? mMinimum : *mLast + 1;
    }
    int index = mRandom.GetIntInRange(mMinimum, mMaximum);
    // A range of one value must repeat, or this would never end.
    while (index == mLast && !mAllowRepeat && mMinimum < mMaximum) {
        index = mRandom.GetIntInRange(mMinimum, mMaximum);
    }
    return index;
}
