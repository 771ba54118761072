#pragma once

#include "code/ai/paths/CoverPlace.h"

// How an agent looks out of his cover.
struct AgentPeek {
    enum Kind { kLeanLeft = 1, kLeanRight, kEitherSide, kStandUp };

    float mCoverCycleTime = 0; // of the next peek, or of the end of this one
    bool mCoverExposed = false;
    int mCoverPeekKind = kStandUp;
    CoverPlace mLastCover; // that he held before
};
