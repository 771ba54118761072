/*
 * Derives a portal's planes and bounding sphere from its corners, so that they change together.
 */
#include "common/code/scene/BFPortal.h"

void BFPortal::SetCorners(const std::array<BFVector3, 4>& corners)
{
    mCorners = corners;
    // Must come before BuildEdgePlanes, which reads the normal.
    mPlane.SetFromPoints(corners[0], corners[1], corners[2]);
    BuildEdgePlanes();
    UpdateBoundingSphere();
}

void BFPortal::BuildEdgePlanes()
{
    for (std::size_t i = 0; i < mCorners.size(); ++i) {
        const BFVector3& next = mCorners[(i + 1) % mCorners.size()];
        // The third point lies off the opening along its normal, so the plane holds the edge and
        // stands upright; the last edge wraps round to corner 0.
        mEdgePlanes[i].SetFromPoints(mCorners[i], next, next + mPlane.normal);
    }
}

void BFPortal::UpdateBoundingSphere()
{
    mBoundingSphere.SetFromPoints(mCorners.data(), mCorners.size());
}
