#pragma once

#include "common/code/core/BFMath.h"

#include <limits>

// Packs numbers into few bytes to send the state of moving objects. Numbers out of range are clamped; NaN
// becomes the lower limit.
template <class Word> struct Quantizer {
    static constexpr float kMost = std::numeric_limits<Word>::max();

    float low;
    float step; // steps per unit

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
