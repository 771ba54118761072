#pragma once

#include "common/code/animation/FixedPoint.h"
#include "common/code/core/BFString.h"

#include <span>
#include <vector>

using MorphDelta = FixedVector; // how far a vertex is moved

// A shape that a model can take on in part: the vertices that it moves, and how far.
struct MorphTarget {
    BFString name;
    std::vector<std::uint16_t> indices;
    std::vector<MorphDelta> deltas; // one an index

    void Scale(float scale);
    void Apply(std::span<MorphDelta> vertices, float weight) const; // leaves out indices beyond the end

    bool ReadBin(std::istream& in);
};
