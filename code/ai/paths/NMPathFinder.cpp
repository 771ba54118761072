#include "code/ai/paths/NMPathFinder.h"

#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/Ladders.h"
#include "common/code/core/AStarSearch.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/simcore/BFSimScene.h"

float NMPathFinder::sDangerWeight = 10;

namespace {

AStarSearch sSearch;               // shared, to reuse its memory
std::vector<BFVector3> sEntrances; // where the best path enters each node reached

const BFConsoleCommand kExaggerate("exagerrateDangerAreas",
                                   [](const BFConsoleVariable*, int, const char* const*) {
                                       constexpr float kExaggerated = 1000;
                                       NMPathFinder::sDangerWeight = kExaggerated;
                                   });

// Two nodes can share several edges, where other edges end on their border. Returns the one on the shortest
// way between the two points, or -1 if they share none.
int FindEdgeTo(const NavMeshNode& node, std::int32_t neighbour, const BFVector3& from, const BFVector3& to)
{
    int nearest = -1;
    float least = 0;
    for (std::size_t edge = 0; edge < node.mLinks.size(); ++edge) {
        if (node.mLinks[edge].mNeighbour == neighbour) {
            const BFVector3 crossing = node.ClosestEdgePoint(edge, from);
            const float distance = BFVector3::Distance(crossing, from) + BFVector3::Distance(crossing, to);
            if (nearest < 0 || distance < least) {
                nearest = int(edge);
                least = distance;
            }
        }
    }
    return nearest;
}

// Where the shortest way between the two points crosses the edge.
BFVector3 FindCrossing(const NavMeshNode& node, std::size_t edge, const BFVector3& from, const BFVector3& to)
{
    const BFVector3 &a = node.mVertices[edge], &b = node.mVertices[node.GetNext(edge)];
    const BFLineCrossing straight = Intersect2DLines(a.XY(), b.XY(), from.XY(), to.XY());
    if (straight.meeting == BFLineMeeting::kMeet) {
        return a + (b - a) * straight.t;
    }
    const BFVector3 near = node.ClosestEdgePoint(edge, from), far = node.ClosestEdgePoint(edge, to);
    const auto getLength = [&](const BFVector3& point) {
        return BFVector3::Distance(from, point) + BFVector3::Distance(point, to);
    };
    return getLength(near) < getLength(far) ? near : far;
}

// Whether the point is on the outer side of the edge, regardless of height.
bool IsBeyond(const NavMeshNode& node, std::size_t edge, const BFVector3& point)
{
    const BFVector3 start = node.mVertices[edge], along = node.mVertices[node.GetNext(edge)] - start;
    const auto getSide = [&](const BFVector3& p) {
        return along.x * (p.y - start.y) - along.y * (p.x - start.x);
    };
    return getSide(point) * getSide(node.mCentroid) < 0;
}

} // namespace

float NMPathFinder::GetLegCost(const BFVector3& from, const BFVector3& to) const
{
    float cost = BFVector3::Distance(from, to);
    if (mDangers) {
        for (const DangerArea& danger : *mDangers) {
            if (PointSegmentDistanceSquared({from, to}, danger.mCentre) < danger.mRadius * danger.mRadius) {
                cost += sDangerWeight * danger.mRadius;
            }
        }
    }
    return cost;
}

bool NMPathFinder::CanWalkStraight(const BFVector3& from, const BFVector3& to, std::int32_t node) const
{
    constexpr int kMostNodes = 1000;
    std::int32_t before = kNoNavNode;
    for (int steps = 0; steps < kMostNodes; ++steps) {
        const NavMeshNode& current = mMesh.GetNode(node);
        std::int32_t next = kNoNavNode;
        bool endsHere = true;
        for (std::size_t edge = current.mVertices.size(); edge-- > 0;) {
            const NavMeshLink& link = current.mLinks[edge];
            if ((link.mNeighbour != kNoNavNode && link.mNeighbour == before) ||
                !IsBeyond(current, edge, to)) {
                continue; // a start on an edge doesn't cross it, unless the way leads there
            }
            endsHere = false;
            const BFVector2 start = current.mVertices[edge].XY(),
                            end = current.mVertices[current.GetNext(edge)].XY();
            if (Intersect2DLines(from.XY(), to.XY(), start, end).meeting != BFLineMeeting::kMeet) {
                continue;
            }
            if (link.mNeighbour == kNoNavNode || link.mIsLadder) {
                return false;
            }
            next = link.mNeighbour;
        }
        if (next == kNoNavNode) {
            return endsHere;
        }
        before = node;
        node = next;
    }
    return false;
}

bool NMPathFinder::CanWalkStraightFrom(std::int32_t room, const BFVector3& from, const BFVector3& to) const
{
    const std::int32_t node = mMesh.FindNodeContaining(from, room);
    return node != kNoNavNode && CanWalkStraight(from, to, node);
}

bool NMPathFinder::PutOntoMesh(Place& place) const
{
    if (place.node == kNoNavNode) {
        place.node = mMesh.FindNodeContaining(place.point, place.room);
    }
    if (place.node != kNoNavNode) {
        return false;
    }
    place.node = mMesh.FindNearestNodes(place.room, place.point, &place.point);
    return true;
}

// Measures from edge to edge, as the centres of long nodes lie far from the path.
bool NMPathFinder::Search(const Place& start, const Place& goal) const
{
    constexpr float kAvoidedRoomCost = 100;
    BFVector3 entrance = start.point;
    sEntrances.resize(std::max(sEntrances.size(), mMesh.GetNodes().size()));
    sEntrances[std::size_t(start.node)] = entrance;
    const auto expand = [&](std::int32_t node, const auto& reach) {
        const NavMeshNode& from = mMesh.GetNode(node);
        const BFVector3 here = sEntrances[std::size_t(node)];
        for (std::size_t edge = from.mLinks.size(); edge-- > 0;) {
            const std::int32_t next = from.mLinks[edge].mNeighbour;
            if (next == kNoNavNode || sSearch.IsDone(next)) {
                continue;
            }
            entrance = FindCrossing(from, edge, here, goal.point);
            if (reach(next, GetLegCost(here, entrance))) {
                sEntrances[std::size_t(next)] = entrance;
            }
        }
    };
    const auto estimate = [&](std::int32_t node) {
        return BFVector3::Distance(entrance, goal.point) +
               (mMesh.GetNode(node).mRoom == mAvoidRoom ? kAvoidedRoomCost : 0);
    };
    return sSearch.Find(start.node, goal.node, mMesh.GetNodes().size(), expand, estimate);
}

// Adds the ladder that leads across the edge of the node.
bool NMPathFinder::AddLadder(std::vector<Corner>& corners, const Corner& last, std::int32_t node,
                             std::size_t edge) const
{
    constexpr float kBeside = 3, kAboveOrBelow = 2;
    const NavMeshNode& end = mMesh.GetNode(node);
    const std::int32_t startNode = end.mLinks[edge].mNeighbour;
    BFVector3 middle = (end.mVertices[edge] + end.mVertices[end.GetNext(edge)]) * 0.5f;
    middle.z = std::min(end.mCentroid.z, mMesh.GetNode(startNode).mCentroid.z);
    BFSimRoom* const room = BFSimScene::Get()->GetRoom(std::size_t(end.mRoom));
    BFSimLadder* const ladder = room->FindLadderNear(middle, kBeside, kAboveOrBelow);
    if (!ladder) {
        return false;
    }
    const bool goesUp = GetLadderCentre(*ladder).z < end.mVertices[edge].z;
    if (!CanWalkStraight(corners.back().point, GetLadderEnd(*ladder, goesUp), corners.back().node)) {
        corners.push_back(last);
    }
    corners.push_back({GetLadderEnd(*ladder, !goesUp), startNode, ladder});
    return true;
}

// Walks back from the goal and keeps a corner only where the straight way ends.
std::vector<NMPathFinder::Corner> NMPathFinder::Straighten(const Place& start, const Place& goal) const
{
    constexpr int kMostTries = 4; // per edge
    constexpr float kInside = 0.05f;
    std::vector<Corner> corners = {{goal.point, goal.node}};
    Corner last = corners[0]; // reachable in a straight line from the last corner
    std::int32_t node = goal.node;
    for (std::int32_t parent = sSearch.GetParent(node); parent != AStarSearch::kNone;
         node = parent, parent = sSearch.GetParent(node)) {
        const NavMeshNode& current = mMesh.GetNode(node);
        int edge = FindEdgeTo(current, parent, corners.back().point, start.point);
        if (edge < 0) {
            BFErrorRecord("NMPathFinder::FindPath", 465) << "Bad navmesh around poly #" << parent << '\n';
            return {};
        }
        if (current.mLinks[std::size_t(edge)].mIsLadder) {
            if (!AddLadder(corners, last, node, std::size_t(edge))) {
                return {};
            }
            last = corners.back();
            last.ladder = nullptr;
            continue;
        }
        for (int tries = 0; tries < kMostTries; ++tries) {
            const BFVector3 nearest = current.ClosestEdgePoint(std::size_t(edge), corners.back().point);
            const BFVector3 crossing = nearest * (1 - kInside) + current.mCentroid * kInside;
            const bool isStraight = CanWalkStraight(corners.back().point, crossing, corners.back().node);
            if (!isStraight) {
                corners.push_back(last);
            }
            last = {crossing, node};
            if (isStraight) {
                break;
            }
            edge = FindEdgeTo(current, parent, corners.back().point, start.point);
        }
    }
    if (!CanWalkStraight(corners.back().point, start.point, corners.back().node)) {
        corners.push_back(last);
    }
    return corners;
}

float NMPathFinder::FindPath(Place start, Place goal, BehaviorList* way, bool facesTarget)
{
    const bool isBesideMesh = PutOntoMesh(start);
    PutOntoMesh(goal);
    if (way) {
        way->Clear();
    }
    if (start.node == kNoNavNode || goal.node == kNoNavNode || !Search(start, goal)) {
        return kNoWay;
    }
    std::vector<Corner> corners = Straighten(start, goal);
    if (corners.empty()) {
        return kNoWay;
    }
    float cost = GetLegCost(corners.back().point, start.point);
    for (std::size_t i = 1; i < corners.size(); ++i) {
        cost += GetLegCost(corners[i - 1].point, corners[i].point);
    }
    if (isBesideMesh) {
        corners.push_back({start.point, start.node});
    }
    for (std::size_t i = 0; way && i < corners.size(); ++i) {
        BFSimRoom* const room = BFSimScene::Get()->GetRoom(std::size_t(mMesh.GetNode(corners[i].node).mRoom));
        if (corners[i].ladder) {
            way->PushFront(MakeBehavior<ClimbLadderBehavior>(corners[i].ladder));
        }
        way->PushFront(LocationBehavior::Leg(corners[i].point, room, facesTarget));
    }
    return cost;
}
