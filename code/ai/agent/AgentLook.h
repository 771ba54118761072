#pragma once

#include "common/code/core/BFVector3.h"

// Where an agent wants his body and head to turn. The wish with the higher priority counts until it is
// fulfilled.
struct AgentLook {
    enum Priority { kFree, kStep, kScan, kGlance, kAim, kFlight, kTask, kBehavior, kTarget };

    BFVector3 mMoveDirection{1, 0, 0}; // of the body; level
    BFVector3 mLookDirection{1, 0, 0};
    int mLookPriority = kFree;
    bool mSmoothTurn = true; // else the next turn is done at once
    float mMaxTurnRate = kBFPi;

    // Short looks aside, one after the other.
    bool mGlancing = false, mGlanceUntilFacing = false;
    float mGlanceInterval = -1, mNextGlanceTime = -1, mLastGlanceTime = 0;
    float mGlanceSpread = 0;
    BFVector3 mGlanceDirection{1, 0, 0}, mGlanceTarget;

    // Looking about while walking behind somebody.
    float mScanYawTimer = -1, mScanPitchTimer = -1, mScanHeading = 0;
    bool mScanYawStraight = false, mScanYawSide = false;
    bool mScanPitchLevel = false, mScanPitchSide = false;
    bool mRescanRequested = false; // he may be staring at a wall
};
