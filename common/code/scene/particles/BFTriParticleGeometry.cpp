/*
 * Builds, copies and stores geometry for triangles that move on their own. The constructor sets up
 * the per-vertex channels with the per-triangle centres and rotations beside them. Copies carry
 * the draw count along, and the stored form is the base geometry followed by that count.
 */
#include "common/code/scene/particles/BFTriParticleGeometry.h"

#include "common/code/core/BFBinaryStream.h"

BFTriParticleGeometry::BFTriParticleGeometry(std::uint32_t vertexCount, std::uint32_t triangleCount)
    : BFGeometry(kTriParticles)
{
    mIsDynamic = true;
    for (const BFChannelType type : {kPositions, kNormals, kPackedColours}) {
        AddChannel(type);
    }
    SetTextureSetCount(1);
    AddChannel(kTriangleCentres);
    AddChannel(kParticleRotations);
    SetVertexCount(vertexCount);
    ResizeChannel(kTriangleCentres, triangleCount);
    ResizeChannel(kParticleRotations, triangleCount);
}

BFTriParticleGeometry::BFTriParticleGeometry(const BFTriParticleGeometry& source, std::uint32_t shareMask)
    : BFGeometry(source, shareMask), mDrawCount(source.mDrawCount)
{
}

BFRef<BFGeometry> BFTriParticleGeometry::Copy(std::uint32_t shareMask) const
{
    return BFRef<BFGeometry>::Take(new BFTriParticleGeometry(*this, shareMask));
}

bool BFTriParticleGeometry::ReadBinary(std::istream& in)
{
    if (!BFGeometry::ReadBinary(in)) {
        return false;
    }
    ReadBytes(in, mDrawCount);
    const std::size_t triangles = Get<kTriangleCentres>().size();
    // Each triangle owns three vertices, so 12 vertices allow at most 4 triangles. A draw count
    // beyond the centres, or a rotation channel of another size, fails the read.
    return in && mDrawCount <= triangles && triangles <= GetVertexCount() / 3 &&
           Get<kParticleRotations>().size() == triangles;
}

bool BFTriParticleGeometry::WriteBinary(std::ostream& out)
{
    if (!BFGeometry::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, mDrawCount);
    return bool(out);
}
