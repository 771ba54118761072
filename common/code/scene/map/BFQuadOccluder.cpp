#include "common/code/scene/map/BFQuadOccluder.h"

#include "common/code/core/BFBinaryStream.h"

bool BFQuadOccluder::ReadChunk(std::istream& in, std::uint32_t version)
{
    if (!BFFlatOccluder::ReadChunk(in, version)) {
        return false;
    }
    ReadBytes(in, mBase);
    ReadBytes(in, mAxis);
    ReadBytes(in, mHeight);
    ReadBytes(in, mTopHalfWidth);
    mBottomHalfWidth = mShape == kTrapezoid ? ReadBytes<float>(in) : mTopHalfWidth;
    return bool(in);
}

bool BFQuadOccluder::FaceEye(const BFVector3& eye)
{
    const BFVector3 side = (eye - mBase).Cross(mAxis).GetNormalized();
    const BFVector3 top = mBase + mHeight * mAxis;
    mCorners = {mBase - mBottomHalfWidth * side, mBase + mBottomHalfWidth * side, top + mTopHalfWidth * side,
                top - mTopHalfWidth * side};
    return !side.IsZero(); // hides nothing from directly above
}
