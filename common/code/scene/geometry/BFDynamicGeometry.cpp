/*
 * Sets up the channels that screen rectangles need and copies them under their own type. The strip
 * variant adds channels for strip lengths and indices.
 */
#include "common/code/scene/geometry/BFDynamicGeometry.h"

BFDynamicGeometry::BFDynamicGeometry(Kind kind) : BFGeometry(kind)
{
    AddChannel(kPositions);
    AddChannel(kPackedColours);
    SetTextureSetCount(1);
}

BFRef<BFGeometry> BFDynamicGeometry::Copy(std::uint32_t shareMask) const
{
    return BFRef<BFGeometry>::Take(new BFDynamicGeometry(*this, shareMask));
}

void BFDynamicGeometry::FillColours(std::uint32_t argb)
{
    // Fills the channel at its present size, so the vertex count has to be set first.
    std::ranges::fill(Get<kPackedColours>(), argb);
    MarkChanged(kPackedColours);
}

BFDynamicGeometryEx::BFDynamicGeometryEx() : BFDynamicGeometry(kQuadStrips)
{
    AddChannel(kStripLengths);
    AddChannel(kStripIndices);
}

BFRef<BFGeometry> BFDynamicGeometryEx::Copy(std::uint32_t shareMask) const
{
    // Overridden so that a copy made through the base class keeps its strip type.
    return BFRef<BFGeometry>::Take(new BFDynamicGeometryEx(*this, shareMask));
}
