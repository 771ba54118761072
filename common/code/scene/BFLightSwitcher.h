#pragma once

#include "common/code/core/BFString.h"

#include <vector>

class BFMapScene;
class BFRoom;

// Switches the lights of some rooms between their two states, as a broken lamp does.
class BFLightSwitcher {
public:
    bool ReadBin(std::istream& in, const BFMapScene& scene); // of a map

    struct Timing { // in seconds, and up to how many more
        float stateDuration[2] = {1, 1}, stateRandom[2] = {0, 0};
        float activePeriod = 0, pausePeriod = 0, activeRandom = 0, pauseRandom = 0; // without a pause: always
        std::uint32_t endState = 0; // of the lights during a pause
    };

    BFString mName;
    std::vector<BFRoom*> mRooms; // those that there are
    Timing mTiming;
};
