#pragma once

#include <array>
#include <cstdint>
#include <vector>

class SetupFileZoneEntry;

// Where a dead player wants to come back.
struct RespawnChoice {
    static constexpr float kDelay = 30; // seconds until he has to

    const SetupFileZoneEntry* GetZone() const { return mZone < mZones.size() ? mZones[mZone] : nullptr; }
    void ChooseNext() { mZone = mZones.empty() ? 0 : (mZone + 1) % mZones.size(); }
    void ChoosePrevious() { mZone = mZones.empty() ? 0 : (mZone + mZones.size() - 1) % mZones.size(); }

    bool mIsPending = false;                 // he has not asked yet
    std::array<std::uint32_t, 3> mUnit = {}; // company, platoon and fire team
    std::vector<SetupFileZoneEntry*> mZones;
    std::size_t mZone = 0;
    float mDelay = kDelay; // left
};
