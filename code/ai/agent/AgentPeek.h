#pragma once

#include "code/ai/paths/CoverPlace.h"

// How an agent peeks out of cover.
struct AgentPeek {
    enum Kind { kLeanLeft = 1, kLeanRight, kEitherSide, kStandUp };

    float mCoverCycleTime = 0; // when the next peek begins or the current one ends
    bool mCoverExposed = false;
    int mCoverPeekKind = kStandUp;
    CoverPlace mLastCover; // the cover before the current one
};
