#pragma once

#include "common/code/core/BFString.h"

// Minutes and seconds: "04:09", or "4:09" with one digit for the minutes.
inline BFString GetClockText(int seconds, int minuteDigits = 2)
{
    return BFString::FormatZeroPadded(seconds / 60, minuteDigits) + ":" +
           BFString::FormatZeroPadded(seconds % 60, 2);
}
