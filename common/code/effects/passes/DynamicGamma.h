#pragma once

#include <array>
#include <cstdint>
#include <span>

// Measures how dark and how bright the picture is, and adapts gamma to it like the player's eyes.
class DynamicGamma {
public:
    struct Limits {
        float exponent = 0.25f; // how much a bright picture is darkened
        float leastWhite = 0.7f, mostBlack = 0;
    };

    void Measure(std::span<const std::uint32_t> greys); // ARGB
    void Adapt(float seconds, const Limits& limits);
    void Snap() { mSnap = kAsked; } // adapts to the next measured picture at once
    std::array<std::uint8_t, 256> BuildCurve(const Limits& limits) const;

    struct Levels { // from 0 to 1
        float black = 0, white = 1, middle = 0.5f;
    };
    const Levels& GetLevels() const { return mLevels; }

private:
    Levels mLevels, mTargets = {0, 0, 0};
    enum { kNone, kAsked, kDue } mSnap = kNone;
};
