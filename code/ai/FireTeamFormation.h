#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Where the members of a fire team walk, and to which side each of them looks.
class FireTeamFormation {
public:
    static constexpr std::size_t kSlots = 8; // later members share the last one

    void Update(const BFVector3& leader, const BFVector3& heading, std::size_t activeMembers);
    const BFVector3& GetPoint(std::size_t slot) const { return mPoints[std::min(slot, kSlots - 1)]; }
    float GetWatchAngle(std::size_t slot) const { return mSlotAngles[std::min(slot, kSlots - 1)]; }

    BFVector3 mAxis{1, 0, 0}; // of the march, smoothed
    float mYaw = 0;           // of this axis

private:
    std::array<BFVector3, kSlots> mPoints;
    std::array<float, kSlots> mSlotAngles{};
    bool mIsPlaced = false;
};
