#pragma once

#include "common/code/core/BFString.h"

#include <vector>

class BFMapScene;
class BFRoom;

// Switches the lights of some rooms between their two states, as a broken lamp does. Times are those of the
// game clock, in seconds.
class BFLightSwitcher {
public:
    bool ReadBin(std::istream& in, const BFMapScene& scene); // of a map
    void WriteBin(std::ostream& out) const;
    bool ReadState(std::istream& in); // of a saved game
    void WriteState(std::ostream& out) const;

    void Start(float now);
    void Update(float now);
    std::uint32_t GetLightState() const { return mLightState; }
    bool IsActive() const { return mIsActive; }

    struct Timing { // in seconds, and up to how many more
        float stateDuration[2] = {1, 1}, stateRandom[2] = {0, 0};
        float activePeriod = 0, pausePeriod = 0, activeRandom = 0, pauseRandom = 0; // without a pause: always
        std::uint32_t endState = 0; // of the lights during a pause
    };

    BFString mName;
    std::vector<BFRoom*> mRooms; // those that there are
    Timing mTiming;

private:
    void SetLightState(std::uint32_t state);

    std::uint32_t mLightState = 0;
    float mNextSwitch = 0, mNextPeriod = 0;
    bool mIsActive = true;
};
