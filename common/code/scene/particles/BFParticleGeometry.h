#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/scene/geometry/BFGeometry.h"

// One vertex per particle, in world space.
class BFParticleGeometry : public BFGeometry {
public:
    enum Form : std::uint32_t { // determines the channels; stored in files
        kTurnsOnScreen,
        kLiesInSpace,
        kAlsoLiesInSpace,
        kFollowsFlight,
        kRay // spans two points
    };
    explicit BFParticleGeometry(std::uint32_t form = kTurnsOnScreen);
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

    std::uint32_t GetForm() const { return mForm; }
    bool SetVertexCount(std::uint32_t count) override;
    void IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world) override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    std::uint32_t mDrawCount = 0; // living particles, which come first
    // Frames of an animated texture are arranged in rows.
    bool mHasFrames = false;
    std::uint8_t mFramesPerRow = 0;
    BFVector2 mFrameSize = {1, 1};
    std::vector<BFPlane> mWalls; // nearby walls and floors that sprites must not cut into

private:
    BFParticleGeometry(const BFParticleGeometry& source, std::uint32_t shareMask);

    std::uint32_t mForm;
};
