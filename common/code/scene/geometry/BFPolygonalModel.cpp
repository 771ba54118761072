/*
 * Extends the indexed model with parts that also hold triangle strips, and fills in the strip for
 * a box.
 */
#include "common/code/scene/geometry/BFPolygonalModel.h"

namespace {

const BFModelKind kKind(BFModelNode::kStripped, []() -> BFRef<BFModelNode> {
    return BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
});

// Six strips of four vertices, joined by degenerate triangles.
constexpr std::uint32_t kBoxStrip[] = {0,  1,  2,  3,  3,  7,  7,  5,  6,  4,  4,  9,  9,  8,  10, 11, 11,
                                       15, 15, 12, 13, 14, 14, 19, 19, 16, 18, 17, 17, 23, 23, 20, 22, 21};

} // namespace

BFRef<BFGeometryNode> BFPolygonalModel::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
    copy->CopyPolygonalModel(*this, shareMask);
    return copy;
}

BFRef<BFGeometry> BFPolygonalModel::NewGeometry() const
{
    // The shape builders of the base class create their part through this, which is why BuildBox
    // finds strip channels in it.
    return BFRef<BFGeometry>::Take(new BFPolygonalGeometryEx);
}

void BFPolygonalModel::BuildBox(const BFVector3& halfSize)
{
    BFPolygonalModelBase::BuildBox(halfSize);
    BFPolygonalGeometry& part = GetPart(0);
    part.mBytes.assign(1, 0);
    part.SetStripCount(1);
    part.SetStripIndexCount(std::size(kBoxStrip));
    part.Get<kStripLengths>()[0] = std::uint16_t(std::size(kBoxStrip));
    // The strip names vertices, not positions, so it depends on the base class creating four
    // vertices per side in a fixed order.
    std::ranges::copy(kBoxStrip, part.Get<kStripIndices>().begin());
}
