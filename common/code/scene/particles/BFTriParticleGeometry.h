#pragma once

#include "common/code/scene/geometry/BFGeometry.h"

// Triangles that move separately, such as splinters. Their vertices are relative to their centres.
class BFTriParticleGeometry : public BFGeometry {
public:
    explicit BFTriParticleGeometry(std::uint32_t vertexCount = 0, std::uint32_t triangleCount = 0);
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

    void IntersectRayLocal(const BFRay&, BFRayPick&, const BFTransform&) override {}
    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    std::uint32_t mDrawCount = 0; // living triangles, which come first

private:
    BFTriParticleGeometry(const BFTriParticleGeometry& source, std::uint32_t shareMask);
};
