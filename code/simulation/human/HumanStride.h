#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSimPortal;

// A person's current movement.
struct HumanStride {
    BFVector3 mPush;                  // velocity away from a door that is about to open
    float mSpeed = 0, mFallSpeed = 0; // metres per second
    bool mTurnsLeft = false, mTurnsRight = false;
    bool mRunKey = false; // held down by the player
    float mLastStep = -1; // time of the last footstep
    std::uint32_t mFloorMaterial = kNoMaterial;
    float mHeading = 0, mTurnRate = 0;             // body only; radians per second, positive to the left
    std::int32_t mNavNode = -1, mLastNavNode = -1; // the second one is kept while off the mesh
    std::vector<BFSimPortal*> mPortals;            // touched by the body

    static constexpr std::uint32_t kNoMaterial = 0xFFFFFFFF;
};
