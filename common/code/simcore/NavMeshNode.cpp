// The shape of a node, and how the build of the mesh changes it.
#include "common/code/simcore/NavMeshNode.h"

#include "common/code/core/BFIntersect2D.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/BFSimSettings.h"
#include "common/code/simcore/NavMesh.h"

#include <algorithm>

namespace {

bool IsSameVertex(const BFVector3& a, const BFVector3& b)
{
    constexpr float kNear = 0.001f;
    return BFVector3::DistanceSquared(a, b) < kNear * kNear;
}

bool IsCollinear(const BFVector3& p, const BFVector3& q, const BFVector3& r)
{
    return (q - p).Cross(r - p).LengthSquared() <= kBFTolerance;
}

// Signed distance of a point from the line through a and b: along y, or along x if the line runs along y.
float GetOffset(const BFVector3& point, const BFVector3& a, const BFVector3& b)
{
    if (IsNearlyZero(a.x - b.x)) {
        return point.x - a.x;
    }
    return (b.y - a.y) / (b.x - a.x) * (point.x - a.x) - (point.y - a.y);
}

} // namespace

void NavMeshNode::InitTriangle(const BFVector3& a, const BFVector3& b, const BFVector3& c, std::int32_t room)
{
    mVertices = {a, b, c};
    mLinks.assign(3, {});
    mIsValid = true;
    mRoom = room;
    mNormal = (b - a).Cross(c - a).GetNormalized();
}

void NavMeshNode::SnapVerticesToFloor()
{
    for (BFVector3& vertex : mVertices) {
        BFFloorQueryResult floor;
        if (BFSimScene::Get()->FindFloor(vertex + BFSimSettings::kUp * BFSimSettings::kNavVertexRaise,
                                         floor)) {
            vertex.z = floor.mHeight;
        } else {
            NavMeshDebugPoints::Add(gNavMeshDebugPoints.mUnsnapped, vertex);
        }
    }
}

void NavMeshNode::ComputeBounds()
{
    constexpr float kReach = 0.3f; // above and below the floor
    mBounds.SetFromPoints(std::span<const BFVector3>(mVertices));
    mBounds.min.z -= kReach;
    mBounds.max.z += kReach;
}

void NavMeshNode::ComputeCentroid()
{
    BFVector3 sum;
    float perimeter = 0;
    for (std::size_t i = 0; i < mVertices.size(); ++i) {
        const BFVector3 &start = mVertices[i], &end = mVertices[GetNext(i)];
        const float length = BFVector3::Distance(start, end);
        sum += (start + end) * (length / 2);
        perimeter += length;
    }
    mCentroid = sum / perimeter;
}

bool NavMeshNode::HasVertex(const BFVector3& point) const
{
    return std::ranges::any_of(mVertices, [&](const BFVector3& v) { return IsSameVertex(v, point); });
}

int NavMeshNode::FindSharedEdge(const BFVector3& start, const BFVector3& end) const
{
    for (std::size_t i = 0; i < mVertices.size(); ++i) {
        if (IsSameVertex(mVertices[i], start) && IsSameVertex(mVertices[GetNext(i)], end)) {
            return int(i);
        }
    }
    return -1;
}

int NavMeshNode::FindEdgeIntersected(const BFVector3& from, const BFVector3& to) const
{
    if (mBounds.Contains(from) || mBounds.Contains(to)) {
        for (std::size_t i = 0; i < mVertices.size(); ++i) {
            if (Intersect2DLines(from.XY(), to.XY(), mVertices[i].XY(), mVertices[GetNext(i)].XY()).meeting ==
                BFLineMeeting::kMeet) {
                return int(i);
            }
        }
    }
    return -1;
}

void NavMeshNode::AbsorbNeighbor(const NavMeshNode& other, std::size_t edge, std::size_t otherEdge)
{
    const std::size_t count = other.mVertices.size();
    for (std::size_t i = 0; i + 2 < count; ++i) {
        const std::size_t from = (otherEdge + 2 + i) % count;
        InsertVertex(edge + 1 + i, other.mVertices[from], other.mLinks[from]);
    }
    mLinks[edge] = other.mLinks[(otherEdge + 1) % count];
}

void NavMeshNode::InsertVertex(std::size_t place, const BFVector3& vertex, const NavMeshLink& link)
{
    const NavMeshLink copy = link; // the link may be an element of mLinks
    mVertices.insert(mVertices.begin() + std::ptrdiff_t(place), vertex);
    mLinks.insert(mLinks.begin() + std::ptrdiff_t(place), copy);
}

bool NavMeshNode::IsDegenerate() const
{
    for (std::size_t i = 0; i < mVertices.size(); ++i) {
        for (std::size_t j = i + 1; j < mVertices.size(); ++j) {
            if (IsSameVertex(mVertices[i], mVertices[j])) {
                NavMeshDebugPoints::Add(gNavMeshDebugPoints.mDuplicates, mVertices[i]);
                return true;
            }
        }
    }
    return std::all_of(mVertices.begin() + std::min<std::ptrdiff_t>(2, std::ssize(mVertices)),
                       mVertices.end(),
                       [this](const BFVector3& v) { return IsCollinear(mVertices[0], mVertices[1], v); });
}

bool NavMeshNode::IsConvex() const
{
    constexpr float kOnLine = 0.01f;
    for (std::size_t i = 0; i < mVertices.size(); ++i) {
        bool isAnyAbove = false, isAnyBelow = false;
        for (std::size_t j = 0; j < mVertices.size(); ++j) {
            if (j != i && j != GetNext(i)) {
                const float offset = GetOffset(mVertices[j], mVertices[i], mVertices[GetNext(i)]);
                isAnyAbove |= offset > kOnLine;
                isAnyBelow |= offset < -kOnLine;
            }
        }
        if (isAnyAbove && isAnyBelow) {
            return false;
        }
    }
    return true;
}
