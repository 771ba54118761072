#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/scene/geometry/BFGeometry.h"

// Particles, one a vertex; their places are in the world.
class BFParticleGeometry : public BFGeometry {
public:
    enum Form : std::uint32_t { // says which data they have; files hold these numbers
        kTurnsOnScreen,
        kLiesInSpace,
        kAlsoLiesInSpace,
        kFollowsFlight,
        kRay // reaches from one place to another
    };
    explicit BFParticleGeometry(std::uint32_t form = kTurnsOnScreen);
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
    std::vector<BFPlane> mWalls; // and floors near by, which particles don't cut

private:
    BFParticleGeometry(const BFParticleGeometry& source, std::uint32_t shareMask);

    std::uint32_t mForm;
};
