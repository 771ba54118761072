#pragma once

#include "common/code/scene/map/BFOccluder.h"
#include "common/code/scene/view/BFFrustumPlanes.h"

// Hides what lies inside a volume, or everything that does not reach into it.
class BFVolumeOccluder : public BFOccluder {
public:
    void SetPlanes(const BFFrustumPlanes& planes) { mPlanes = planes; }
    void SetHidesOutside(bool on) { mHidesOutside = on; }

    bool UpdateForEye(const BFVector3&) override { return mEnabled; }
    bool OccludesSphere(const BFSphere& sphere) const override;
    bool OccludesPoints(std::span<const BFVector3> points) const override;

private:
    BFFrustumPlanes mPlanes;
    bool mHidesOutside = false;
};
