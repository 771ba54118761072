#pragma once

#include "common/code/scene/geometry/BFGeometry.h"

// Particles, one a vertex; their places are in the world. The form says which data they have: 0 turn on the
// screen, 1 and 2 lie in space, 3 follow their flight, 4 are trails.
class BFParticleGeometry : public BFGeometry {
public:
    explicit BFParticleGeometry(std::uint32_t form = 0);
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

    std::uint32_t GetForm() const { return mForm; }
    bool SetVertexCount(std::uint32_t count) override;
    void IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world) override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    std::uint32_t mDrawCount = 0; // so many are alive, the first ones
    // An animated texture holds its frames in rows.
    bool mHasFrames = false;
    std::uint8_t mFramesPerRow = 0;
    BFVector2 mFrameSize = {1, 1};

private:
    BFParticleGeometry(const BFParticleGeometry& source, std::uint32_t shareMask);

    std::uint32_t mForm;
};
