#pragma once

#include "code/main/OzePlayerDetails.h"

// One player slot of a game.
struct OzePlayerInfo {
    void Reset()
    {
        mIsOccupied = false;
        mObjectID = -1;
        mDetails.Reset();
        mLastValue = -1;
    }

    bool mIsOccupied = false;
    std::int32_t mObjectID = -1; // the human that the player controls
    OzePlayerDetails mDetails;
    std::int32_t mLastValue = -1; // value of the last kMsgSetSlotValue
};
