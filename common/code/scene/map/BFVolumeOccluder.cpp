/*
 * Tests spheres and sets of points against planes whose positive side faces into the volume.
 */
#include "common/code/scene/map/BFVolumeOccluder.h"

// Hidden outside means wholly behind at least one plane; hidden inside means at least a radius in
// front of all of them.
bool BFVolumeOccluder::OccludesSphere(const BFSphere& sphere) const
{
    const auto distance = [&](const BFPlane& plane) { return plane.GetDistance(sphere.center); };
    return mHidesOutside
               ? std::ranges::any_of(
                     mPlanes.planes, [&](float d) { return d <= -sphere.radius; }, distance)
               : std::ranges::all_of(mPlanes.planes, [&](float d) { return d >= sphere.radius; }, distance);
}

bool BFVolumeOccluder::OccludesPoints(std::span<const BFVector3> points) const
{
    // A single plane must have all the points behind it. Points behind different planes do not
    // count as hidden, since the shape they span may cross the volume.
    if (mHidesOutside) {
        return std::ranges::any_of(mPlanes.planes, [&](const BFPlane& plane) {
            return std::ranges::all_of(points, [&](const BFVector3& p) { return plane.GetDistance(p) < 0; });
        });
    }
    return std::ranges::all_of(mPlanes.planes, [&](const BFPlane& plane) {
        return std::ranges::all_of(points,
                                   [&](const BFVector3& p) { return plane.GetDistance(p) >= kBFTolerance; });
    });
}
