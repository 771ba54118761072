/*
 * Builds flat grids of rectangles with texture coordinates. Both builders first call StartGrid,
 * which replaces the old parts with one fresh white geometry, and then let GridCorners place the
 * vertices. BuildGrid stores two opposite corners for each cell, while BuildStripGrid shares
 * corners between cells and joins them with an index strip. In both, numbering runs along the rows
 * of one column before it goes on to the next.
 */
#include "common/code/scene/geometry/BFDynamicMesh.h"

namespace {

constexpr float kDepth = 0.01f;

// Places vertices at the corners of a grid, given in columns and rows.
class GridCorners {
public:
    GridCorners(BFGeometry& geometry, const BFVector2& from, const BFVector2& to, std::uint32_t columns,
                std::uint32_t rows, std::span<const BFDynamicMesh::TextureArea> textures)
        : mGeometry(geometry), mFrom(from), mSize(to - from), mColumns(float(columns)), mRows(float(rows)),
          mTextures(textures)
    {
    }

    void Place(std::uint32_t vertex, std::uint32_t column, std::uint32_t row) const
    {
        // Column 0 lies on mFrom and the last column on mTo's side at mFrom + mSize. Both counts
        // divide here, so they must be above zero.
        const float x = float(column) / mColumns, y = float(row) / mRows;
        mGeometry.Get<kPositions>()[vertex] = {mFrom.x + x * mSize.x, mFrom.y + y * mSize.y, kDepth};
        for (std::uint32_t set = 0; set < mTextures.size(); ++set) {
            const auto& [origin, extent] = mTextures[set];
            // Each set maps the grid onto its own area: with origin 0.5 and extent 0.5, the middle
            // of the grid gets 0.75.
            mGeometry.SetVertexUV(vertex, {origin.x + x * extent.x, origin.y + y * extent.y}, set);
        }
    }

private:
    BFGeometry& mGeometry;
    BFVector2 mFrom, mSize;
    float mColumns, mRows;
    std::span<const BFDynamicMesh::TextureArea> mTextures;
};

} // namespace

BFRef<BFGeometryNode> BFDynamicMesh::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFDynamicMesh>::Take(new BFDynamicMesh);
    copy->CopyGeometryNode(*this, shareMask);
    copy->ComputeLocalSphere();
    copy->RefreshNoHook();
    return copy;
}

BFDynamicGeometry& BFDynamicMesh::StartGrid(std::uint32_t vertices, std::size_t textureSets)
{
    mSubMeshes.clear();
    // NewGeometry is virtual, so the strip mesh gets its own kind here. The cast below relies on
    // every override returning a BFDynamicGeometry.
    AddSubMesh(NewGeometry());
    auto& geometry = static_cast<BFDynamicGeometry&>(*GetSubMesh(0));
    geometry.SetTextureSetCount(std::uint32_t(textureSets));
    geometry.SetVertexCount(vertices);
    // Comes after SetVertexCount, so that all the new vertices turn opaque white.
    geometry.FillColours(0xFFFFFFFF);
    return geometry;
}

void BFDynamicMesh::BuildGrid(const BFVector2& from, const BFVector2& to, std::uint32_t columns,
                              std::uint32_t rows, std::span<const TextureArea> textures)
{
    const std::uint32_t cells = columns * rows;
    BFDynamicGeometry& geometry = StartGrid(2 * cells, textures.size());
    geometry.SetQuadCount(cells);
    const GridCorners corners(geometry, from, to, columns, rows, textures);
    for (std::uint32_t i = 0; i < cells; ++i) {
        // With 2 columns and 3 rows, cell 4 is in column 1, row 1: vertex 8 goes to corner (1, 1)
        // and vertex 9 to (2, 2).
        corners.Place(2 * i, i / rows, i % rows);
        corners.Place(2 * i + 1, i / rows + 1, i % rows + 1);
    }
}

BFRef<BFGeometryNode> BFDynamicMeshEx::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFDynamicMeshEx>::Take(new BFDynamicMeshEx);
    copy->CopyGeometryNode(*this, shareMask);
    copy->ComputeLocalSphere();
    copy->RefreshNoHook();
    return copy;
}

void BFDynamicMeshEx::BuildStripGrid(const BFVector2& from, const BFVector2& to, std::uint32_t columns,
                                     std::uint32_t rows, std::span<const TextureArea> textures)
{
    // One more than the cells, as both ends count: 2 columns and 3 rows give 3 * 4 = 12 vertices,
    // and vertex 6 is at column 1, row 2.
    const std::uint32_t column = rows + 1; // vertices per column
    BFDynamicGeometry& geometry = StartGrid((columns + 1) * column, textures.size());
    const GridCorners corners(geometry, from, to, columns, rows, textures);
    for (std::uint32_t i = 0; i < geometry.GetVertexCount(); ++i) {
        corners.Place(i, i / column, i % column);
    }
    std::vector<std::uint32_t> strip;
    for (std::uint32_t i = 0; i < columns; ++i) {
        if (i > 0) { // degenerate triangles lead to the next column
            // Repeating the last index and the next first one gives triangles without area. With 2
            // columns and 1 row the strip is 0 2 1 3, 3 2, 2 4 3 5. The link adds two indices, an
            // even number, so the next column keeps the same winding.
            strip.push_back(strip.back());
            strip.push_back(i * column);
        }
        for (std::uint32_t j = 0; j <= rows; ++j) {
            // Left and right corner of each row in turn, which makes two triangles for every cell.
            strip.push_back(i * column + j);
            strip.push_back((i + 1) * column + j);
        }
    }
    // The counts come first, since the writes below need the channels to have room.
    geometry.SetStripCount(1);
    geometry.SetStripIndexCount(std::uint32_t(strip.size()));
    // The length is stored in 16 bits, so a grid may need at most 65535 indices: 2 * columns *
    // (rows + 1) + 2 * (columns - 1).
    geometry.Get<kStripLengths>()[0] = std::uint16_t(strip.size());
    std::ranges::copy(strip, geometry.Get<kStripIndices>().begin());
}
