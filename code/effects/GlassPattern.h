#pragma once

#include "common/code/core/BFVector2.h"

#include <array>
#include <span>
#include <vector>

class BFRandom;

// How a pane breaks: rays from the hit to its frame, with rings across them, as in a cobweb. All in the plane
// of the pane.
struct GlassPattern {
    struct Shard {
        std::array<BFVector2, 4> corners; // in order round it
        bool isAnchored = false;          // the frame holds it

        BFVector2 GetCentre() const;
        float GetArea() const;
    };
    struct Splinter { // stays in the frame when the shard that it belongs to has gone
        int shard;
        std::array<BFVector2, 4> corners;
    };

    GlassPattern() = default;
    // Smaller sizes make more of them.
    GlassPattern(std::span<const BFVector2> outline, const BFVector2& blow, float size, BFRandom& random);

    std::vector<Shard> shards;
    std::vector<std::array<int, 2>> joints; // shards that hold each other
    std::vector<Splinter> splinters;
};
