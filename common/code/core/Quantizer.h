#pragma once

#include "common/code/core/BFMath.h"

#include <limits>

// Numbers in few bytes, as machines tell each other of what moves. What lies outside the limits travels as
// the nearer one, what is no number as the lower one.
template <class Word> struct Quantizer {
    static constexpr float kMost = std::numeric_limits<Word>::max();

    float low;
    float step; // how many in a unit

    static Quantizer Between(float low, float high) { return {low, std::floor(kMost / (high - low))}; }
    static Quantizer OfYaw() { return {0, kMost / (2 * kBFPi)}; }
    static Quantizer OfPitch() { return {-kBFPi / 2, kMost / kBFPi}; }

    Word Pack(float value) const
    {
        const float steps = (value - low) * step;
        return steps > 0 ? Word(std::min(steps, kMost)) : Word(0);
    }
    float Unpack(Word word) const { return float(word) / step + low; }
};
