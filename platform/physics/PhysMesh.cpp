/*
 * Gathers the triangles of all subparts into shared vertex and corner arrays, then hands those
 * arrays to a Bullet triangle tree. AddSubpart comes first, once for each subpart, and Build after
 * the last one, because the neighbour table and the Bullet shape are made from the arrays as they
 * stand then. Only triangles that are kept get a number, and the corner, neighbour and subpart
 * arrays all go by it.
 */
#include "platform/physics/PhysImpl.h"

#include <algorithm>

namespace {

bool HasArea(const std::array<BFVector3, 3>& corners)
{
    // Compared with the square of twice the area: legs of 0.01 and 0.03 at a right angle give
    // 0.0003 squared, or 9e-8, and are dropped, while two legs of 0.02 give 1.6e-7 and stay.
    constexpr float kTolerance = 1e-7f;
    return (corners[1] - corners[0]).Cross(corners[2] - corners[0]).LengthSquared() >= kTolerance;
}

} // namespace

void PhysMesh::AddSubpart(const PhysSubpart& subpart)
{
    constexpr std::size_t kWords = 2;
    if (subpart.indices.size() < kWords) {
        return;
    }
    const auto corners = subpart.indices.first(subpart.indices.size() - kWords);
    const int firstVertex = int(mVertices.size());
    for (int i = 0; i < subpart.vertexCount; ++i) {
        const float* const place = subpart.vertices + 3 * i;
        mVertices.push_back({place[0], place[1], place[2]});
    }
    // The subpart takes a number even if all its triangles are dropped below.
    const int part = int(mSurfaceWords.size());
    mSurfaceWords.push_back({subpart.indices[corners.size()], subpart.indices[corners.size() + 1]});

    for (std::size_t i = 0; i + 2 < corners.size(); i += subpart.strip ? 1 : 3) {
        std::array<int, 3> triangle = {corners[i], corners[i + 1], corners[i + 2]};
        // Odd triangles of a strip wind the other way: 0 1 2 3 gives 0 1 2, then 1 3 2. The
        // position in the strip decides, so dropped triangles don't upset the order.
        if (subpart.strip && i % 2 == 1) {
            std::swap(triangle[1], triangle[2]); // all face the same way
        }
        const auto [a, b, c] = triangle;
        // Indices still count from the subpart's own first vertex here, so this has to come before
        // the shift by firstVertex.
        if (a == b || b == c || a == c || std::ranges::max(triangle) >= subpart.vertexCount) {
            continue;
        }
        std::array<BFVector3, 3> places;
        for (std::size_t k = 0; k < 3; ++k) {
            triangle[k] += firstVertex;
            places[k] = mVertices[std::size_t(triangle[k])];
        }
        if (HasArea(places)) {
            mCorners.insert(mCorners.end(), triangle.begin(), triangle.end());
            mSubparts.push_back(part);
        }
    }
}

std::uint16_t PhysMesh::GetSurfaceWord(int subpart, int which) const
{
    return mSurfaceWords[std::size_t(subpart)][std::size_t(which)];
}

std::array<BFVector3, 3> PhysMesh::GetTriangle(int triangle) const
{
    const int* const corners = &mCorners[std::size_t(3 * triangle)];
    return {mVertices[std::size_t(corners[0])], mVertices[std::size_t(corners[1])],
            mVertices[std::size_t(corners[2])]};
}

std::optional<BFVector3> PhysMesh::GetCornerBeyond(int triangle, int edge) const
{
    // Filled by Build. Edge 0 runs from the triangle's first corner to its second, edge 2 from the
    // third back to the first.
    const int corner = mBeyond[std::size_t(3 * triangle + edge)];
    return corner == kRim ? std::nullopt : std::optional(mVertices[std::size_t(corner)]);
}

// Subparts repeat their vertices, so neighbours are found by the positions of their edges.
void PhysMesh::FindNeighbours()
{
    using Place = std::array<long, 3>; // in millimetres
    const auto getPlace = [this](int corner) -> Place {
        const BFVector3& v = mVertices[std::size_t(mCorners[std::size_t(corner)])];
        return {std::lround(v.x * 1000), std::lround(v.y * 1000), std::lround(v.z * 1000)};
    };
    struct Edge {
        std::array<Place, 2> ends;
        int start, opposite; // corners
    };
    std::vector<Edge> edges;
    edges.reserve(mCorners.size());
    for (int first = 0; first < int(mCorners.size()); first += 3) {
        for (int i = 0; i < 3; ++i) {
            std::array ends = {getPlace(first + i), getPlace(first + (i + 1) % 3)};
            // Neighbours that face the same way run along their common edge in opposite
            // directions, so the ends are put in one order to compare equal.
            std::ranges::sort(ends);
            edges.push_back({ends, first + i, first + (i + 2) % 3});
        }
    }
    // Brings equal edges side by side, in a definite order. If three triangles share an edge, the
    // first gets the second as its neighbour, the second the third, and the third the second.
    std::ranges::sort(edges, {}, [](const Edge& e) { return std::tie(e.ends, e.start); });
    mBeyond.assign(mCorners.size(), kRim);
    for (std::size_t i = 0; i + 1 < edges.size(); ++i) {
        const Edge &a = edges[i], &b = edges[i + 1];
        if (a.ends == b.ends) {
            mBeyond[std::size_t(a.start)] = mCorners[std::size_t(b.opposite)];
            mBeyond[std::size_t(b.start)] = mCorners[std::size_t(a.opposite)];
        }
    }
}

void PhysMesh::Build()
{
    FindNeighbours();
    btIndexedMesh mesh;
    mesh.m_numTriangles = GetTriangleCount();
    // Bullet keeps pointers into mCorners and mVertices instead of copying them, so neither may
    // grow or move while the shape is in use.
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(mCorners.data());
    mesh.m_triangleIndexStride = 3 * sizeof(int);
    mesh.m_numVertices = int(mVertices.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(mVertices.data());
    mesh.m_vertexStride = sizeof(BFVector3);
    mImpl->triangles = std::make_unique<btTriangleIndexVertexArray>();
    mImpl->triangles->addIndexedMesh(mesh, PHY_INTEGER);
    auto shape = std::make_unique<btBvhTriangleMeshShape>(mImpl->triangles.get(), true);
    shape->setMargin(0.002f); // the gap at which bodies rest on the faces, whatever their own margin
    mImpl->shape = std::move(shape);
}
