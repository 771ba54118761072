#include "common/code/scene/view/BFTextureRecord.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

BFTextureRecord::Cube ReadCube(std::istream& in)
{
    BFTextureRecord::Cube cube;
    cube.isGenerated = ReadBytes<std::uint8_t>(in) != 0;
    ReadBytes(in, cube.format);
    ReadBytes(in, cube.size);
    ReadBytes(in, cube.word);
    ReadBytes(in, cube.direction);
    if (!cube.isGenerated) {
        for (BFString& face : cube.faces) {
            face.ReadBin(in);
        }
    }
    return cube;
}

} // namespace

bool BFTextureRecord::Read(std::istream& in, std::uint32_t version)
{
    constexpr std::uint32_t kLastAddress = 3;
    const bool isCube = version >= 2 && ReadBytes<std::uint8_t>(in);
    mName.ReadBin(in);
    mName.MakeLower();
    mName.Replace('\\', '/');
    ReadBytes(in, mVariant);
    if (version <= 4) {
        mVariant = mVariant > 2 ? 1 : 0;
    }
    mAddress = std::min(ReadBytes<std::uint32_t>(in), kLastAddress);
    ReadBytes(in, mBrightness);
    if (version >= 6) {
        ReadBytes(in, mStrength);
    }
    if (isCube) {
        mCube = ReadCube(in);
    }
    if (version >= 3 && ReadBytes<std::uint8_t>(in)) {
        mDistortion = ReadBytes<Distortion>(in);
    }
    if (version >= 4 && ReadBytes<std::uint8_t>(in)) {
        mExtraMap = ReadBytes<ExtraMap>(in);
    }
    return bool(in);
}

std::uint32_t BFTextureRecord::GetFilter() const
{
    return BFRenderer::Get()->GetFilterMode(mTexture && mTexture->Has(BFSurface::kHasMipLevels));
}
