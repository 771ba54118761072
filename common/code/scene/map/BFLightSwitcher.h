#pragma once

#include "common/code/core/BFString.h"

#include <vector>

class BFMapScene;
class BFRoom;

// Switches the lights of some rooms between two states, like a faulty lamp. Times are in game seconds.
class BFLightSwitcher {
public:
    bool ReadBin(std::istream& in, const BFMapScene& scene); // reads part of a map file
    void WriteBin(std::ostream& out) const;
    bool ReadState(std::istream& in); // reads part of a saved game
    void WriteState(std::ostream& out) const;

    void Start(float now);
    void Update(float now);
    std::uint32_t GetLightState() const { return mLightState; }
    bool IsActive() const { return mIsActive; }

    struct Timing { // in seconds; random: largest extra time
        float stateDuration[2] = {1, 1}, stateRandom[2] = {0, 0};
        float activePeriod = 0, pausePeriod = 0, activeRandom = 0, pauseRandom = 0; // no pause: always active
        std::uint32_t endState = 0; // light state during a pause
    };

    BFString mName;
    std::vector<BFRoom*> mRooms; // only those that exist
    Timing mTiming;

private:
    void SetLightState(std::uint32_t state);

    std::uint32_t mLightState = 0;
    float mNextSwitch = 0, mNextPeriod = 0;
    bool mIsActive = true;
};
