#pragma once

#include "common/code/animation/FixedPoint.h"
#include "common/code/core/BFString.h"

#include <span>
#include <vector>

using MorphDelta = FixedVector; // offset of a vertex

// A shape that a model can blend into: the vertices that it moves, and how far.
struct MorphTarget {
    BFString name;
    std::vector<std::uint16_t> indices;
    std::vector<MorphDelta> deltas; // one per index

    void Scale(float scale);
    void Apply(std::span<MorphDelta> vertices, float weight) const; // ignores indices out of range

    bool ReadBin(std::istream& in);
};
