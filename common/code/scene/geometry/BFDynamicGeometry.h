#pragma once

#include "common/code/scene/geometry/BFGeometry.h"

// Rectangles that face the screen, each stored as two opposite corners.
class BFDynamicGeometry : public BFGeometry {
public:
    BFDynamicGeometry() : BFDynamicGeometry(kQuads) {}
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

    std::uint32_t GetQuadCount() const { return mQuadCount; }
    void SetQuadCount(std::uint32_t count) { mQuadCount = count; }
    void FillColours(std::uint32_t argb);
    void IntersectRayLocal(const BFRay&, BFRayPick&, const BFTransform&) override {}

protected:
    explicit BFDynamicGeometry(Kind kind);
    BFDynamicGeometry(const BFDynamicGeometry& source, std::uint32_t shareMask)
        : BFGeometry(source, shareMask), mQuadCount(source.mQuadCount)
    {
    }

private:
    std::uint32_t mQuadCount = 0;
};

// Rectangles as a grid with shared corners, drawn as one triangle strip.
class BFDynamicGeometryEx : public BFDynamicGeometry {
public:
    BFDynamicGeometryEx();
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

private:
    BFDynamicGeometryEx(const BFDynamicGeometryEx& source, std::uint32_t shareMask)
        : BFDynamicGeometry(source, shareMask)
    {
    }
};
