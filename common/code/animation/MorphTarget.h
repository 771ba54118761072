#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <span>
#include <vector>

// How far a vertex is moved, in 1/4096.
struct MorphDelta {
    std::int16_t x = 0, y = 0, z = 0;

    BFVector3 ToVector() const { return BFVector3(x, y, z) * (1.0f / 4096); }
};

// A shape that a model can take on in part: the vertices that it moves, and how far.
struct MorphTarget {
    BFString name;
    std::vector<std::uint16_t> indices;
    std::vector<MorphDelta> deltas; // one an index

    void Scale(float scale);
    void Apply(std::span<MorphDelta> vertices, float weight) const; // leaves out indices beyond the end

    bool ReadBin(std::istream& in);
};
