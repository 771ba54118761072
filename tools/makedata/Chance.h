#pragma once

#include <cstdint>
#include <random>

// Random numbers that are the same for the same seed on every machine.
class Chance {
public:
    explicit Chance(int seed) : mNumbers(std::uint32_t(seed)) {}
    float operator()(float from, float to)
    {
        return from + (to - from) * float(mNumbers() >> 8) / float(1 << 24);
    }
    bool IsBelow(float share) { return (*this)(0, 1) < share; }

private:
    std::mt19937 mNumbers;
};
