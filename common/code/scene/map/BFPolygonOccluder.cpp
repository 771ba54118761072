#include "common/code/scene/map/BFPolygonOccluder.h"

#include "common/code/core/BFBinaryStream.h"

bool BFPolygonOccluder::ReadChunk(std::istream& in, std::uint32_t version)
{
    if (!BFFlatOccluder::ReadChunk(in, version)) {
        return false;
    }
    if (version >= 2) {
        mOneSided = ReadBytes<std::uint8_t>(in);
    }
    mCorners.resize(ReadCount(in, sizeof(BFVector3)));
    for (BFVector3& corner : mCorners) {
        ReadBytes(in, corner);
    }
    if (!in || mCorners.size() < 3) {
        return false;
    }
    mPlane.SetFromPoints(mCorners[0], mCorners[1], mCorners[2]);
    return true;
}

bool BFPolygonOccluder::FaceEye(const BFVector3& eye)
{
    return !mOneSided || mPlane.GetDistance(eye) < 0;
}
