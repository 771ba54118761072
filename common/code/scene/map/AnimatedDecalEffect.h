#pragma once

#include "common/code/core/BFVector2.h"

#include <cstdint>
#include <vector>

class BFGeometry;

// Turns the pattern of a light that falls on a room, about its middle.
class AnimatedDecalEffect {
public:
    explicit AnimatedDecalEffect(BFGeometry& pattern); // as it lies at rest

    void Update(float turnsPerMinute, std::uint32_t now); // milliseconds; the sign does not count

private:
    BFGeometry* mPattern;
    std::vector<BFVector2> mAtRest;
};
