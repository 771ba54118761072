#pragma once

#include <array>
#include <cstdint>

// Additive lagged Fibonacci generator: each number is the 30-bit sum of those drawn 1 and 32 draws earlier.
class BFRandom {
public:
    BFRandom();                   // seeded with the clock
    static BFRandom& GetShared(); // main thread only, for code that needs no sequence of its own

    void Seed(std::uint32_t seed); // seeds the C library's rand() too
    std::uint32_t GetSeed() const { return mSeed; }

    std::uint32_t Next() // 30 bits
    {
        const std::uint32_t previous = mTable[mIndex];
        mIndex = mIndex == 54 ? 0 : mIndex + 1;
        const std::uint32_t older = mTable[mIndex < 32 ? mIndex + 23 : mIndex - 32];
        return mTable[mIndex] = (previous + older) & 0x3FFFFFFF;
    }
    float GetFloat() { return float(Next() >> 6) * 0x1p-24f; } // 24 bits: 30 could round up to 1
    float GetFloatInRange(float a, float b);                   // in either order
    int GetIntInRange(int a, int b);                           // inclusive, in either order
    bool GetBool() { return Next() >> 29; }

private:
    std::uint32_t mSeed;
    std::array<std::uint32_t, 55> mTable;
    std::uint32_t mIndex; // position of the last number drawn
};
