#pragma once

#include <array>
#include <cstdint>
#include <vector>

class SetupFileZoneEntry;

// A dead player's choice of where to respawn.
struct RespawnChoice {
    static constexpr float kDelay = 30; // seconds until the respawn is forced

    const SetupFileZoneEntry* GetZone() const { return mZone < mZones.size() ? mZones[mZone] : nullptr; }
    void ChooseNext() { mZone = mZones.empty() ? 0 : (mZone + 1) % mZones.size(); }
    void ChoosePrevious() { mZone = mZones.empty() ? 0 : (mZone + mZones.size() - 1) % mZones.size(); }

    bool mIsPending = false;                 // the player has yet to confirm
    std::array<std::uint32_t, 3> mUnit = {}; // company, platoon and fire team
    std::vector<SetupFileZoneEntry*> mZones;
    std::size_t mZone = 0;
    float mDelay = kDelay; // seconds left
};
