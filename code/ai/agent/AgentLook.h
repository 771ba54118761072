#pragma once

#include "common/code/core/BFVector3.h"

// Where an agent wants to turn body and head. A look direction counts until it is reached, or replaced by one
// of at least the same priority.
struct AgentLook {
    enum Priority { kFree, kStep, kScan, kGlance, kAim, kFlight, kTask, kBehavior, kTarget };

    BFVector3 mMoveDirection{1, 0, 0}; // horizontal direction for the body to face
    BFVector3 mLookDirection{1, 0, 0};
    int mLookPriority = kFree;
    bool mSmoothTurn = true; // false: the next turn is instant
    float mMaxTurnRate = kBFPi;

    // Short glances aside.
    bool mGlancing = false, mGlanceUntilFacing = false;
    float mGlanceInterval = -1, mNextGlanceTime = -1, mLastGlanceTime = 0;
    float mGlanceSpread = 0;
    BFVector3 mGlanceDirection{1, 0, 0}, mGlanceTarget;

    // Looking around while following a leader.
    float mScanYawTimer = -1, mScanPitchTimer = -1, mScanHeading = 0;
    bool mScanYawStraight = false, mScanYawSide = false;
    bool mScanPitchLevel = false, mScanPitchSide = false;
    bool mRescanRequested = false; // the agent may be facing a wall
};
