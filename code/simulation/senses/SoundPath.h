#pragma once

#include "common/code/core/BFVector3.h"

class BFSimPortal;
class BFSimRoom;

struct SoundPlace { // where something sounds, or somebody listens
    BFSimRoom* mRoom = nullptr;
    BFVector3 mPoint;
};

struct SoundRange { // up to the nearest distance all is heard, from the cut-off on nothing
    float mNearest = 0.75f, mFarthest = 2000, mCutOff = 70;
};

// The way of a sound to a listener. Losses are hundredths of a decibel.
struct SoundPath {
    int CostPath(const SoundRange& range) const
    {
        return CostPathDistance(range) + mPortalLoss + mObstructionLoss;
    }
    int CostPathDistance(const SoundRange& range) const;

    float mDistance = 0;
    int mPortalLoss = 0, mObstructionLoss = 0; // of the openings, and of what stands in the way
    int mOpenings = 0;
    const BFSimPortal *mLast = nullptr, *mNextToLast = nullptr; // openings before the listener
};
