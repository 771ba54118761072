// Builds the mesh from the floors of all rooms, merging triangles as long as the result stays convex.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/NavMesh.h"

#include <algorithm>

NavMeshDebugPoints gNavMeshDebugPoints;

namespace {

// Reports problems that only concern the makers of a map.
void ReportMap(const char* method, unsigned line, std::string_view problem, const BFString& room,
               std::string_view end = "")
{
    if (BFGameStateMgr::Get() && BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kReportErrors)) {
        BFErrorRecord(method, line) << problem << " room [" << room
                                    << "].  Please find a way to fix this before checking in." << end;
    }
}

bool IsUpright(const BFVector3& a, const BFVector3& b, const BFVector3& c) // also if degenerate
{
    constexpr float kSmallest = 1e-6f;
    const BFVector2 ab = b.XY() - a.XY(), ac = c.XY() - a.XY();
    return std::abs(ab.Cross(ac)) < kSmallest || ab.LengthSquared() < kSmallest ||
           ac.LengthSquared() < kSmallest || (ac - ab).LengthSquared() < kSmallest;
}

} // namespace

void NavMeshDebugPoints::Add(std::vector<BFVector3>& list, const BFVector3& point)
{
    if (std::ranges::count(list, point) == 0) {
        list.push_back(point);
    }
}

bool NavMesh::IsPointOnSegment(const BFVector3& point, const BFVector3& a, const BFVector3& b)
{
    constexpr float kNear = 0.0001f;
    const auto isBetween = [](float value, float first, float second) {
        return std::min(first, second) <= value && value <= std::max(first, second);
    };
    if (!isBetween(point.x, a.x, b.x) || !isBetween(point.y, a.y, b.y)) {
        return false;
    }
    const BFVector3 edge = b - a;
    return edge.Cross(point - a).LengthSquared() < kNear * kNear * edge.LengthSquared();
}

void NavMesh::Clear()
{
    mNodes.clear();
    mRanges.clear();
    mLinePoints.clear();
    mLineColours.clear();
    gNavMeshDebugPoints = {};
}

void NavMesh::Build()
{
    Clear();
    if (!BFSimScene::Get()) {
        BFErrorRecord("NavMesh::Build", 124) << "No Scene, this is very weird and bad";
        return;
    }
    BuildRawRepresentation();
    FindNearNodes();
    MergeNeighborNodes();
    ComputeShapes();
    FixTJunctions();
    ComputeShapes();
    BuildConnectionInfo();
    mNearNodes.clear();
}

void NavMesh::BuildRawRepresentation()
{
    if (BFSimScene::Get()->GetRooms().empty()) {
        BFErrorRecord("NavMesh::BuildRawRepresentation", 508) << "No Scene, this is very weird and bad";
        return;
    }
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        const std::vector<std::uint16_t>& indices = room->mFloorIndices;
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            const BFVector3& a = room->mFloorVertices[indices[i]];
            const BFVector3& b = room->mFloorVertices[indices[i + 1]];
            const BFVector3& c = room->mFloorVertices[indices[i + 2]];
            if (!IsUpright(a, b, c)) {
                mNodes.emplace_back().InitTriangle(a, b, c, room->GetID());
                mNodes.back().SnapVerticesToFloor();
            }
        }
    }
    IndexRooms();
}

// Only nodes of nearby rooms share edges. Searching the whole mesh instead would make large maps load slowly.
void NavMesh::FindNearNodes()
{
    constexpr float kGap = 0.01f; // more than the tolerance for shared vertices
    std::vector<BFBox> areas(mRanges.size());
    for (BFBox& area : areas) {
        area.SetFromPoints({});
    }
    for (const NavMeshNode& node : mNodes) {
        for (const BFVector3& vertex : node.mVertices) {
            areas[std::size_t(node.mRoom)].AddPoint(vertex);
        }
    }
    const auto isNear = [](const BFBox& a, const BFBox& b) {
        return a.min.x <= b.max.x + kGap && b.min.x <= a.max.x + kGap && a.min.y <= b.max.y + kGap &&
               b.min.y <= a.max.y + kGap;
    };
    mNearNodes.assign(mRanges.size(), {});
    for (std::size_t room = 0; room < areas.size(); ++room) {
        for (std::size_t i = 0; i < mNodes.size(); ++i) {
            if (isNear(areas[room], areas[std::size_t(mNodes[i].mRoom)])) {
                mNearNodes[room].push_back(i);
            }
        }
    }
}

void NavMesh::MergeNeighborNodes()
{
    for (std::size_t i = 0; i < mNodes.size(); ++i) {
        for (std::size_t edge = 0; mNodes[i].mIsValid && edge < mNodes[i].mVertices.size();) {
            edge = MergeAcrossEdge(i, edge) ? 0 : edge + 1; // a merged node has new edges
        }
    }
}

bool NavMesh::MergeAcrossEdge(std::size_t node, std::size_t edge)
{
    constexpr float kCoplanar = 0.996f;
    std::int32_t neighbour = mNodes[node].mLinks[edge].mNeighbour;
    int back = -1;
    if (neighbour == kNoNavNode) {
        std::tie(neighbour, back) = FindNeighborAcrossEdge(node, edge, 0);
    } else {
        const std::vector<NavMeshLink>& links = GetNode(neighbour).mLinks;
        const auto last = std::find_if(links.rbegin(), links.rend(), [node](const NavMeshLink& link) {
            return link.mNeighbour == std::int32_t(node);
        });
        back = int(links.rend() - last) - 1;
    }
    if (back < 0) {
        ReportMap("NavMesh::MergeNeighborNodes", 1224,
                  "Possible T-Junction, could not find polygon sharing an edge in",
                  BFSimScene::Get()->GetRoom(std::size_t(mNodes[node].mRoom))->GetName());
        return false;
    }
    NavMeshNode& other = mNodes[std::size_t(neighbour)];
    if (std::abs(mNodes[node].mNormal.Dot(other.mNormal)) > kCoplanar && mNodes[node].mRoom == other.mRoom &&
        TryMergeNodes(node, std::size_t(neighbour), edge, std::size_t(back))) {
        other.mIsValid = false;
        ReplaceNeighbor(neighbour, std::int32_t(node));
        return true;
    }
    mNodes[node].mLinks[edge].mNeighbour = neighbour;
    other.mLinks[std::size_t(back)].mNeighbour = std::int32_t(node);
    return false;
}

std::pair<std::int32_t, int> NavMesh::FindNeighborAcrossEdge(std::size_t node, std::size_t edge,
                                                             std::size_t first) const
{
    const BFVector3 &start = mNodes[node].mVertices[edge],
                    &end = mNodes[node].mVertices[mNodes[node].GetNext(edge)];
    for (const std::size_t i : GetNearNodes(node)) {
        const int shared =
            i >= first && i != node && mNodes[i].mIsValid ? mNodes[i].FindSharedEdge(end, start) : -1;
        if (shared >= 0) {
            return {std::int32_t(i), shared};
        }
    }
    return {kNoNavNode, -1};
}

bool NavMesh::TryMergeNodes(std::size_t node, std::size_t neighbour, std::size_t edge,
                            std::size_t neighbourEdge)
{
    if (mNodes[node].mVertices.size() + mNodes[neighbour].mVertices.size() - 2 > NavMeshNode::kMostVertices) {
        return false;
    }
    NavMeshNode merged = mNodes[node];
    merged.AbsorbNeighbor(mNodes[neighbour], edge, neighbourEdge);
    if (merged.IsDegenerate() || !merged.IsConvex()) {
        return false;
    }
    mNodes[node] = std::move(merged);
    return true;
}

void NavMesh::ReplaceNeighbor(std::int32_t old, std::int32_t replacement)
{
    for (const std::size_t i : GetNearNodes(std::size_t(replacement))) {
        for (NavMeshLink& link : mNodes[i].mLinks) {
            if (link.mNeighbour == old) {
                link.mNeighbour = replacement;
            }
        }
    }
}

void NavMesh::ComputeShapes()
{
    for (NavMeshNode& node : mNodes) {
        if (node.mIsValid) {
            node.ComputeBounds();
            node.ComputeCentroid();
        }
    }
}

void NavMesh::FixTJunctions()
{
    for (std::size_t i = 0; i < mNodes.size(); ++i) {
        for (std::size_t j = 0; mNodes[i].mIsValid && j < mNodes[i].mVertices.size(); ++j) {
            FixTJunction(i, mNodes[i].mVertices[j]);
        }
    }
}

// Turns a vertex in the middle of a neighbour's edge into a vertex of that neighbour too, so that both share
// whole edges.
void NavMesh::FixTJunction(std::size_t node, const BFVector3& vertex)
{
    for (const std::size_t i : GetNearNodes(node)) {
        NavMeshNode& other = mNodes[i];
        if (i == node || !other.mIsValid || !other.mBounds.Contains(vertex) || other.HasVertex(vertex) ||
            other.mVertices.size() == NavMeshNode::kMostVertices) {
            continue;
        }
        for (std::size_t edge = 0; edge < other.mVertices.size(); ++edge) {
            if (IsPointOnSegment(vertex, other.mVertices[edge], other.mVertices[other.GetNext(edge)])) {
                other.InsertVertex(other.GetNext(edge), vertex, other.mLinks[edge]);
                return;
            }
        }
    }
}

void NavMesh::BuildConnectionInfo()
{
    for (std::size_t i = 0; i < mNodes.size(); ++i) {
        for (std::size_t edge = 0; mNodes[i].mIsValid && edge < mNodes[i].mLinks.size(); ++edge) {
            if (mNodes[i].mLinks[edge].mNeighbour != kNoNavNode) {
                continue;
            }
            const auto [neighbour, back] = FindNeighborAcrossEdge(i, edge, i + 1);
            if (neighbour != kNoNavNode) {
                mNodes[i].mLinks[edge].mNeighbour = neighbour;
                mNodes[std::size_t(neighbour)].mLinks[std::size_t(back)].mNeighbour = std::int32_t(i);
            }
        }
    }
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        for (const BFSimLadder& ladder : room->mLadders) {
            ConnectLadder(*room, ladder);
        }
    }
}

void NavMesh::ConnectLadder(const BFSimRoom& room, const BFSimLadder& ladder)
{
    constexpr float kReach = 0.5f, kLowered = 0.25f; // second try, for ladders that end above the floor
    const char* const method = "NavMesh::BuildConnectionInfo";
    const BFVector2 middle = ladder.GetMiddle();
    const BFVector3 outwards = ladder.mPlane.normal * kReach;
    const auto at = [&](float height) { return BFVector3{middle.x, middle.y, height}; };
    const auto findNode = [this](const BFVector3& point) { return FindNode(point, FindFloorRoom(point)); };

    const BFVector3 foot = at(ladder.mBottom) + outwards;
    const std::int32_t bottom = findNode(foot);
    if (bottom == kNoNavNode) {
        ReportMap(method, 1080, "Could not find polygon at the bottom of the ladder in", room.GetName());
        return;
    }
    const int bottomEdge = GetNode(bottom).FindEdgeIntersected(at(ladder.mBottom), foot);
    if (bottomEdge < 0) {
        ReportMap(method, 1098, "FindEdgeIntersected returned false for", room.GetName(), "\n");
        return;
    }
    BFVector3 head = at(ladder.mTop);
    std::int32_t top = findNode(head - outwards);
    if (top == kNoNavNode) {
        head.z -= kLowered;
        top = findNode(head - outwards);
    }
    if (top == kNoNavNode) {
        ReportMap(method, 1121, "Could not find polygon at the top of the ladder in", room.GetName());
        return;
    }
    const int topEdge = GetNode(top).FindEdgeIntersected(head, head - outwards);
    if (topEdge < 0) {
        ReportMap(method, 1138, "FindEdgeIntersected returned false for", room.GetName());
        return;
    }
    mNodes[std::size_t(top)].mLinks[std::size_t(topEdge)] = {bottom, true};
    mNodes[std::size_t(bottom)].mLinks[std::size_t(bottomEdge)] = {top, true};
}

void NavMesh::Compact()
{
    std::vector<std::int32_t> places;
    std::int32_t count = 0;
    for (const NavMeshNode& node : mNodes) {
        places.push_back(node.mIsValid ? count++ : kNoNavNode);
    }
    std::erase_if(mNodes, [](const NavMeshNode& node) { return !node.mIsValid; });
    for (NavMeshNode& node : mNodes) {
        for (NavMeshLink& link : node.mLinks) {
            if (link.mNeighbour != kNoNavNode) {
                link.mNeighbour = places[std::size_t(link.mNeighbour)];
            }
        }
    }
    IndexRooms();
}

void NavMesh::BuildDebugLines()
{
    const BFVector3 kGreen = {0, 1, 0}, kRed = {1, 0, 0};
    mLinePoints.clear();
    mLineColours.clear();
    for (const NavMeshNode& node : mNodes) {
        for (std::size_t i = 0; node.mIsValid && i < node.mVertices.size(); ++i) {
            mLinePoints.insert(mLinePoints.end(), {node.mVertices[i], node.mVertices[node.GetNext(i)]});
            mLineColours.insert(mLineColours.end(), 2,
                                node.mLinks[i].mNeighbour == kNoNavNode ? kRed : kGreen);
        }
    }
}

void NavMesh::IndexRooms()
{
    mRanges.clear();
    for (std::size_t i = 0; i < mNodes.size(); ++i) {
        const auto room = std::size_t(mNodes[i].mRoom);
        if (room >= mRanges.size()) {
            mRanges.resize(room + 1, {0, 0});
        }
        auto& [first, end] = mRanges[room];
        first = end == 0 ? std::int32_t(i) : first;
        end = std::int32_t(i) + 1;
    }
}
