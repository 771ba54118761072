#pragma once

#include "common/code/core/BFRandom.h"

#include <algorithm>

// Finds the item hit by a draw from 1 to 100. Chances are in percent; returns the end if none is hit.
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
