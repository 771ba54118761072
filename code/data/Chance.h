#pragma once

#include "common/code/core/BFRandom.h"

#include <algorithm>

// Where a draw from 1 to 100 falls when each item has a chance in percent: the end when they add up to less.
template <class List, class Chance> auto FindByDraw(const List& items, Chance chance, int draw)
{
    return std::ranges::find_if(items, [&](int percent) { return (draw -= percent) <= 0; }, chance);
}

inline int DrawPercent()
{
    return BFRandom::GetShared().GetIntInRange(1, 100);
}

inline float GetRandom(float least, float most)
{
    return BFRandom::GetShared().GetFloatInRange(least, most);
}
