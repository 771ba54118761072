/*
 * Fills the generator's table from a seed and maps its numbers to ranges.
 */
#include "common/code/core/BFRandom.h"

#include "platform/os/Clock.h"

#include <algorithm>
#include <cstdlib>

BFRandom::BFRandom()
{
    Seed(GetTickMs());
}

BFRandom& BFRandom::GetShared()
{
    static BFRandom random;
    return random;
}

void BFRandom::Seed(std::uint32_t seed)
{
    std::srand(seed);
    mSeed = seed;
    mTable[0] = seed;
    for (std::size_t k = 1; k < mTable.size(); ++k) {
        mTable[k] = (31 * mTable[k - 1] + 1) & 0x3FFFFFFF;
    }
    // The next draw then wraps to entry 0 and takes the last entry filled as its previous number.
    mIndex = 54;
}

float BFRandom::GetFloatInRange(float a, float b)
{
    const auto [low, high] = std::minmax(a, b);
    return low + GetFloat() * (high - low);
}

int BFRandom::GetIntInRange(int a, int b)
{
    const auto [low, high] = std::minmax(a, b);
    // In 64 bits, as 0 to the largest int already spans 2^31. For 2 to 5 the span is 4, and the
    // top draw, 32767, gives 2 + 3.
    const std::int64_t span = std::int64_t(high) - low + 1;
    return int(low + ((Next() >> 15) * span >> 15)); // only 15 random bits: a span above 32768 has gaps
}
