/*
 * Keeps one vertex per sprite particle, with channels chosen by the form. The constructor adds the
 * channels from a table, and ReadBinary uses the same table to check what a stream delivered. The
 * living particles come first, so the draw count must stay within the vertex count.
 */
#include "common/code/scene/particles/BFParticleGeometry.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/scene/nodes/BFRayPick.h"

namespace {

// Indexed by form, so the rows must keep the order of the Form enumeration.
const std::vector<BFChannelType> kChannels[] = {
    {kPositions, kPackedColours, kParticleSpins, kParticleFrames},
    {kPositions, kPackedColours, kParticleSizes, kParticleRotations, kParticleFrames},
    {kPositions, kPackedColours, kParticleSizes, kParticleRotations, kParticleFrames},
    {kPositions, kPackedColours, kParticleSizes, kParticleVelocities, kParticleFrames},
    {kPositions, kPackedColours, kTrailSecondWords, kParticleSizes, kTrailWords, kParticleVelocities,
     kParticleFrames},
};

} // namespace

BFParticleGeometry::BFParticleGeometry(std::uint32_t form) : BFGeometry(kParticles), mForm(form)
{
    mIsDynamic = mHasOwnIndices = true;
    if (form < std::size(kChannels)) {
        for (const BFChannelType type : kChannels[form]) {
            AddChannel(type);
        }
    }
}

// The base class applies the share mask to the channels; the fields listed here are copied
// whatever the mask.
BFParticleGeometry::BFParticleGeometry(const BFParticleGeometry& source, std::uint32_t shareMask)
    : BFGeometry(source, shareMask), mDrawCount(source.mDrawCount), mHasFrames(source.mHasFrames),
      mFramesPerRow(source.mFramesPerRow), mFrameSize(source.mFrameSize), mWalls(source.mWalls),
      mForm(source.mForm)
{
}

BFRef<BFGeometry> BFParticleGeometry::Copy(std::uint32_t shareMask) const
{
    return BFRef<BFGeometry>::Take(new BFParticleGeometry(*this, shareMask));
}

bool BFParticleGeometry::SetVertexCount(std::uint32_t count)
{
    if (!BFGeometry::SetVertexCount(count)) {
        return false;
    }
    ResizeChannel(kParticleRotations, count);
    ResizeChannel(kParticleVelocities, count);
    return true;
}

// Tests the bounds alone, so a hit names the whole geometry and no single particle.
void BFParticleGeometry::IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform&)
{
    if (RayHitsBounds(ray)) {
        pick.AddHit({.node = this, .serial = GetSerial()});
    }
}

bool BFParticleGeometry::ReadBinary(std::istream& in)
{
    if (!BFGeometry::ReadBinary(in)) {
        return false;
    }
    ReadBytes(in, mForm);
    ReadBytes(in, mDrawCount);
    // Dropped, but it must be read: WriteBinary puts a zero word here, ahead of the frame fields.
    ReadBytes<std::uint32_t>(in);
    mHasFrames = ReadBytes<std::uint8_t>(in);
    ReadBytes(in, mFramesPerRow);
    ReadBytes(in, mFrameSize);
    SetVertexCount(GetVertexCount());
    const auto hasChannel = [this](BFChannelType type) { return HasChannel(type); };
    // The form is tested before it indexes the table, so form 5 fails without reading past the
    // five rows. With 100 vertices, a draw count of 120 fails too. The fields are already
    // overwritten when this returns false.
    return in && mDrawCount <= GetVertexCount() && mForm < std::size(kChannels) &&
           std::ranges::all_of(kChannels[mForm], hasChannel);
}

bool BFParticleGeometry::WriteBinary(std::ostream& out)
{
    if (!BFGeometry::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, mForm);
    WriteBytes(out, mDrawCount);
    WriteBytes(out, std::uint32_t(0));
    WriteBytes(out, mHasFrames);
    WriteBytes(out, mFramesPerRow);
    WriteBytes(out, mFrameSize);
    return bool(out);
}
