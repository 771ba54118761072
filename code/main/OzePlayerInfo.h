#pragma once

#include "code/main/OzePlayerDetails.h"

// One player slot of a game. Machine m has the slots 2m and, for a second player at its screen, 2m + 1.
struct OzePlayerInfo {
    static constexpr std::uint8_t kSlots = 36;
    static constexpr std::uint8_t kNoSlot = 255;

    void Reset()
    {
        mIsOccupied = false;
        mObjectID = -1;
        mDetails.Reset();
        mLastValue = -1;
    }

    bool mIsOccupied = false;
    std::int32_t mObjectID = -1; // of the human that the player controls
    OzePlayerDetails mDetails;
    std::int32_t mLastValue = -1; // of message 519
};
