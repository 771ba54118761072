#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Where each member of a fire team walks, and in which direction they watch.
class FireTeamFormation {
public:
    static constexpr std::size_t kSlots = 8; // later members share the last one

    void Update(const BFVector3& leader, const BFVector3& heading, std::size_t activeMembers);
    const BFVector3& GetPoint(std::size_t slot) const { return mPoints[std::min(slot, kSlots - 1)]; }
    float GetWatchAngle(std::size_t slot) const { return mSlotAngles[std::min(slot, kSlots - 1)]; }

    BFVector3 mAxis{1, 0, 0}; // direction of march, smoothed
    float mYaw = 0;           // yaw angle of mAxis

private:
    std::array<BFVector3, kSlots> mPoints;
    std::array<float, kSlots> mSlotAngles{};
    bool mIsPlaced = false;
};
