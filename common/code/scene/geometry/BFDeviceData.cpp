/*
 * Links device data and its node in both directions, and unlinks them when the data goes.
 */
#include "common/code/scene/geometry/BFDeviceData.h"

BFDeviceData::BFDeviceData(BFSceneNode& owner) : mOwner(&owner)
{
    owner.mDeviceData = this;
}

BFDeviceData::~BFDeviceData()
{
    // The owner may be gone already, or may point to newer data, which must stay linked.
    if (mOwner && mOwner->mDeviceData == this) {
        mOwner->mDeviceData = nullptr;
    }
}
