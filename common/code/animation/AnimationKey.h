#pragma once

#include "common/code/core/BFQuaternion.h"

#include <iosfwd>
#include <span>

// Where something is, or how it is turned, at one moment of an animation. The type, a number in files, tells
// which of the two, and how the way to the next key is filled.
struct AnimationKey {
    enum Type : std::uint32_t { kPosition = 1, kRotation = 2, kLine = 3, kTurn = 4, kSpline = 5 };
    struct Value { // one of them; the other has no meaning
        BFVector3 position{};
        BFQuaternion rotation{};
    };

    Type type = kLine;
    std::uint32_t word = 0; // of files
    float time = 0;
    Value value{};
    float tension = 0, continuity = 0, bias = 0; // of a spline
    BFVector3 tangent{};                         // computed by Prepare

    bool IsRotation() const { return type == kRotation || type == kTurn; }
    static void Prepare(std::span<AnimationKey> track);
    Value Interpolate(float fraction, const AnimationKey& next) const; // of the first two types: nothing

    bool ReadBin(std::istream& in); // with the type
    void WriteBin(std::ostream& out) const;
};
