#pragma once

#include "common/code/core/BFVector2.h"

#include <cstdint>
#include <vector>

class BFGeometry;

// Rotates the pattern of a light decal about its centre.
class AnimatedDecalEffect {
public:
    explicit AnimatedDecalEffect(BFGeometry& pattern); // the pattern must not be rotated yet

    void Update(float turnsPerMinute, std::uint32_t now); // `now` in ms; ignores the speed's sign

private:
    BFGeometry* mPattern;
    std::vector<BFVector2> mAtRest;
};
