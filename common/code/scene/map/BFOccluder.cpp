#include "common/code/scene/map/BFOccluder.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"

bool BFFlatOccluder::ReadChunk(std::istream& in, std::uint32_t version)
{
    ReadBytes<std::uint16_t>(in); // the occluder's number
    if (version >= 2) {
        mLimited = ReadBytes<std::uint8_t>(in);
        if (mLimited) {
            mInvert = ReadBytes<std::uint8_t>(in);
            const float limit = ReadBytes<float>(in);
            mLimitSquared = limit * limit;
        }
        if (ReadBytes<std::uint8_t>(in)) {
            BFString().ReadBin(in); // the model that the occluder stands for
        }
    }
    return bool(in);
}

bool BFFlatOccluder::UpdateForEye(const BFVector3& eye)
{
    if (!mEnabled || !FaceEye(eye) || (mLimited && !IsWithinLimit(eye))) {
        return false;
    }
    BuildPlanes(eye);
    return true;
}

bool BFFlatOccluder::IsWithinLimit(const BFVector3& eye) const
{
    const BFPlane plane(mCorners[0], mCorners[1], mCorners[2]);
    const float distance = plane.GetDistance(eye);
    const BFVector3 foot = eye - distance * plane.normal;
    const auto isBeyond = [this](float squared) {
        return mInvert ? squared <= mLimitSquared : squared >= mLimitSquared;
    };
    if (isBeyond(distance * distance)) {
        for (std::size_t i = 2; i < mCorners.size(); ++i) {
            if (PointInTriangle(foot, {mCorners[0], mCorners[i - 1], mCorners[i]}, plane.normal)) {
                return false;
            }
        }
    }
    BFVector3 last = mCorners.back();
    for (const BFVector3& corner : mCorners) {
        const float squared = PointSegmentDistanceSquared({last, corner}, eye);
        if (mInvert ? squared >= mLimitSquared : squared <= mLimitSquared) {
            return true;
        }
        last = corner;
    }
    return false;
}

void BFFlatOccluder::BuildPlanes(const BFVector3& eye)
{
    mPlanes.clear();
    BFPlane plane(mCorners[0], mCorners[1], mCorners[2]);
    if (plane.GetDistance(eye) > 0) {
        plane = {-plane.normal, -plane.d}; // the hidden space is on the far side
    }
    mPlanes.push_back(plane);
    BFVector3 inside;
    for (const BFVector3& corner : mCorners) {
        inside += corner / float(mCorners.size());
    }
    BFVector3 last = mCorners.back();
    for (const BFVector3& corner : mCorners) {
        BFPlane side;
        if (side.SetFromPoints(eye, last, corner)) {
            if (side.GetDistance(inside) < 0) {
                side = {-side.normal, -side.d};
            }
            mPlanes.push_back(side);
        }
        last = corner;
    }
}

bool BFFlatOccluder::OccludesSphere(const BFSphere& sphere) const
{
    return std::ranges::all_of(
        mPlanes, [&](const BFPlane& plane) { return plane.GetDistance(sphere.center) >= sphere.radius; });
}

bool BFFlatOccluder::OccludesPoints(std::span<const BFVector3> points) const
{
    return std::ranges::all_of(mPlanes, [&](const BFPlane& plane) {
        return std::ranges::all_of(points,
                                   [&](const BFVector3& p) { return plane.GetDistance(p) >= kBFTolerance; });
    });
}
