#pragma once

#include "common/code/core/BFQuaternion.h"

#include <iosfwd>
#include <span>

// Where something is, or how it is turned, at one moment of an animation. The type, a number in files, tells
// how the way to the next key is filled.
struct PositionKey {
    enum Type : std::uint32_t { kNothing = 1, kLine = 3, kSpline = 5 };
    using Value = BFVector3;

    Type type = kLine;
    std::uint32_t word = 0; // of files
    float time = 0;
    BFVector3 value;
    float tension = 0, continuity = 0, bias = 0; // of a spline
    BFVector3 tangent;                           // computed by Prepare

    static void Prepare(std::span<PositionKey> track);
    BFVector3 Interpolate(float fraction, const PositionKey& next) const;

    bool ReadBin(std::istream& in); // with the type
    void WriteBin(std::ostream& out) const;
};

struct RotationKey {
    enum Type : std::uint32_t { kNothing = 2, kTurn = 4 };
    using Value = BFQuaternion;

    Type type = kTurn;
    std::uint32_t word = 0;
    float time = 0;
    BFVector3 axis; // of files
    BFQuaternion value;

    static void Prepare(std::span<RotationKey>) {}
    BFQuaternion Interpolate(float fraction, const RotationKey& next) const;

    bool ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
};
