#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSimPortal;

// How a person walks just now.
struct HumanStride {
    BFVector3 mPush;                  // away from a door that is about to open
    float mSpeed = 0, mFallSpeed = 0; // in a second
    bool mTurnsLeft = false, mTurnsRight = false;
    bool mRunKey = false; // held down by the player
    float mLastStep = -1; // when a foot was put down
    std::uint32_t mFloorMaterial = kNoMaterial;
    float mHeading = 0, mTurnRate = 0;             // of his body; to the left, in a second
    std::int32_t mNavNode = -1, mLastNavNode = -1; // the last one stays when it leaves the mesh
    std::vector<BFSimPortal*> mPortals;            // that it touches

    static constexpr std::uint32_t kNoMaterial = 0xFFFFFFFF;
};
