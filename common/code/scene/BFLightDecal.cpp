#include "common/code/scene/BFLightDecal.h"

#include "common/code/core/BFBinaryStream.h"

bool BFLightDecal::ReadBin(std::istream& in)
{
    const auto version = ReadBytes<std::uint32_t>(in);
    ReadBytes(in, mWord);
    const auto projection = ReadBytes<std::uint32_t>(in);
    mProjection = projection == kParallel || projection == kCube ? Projection(projection) : kPerspective;
    ReadBytes(in, mPosition);
    ReadBytes(in, mOrientation);
    ReadBytes(in, mColour);
    ReadBytes(in, mBrightness);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    ReadBytes(in, mRange);
    ReadBytes(in, mOther);
    mTextureName.ReadBin(in);
    if (version >= 2) {
        ReadBytes(in, mRotationSpeed);
    }
    return bool(in);
}
