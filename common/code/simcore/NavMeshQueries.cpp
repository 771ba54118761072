// Queries of the finished mesh. Distances and crossings are in the ground plane unless stated otherwise.
#include "common/code/core/BFIntersect2D.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/NavMesh.h"

#include <algorithm>
#include <optional>

namespace {

constexpr int kMostSteps = 1000; // limits walks along the edges of degenerate nodes

BFVector3 Blend(const BFVector3& point, const BFVector3& centroid, float share)
{
    return point * (1 - share) + centroid * share;
}

struct Exit {
    std::size_t edge;
    BFVector2 place;
};

// Finds the edge across which a walk leaves the node, if it does. This includes a start on that edge.
std::optional<Exit> FindExit(const NavMeshNode& node, const BFVector2& from, const BFVector2& to)
{
    constexpr float kBeyond = 1e-4f;
    std::optional<Exit> exit;
    float least = 0;
    for (std::size_t i = 0; i < node.mVertices.size(); ++i) {
        const BFVector2 start = node.mVertices[i].XY(), edge = node.mVertices[node.GetNext(i)].XY() - start;
        const float length = FastSqrt(edge.LengthSquared());
        const float side = edge.Cross(node.mCentroid.XY() - start) < 0 ? length : -length;
        const float beyond = edge.Cross(to - start) / side;
        if (!(beyond > kBeyond)) {
            continue;
        }
        const float before = std::max(-edge.Cross(from - start) / side, 0.0f);
        const BFVector2 place = from + (to - from) * (before / (before + beyond));
        const float along = (place - start).Dot(edge) / length;
        const float aside = std::max({-along, along - length, 0.0f}); // distance past either end of the edge
        if (!exit || aside < least) {
            exit = {i, place};
            least = aside;
        }
    }
    return exit;
}

} // namespace

bool NavMeshNode::Contains(const BFVector3& point, std::int32_t room) const
{
    if (!mIsValid || (room != kAnyRoom && room != mRoom) || !mBounds.Contains(point)) {
        return false;
    }
    const BFVector2 p = point.XY();
    if (mVertices.size() == 3) {
        return PointInTriangle2D(p, mVertices[0].XY(), mVertices[1].XY(), mVertices[2].XY());
    }
    for (std::size_t i = 0; i < mVertices.size(); ++i) {
        if (PointInTriangle2D(p, mCentroid.XY(), mVertices[i].XY(), mVertices[GetNext(i)].XY())) {
            return true;
        }
    }
    return false;
}

BFVector3 NavMeshNode::ClosestEdgePoint(std::size_t edge, const BFVector3& point) const
{
    constexpr float kFromCorner = 0.05f, kFlat = 0.05f;
    const BFVector3 &a = mVertices[edge], &b = mVertices[GetNext(edge)];
    const float t =
        std::clamp(ProjectOntoLine2D(point.XY(), a.XY(), b.XY()).second, kFromCorner, 1 - kFromCorner);
    BFVector3 closest = a + (b - a) * t;
    if (std::abs(a.z - b.z) < kFlat) {
        closest.z = a.z;
    }
    return closest;
}

std::int32_t NavMeshNode::GetWalkableNeighbour(std::size_t edge) const
{
    return mLinks[edge].mIsLadder ? kNoNavNode : mLinks[edge].mNeighbour;
}

NavMeshNode::Step NavMeshNode::StepAlongSegment(BFVector2& position, const BFVector2& end) const
{
    constexpr float kArrived = 0.1f;
    const std::optional<Exit> exit = FindExit(*this, position, end);
    if (!exit || (end - position).LengthSquared() < kArrived * kArrived) {
        return {Step::kStop};
    }
    position = exit->place;
    return {Step::kMoved, GetWalkableNeighbour(exit->edge)};
}

BFVector3 NavMeshNode::FindExitEdge(BFVector2& position, const BFVector2& displacement,
                                    std::int32_t& next) const
{
    const std::optional<Exit> exit = FindExit(*this, position, position + displacement);
    next = exit ? GetWalkableNeighbour(exit->edge) : kNoNavNode;
    position = exit ? exit->place : position;
    return {position.x, position.y,
            exit ? (mVertices[exit->edge].z + mVertices[GetNext(exit->edge)].z) / 2 : mBounds.GetCenter().z};
}

std::pair<std::int32_t, std::int32_t> NavMesh::GetRange(std::int32_t room) const
{
    if (room == kAnyRoom) {
        return {0, std::int32_t(mNodes.size())};
    }
    return std::size_t(room) < mRanges.size() ? mRanges[std::size_t(room)] : std::pair(0, 0);
}

std::int32_t NavMesh::FindNode(const BFVector3& point, std::int32_t room) const
{
    const auto [first, end] = GetRange(room);
    for (std::int32_t i = end - 1; i >= first; --i) {
        if (GetNode(i).Contains(point, room)) {
            return i;
        }
    }
    return kNoNavNode;
}

std::int32_t NavMesh::FindNodeContaining(const BFVector3& point, std::int32_t room) const
{
    return mNodes.empty() ? kNoNavNode : FindNode(point, room == kAnyRoom ? FindFloorRoom(point) : room);
}

std::int32_t NavMesh::FindFloorRoom(const BFVector3& point)
{
    constexpr float kRaise = 0.1f;
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point, true, kRaise);
    return room ? room->GetID() : kAnyRoom;
}

std::int32_t NavMesh::FindNearestNodes(std::int32_t room, const BFVector3& point, BFVector3* output,
                                       std::int32_t extraNode) const
{
    constexpr float kFarthest = 1e9f, kInside = 0.05f;
    struct Candidate {
        float distance = kFarthest;
        std::int32_t node = kNoNavNode;
    };
    std::array<Candidate, 12> candidates; // the nearest first
    const auto [first, end] = GetRange(room);
    for (std::int32_t i = end - 1; i >= first; --i) {
        BFVector3 way = GetNode(i).mCentroid - point;
        way.z *= 3; // favours nodes on the same storey
        const Candidate candidate = {way.LengthSquared(), i};
        const auto place = std::ranges::upper_bound(candidates, candidate.distance, {}, &Candidate::distance);
        if (GetNode(i).mRoom == room && place != candidates.end()) {
            std::move_backward(place, candidates.end() - 1, candidates.end());
            *place = candidate;
        }
    }
    if (extraNode != kNoNavNode && std::ranges::count(candidates, extraNode, &Candidate::node) == 0) {
        candidates.back().node = extraNode;
    }
    std::int32_t best = kNoNavNode;
    float bestDistance = kFarthest;
    BFVector3 bestPoint;
    for (const Candidate& candidate : candidates) {
        if (candidate.node == kNoNavNode) {
            continue;
        }
        const NavMeshNode& node = GetNode(candidate.node);
        for (std::size_t edge = node.mVertices.size(); edge-- > 0;) {
            const BFVector3 closest = node.ClosestEdgePoint(edge, point);
            const float distance = BFVector3::DistanceSquared(point, closest);
            if (distance < bestDistance) {
                bestDistance = distance;
                best = candidate.node;
                bestPoint = closest;
            }
        }
    }
    if (output && best != kNoNavNode) {
        *output = Blend(bestPoint, GetNode(best).mCentroid, kInside);
    }
    return best;
}

BFVector3 NavMesh::MoveOntoMesh(const BFVector3& point, std::int32_t room) const
{
    BFVector3 moved = point;
    if (FindNodeContaining(point, room) == kNoNavNode) {
        FindNearestNodes(room, point, &moved);
    }
    return moved;
}

bool NavMesh::IsSegmentBlocked(const BFVector3& start, const BFVector3& end, std::int32_t& node,
                               std::int32_t room) const
{
    if (node == kNoNavNode) {
        node = FindNodeContaining(start, room);
    }
    BFVector2 position = start.XY();
    for (int i = 0; i < kMostSteps && node != kNoNavNode; ++i) {
        if (GetNode(node).Contains(end, kAnyRoom)) {
            return false;
        }
        const NavMeshNode::Step step = GetNode(node).StepAlongSegment(position, end.XY());
        if (step.result == NavMeshNode::Step::kStop) {
            return false;
        }
        node = step.next;
    }
    return true;
}

bool NavMesh::IsStraightPathBlocked(const BFVector3& start, const BFVector3& end, std::int32_t& node,
                                    std::int32_t room)
{
    return !BFSimScene::Get() || BFSimScene::Get()->GetNavMesh().IsSegmentBlocked(start, end, node, room);
}

BFVector3 NavMesh::CastRayToBoundary(const BFVector3& start, const BFVector2& displacement,
                                     std::int32_t node) const
{
    constexpr float kInside = 0.01f;
    if (node == kNoNavNode) {
        node = FindNodeContaining(start, kAnyRoom);
    }
    if (node == kNoNavNode) {
        return start;
    }
    BFVector2 position = start.XY();
    for (int i = 0;; ++i) {
        std::int32_t next = kNoNavNode;
        const BFVector3 exit = GetNode(node).FindExitEdge(position, displacement, next);
        if (next == kNoNavNode || i == kMostSteps) {
            return Blend(exit, GetNode(node).mCentroid, kInside);
        }
        node = next;
    }
}
