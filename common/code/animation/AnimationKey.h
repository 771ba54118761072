#pragma once

#include "common/code/core/BFQuaternion.h"

#include <iosfwd>
#include <span>

// A position or rotation at one moment of an animation. The type, which files store, says which of the two it
// is and how to interpolate to the next key.
struct AnimationKey {
    enum Type : std::uint32_t { kPosition = 1, kRotation = 2, kLine = 3, kTurn = 4, kSpline = 5 };
    struct Value { // only one of them is used
        BFVector3 position{};
        BFQuaternion rotation{};
    };

    Type type = kLine;
    std::uint32_t word = 0; // unused, but part of the file format
    float time = 0;
    Value value{};
    float tension = 0, continuity = 0, bias = 0; // splines only
    BFVector3 tangent{};                         // computed by Prepare

    bool IsRotation() const { return type == kRotation || type == kTurn; }
    static void Prepare(std::span<AnimationKey> track);
    Value Interpolate(float fraction, const AnimationKey& next) const; // empty for kPosition and kRotation

    bool ReadBin(std::istream& in); // including the type
    void WriteBin(std::ostream& out) const;
};
