#pragma once

#include "common/code/core/BFVector3.h"

class BFSimPortal;
class BFSimRoom;

struct SoundPlace { // where a source or listener is
    BFSimRoom* mRoom = nullptr;
    BFVector3 mPoint;
};

struct SoundRange { // full volume up to the nearest distance, silence from the cut-off on
    float mNearest = 0.75f, mFarthest = 2000, mCutOff = 70;
};

// The path of a sound to a listener. Losses are in hundredths of a decibel.
struct SoundPath {
    int CostPath(const SoundRange& range) const
    {
        return CostPathDistance(range) + mPortalLoss + mObstructionLoss;
    }
    int CostPathDistance(const SoundRange& range) const;

    float mDistance = 0;
    int mPortalLoss = 0, mObstructionLoss = 0;
    int mOpenings = 0;
    const BFSimPortal *mLast = nullptr, *mNextToLast = nullptr; // openings before the listener
};
