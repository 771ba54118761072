#include "code/ai/FireTeamFormation.h"

void FireTeamFormation::Update(const BFVector3& leader, const BFVector3& heading, std::size_t activeMembers)
{
    constexpr float kSpacing = 1.45f, kAside = 1.3f;
    constexpr float kAxisShare = 0.01f, kPointShare = 0.05f; // smoothing per frame
    mAxis = (mAxis * (1 - kAxisShare) + heading * kAxisShare).GetNormalized();
    mYaw = YawOf(mAxis);
    const BFVector3 left = {-std::sin(mYaw), std::cos(mYaw), 0};
    for (std::size_t i = 0; i < kSlots; ++i) {
        const float aside = i == 1 ? kAside : i == 2 ? -kAside : 0;
        const BFVector3 point = leader - mAxis * (kSpacing * float(i)) + left * aside;
        mPoints[i] = mIsPlaced ? mPoints[i] * (1 - kPointShare) + point * kPointShare : point;
    }
    mIsPlaced = true;
    mSlotAngles[0] = 0;
    mSlotAngles[1] = kBFPi / 4;
    mSlotAngles[2] = -kBFPi / 4;
    mSlotAngles[3] = kBFPi;
    if (activeMembers > 0 && activeMembers <= kSlots) {
        mSlotAngles[activeMembers - 1] = kBFPi; // the last one watches the rear
    }
}
