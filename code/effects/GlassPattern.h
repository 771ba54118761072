#pragma once

#include "common/code/core/BFVector2.h"

#include <array>
#include <span>
#include <vector>

class BFRandom;

// How a pane breaks: cracks run from the hit to the frame, with rings across them, as in a cobweb. All points
// are in the plane of the pane.
struct GlassPattern {
    struct Shard {
        std::array<BFVector2, 4> corners; // in order around the shard
        bool isAnchored = false;          // held by the frame

        BFVector2 GetCentre() const;
        float GetArea() const;
    };
    struct Splinter { // stays in the frame after its shard has fallen
        int shard;
        std::array<BFVector2, 4> corners;
    };

    GlassPattern() = default;
    // Smaller sizes give more shards.
    GlassPattern(std::span<const BFVector2> outline, const BFVector2& blow, float size, BFRandom& random);

    std::vector<Shard> shards;
    std::vector<std::array<int, 2>> joints; // pairs of shards that hold each other
    std::vector<Splinter> splinters;
};
