#pragma once

#include "common/code/simcore/NavMeshNode.h"

#include <utility>

struct BFSimLadder;
class BFSimRoom;

// Problems that the last build found, for debugging a map.
struct NavMeshDebugPoints {
    static void Add(std::vector<BFVector3>& list, const BFVector3& point); // ignores duplicates

    std::vector<BFVector3> mDuplicates; // vertices that coincided when nodes were merged
    std::vector<BFVector3> mUnsnapped;  // vertices without a floor below
};
extern NavMeshDebugPoints gNavMeshDebugPoints;

// The navigation mesh: nodes linked across shared edges and by ladders. Nodes are identified by their index,
// which stays valid until the next map is loaded.
class NavMesh {
public:
    // Build covers all rooms of the current scene and needs its physics world. Compact and BuildDebugLines
    // must follow.
    void Build();
    void Compact();
    void BuildDebugLines();
    void Clear();
    void ReadBin(std::istream& in, std::size_t roomCount); // sets failbit if invalid
    void WriteBin(std::ostream& out) const;

    const std::vector<NavMeshNode>& GetNodes() const { return mNodes; }
    const NavMeshNode& GetNode(std::int32_t node) const { return mNodes[std::size_t(node)]; }

    // With kAnyRoom, the room whose floor is below the point is searched, or all if there is none.
    std::int32_t FindNodeContaining(const BFVector3& point, std::int32_t room) const;
    // For points outside the mesh. The output is a point just inside the node found. The extra node is
    // considered even if it is far away.
    std::int32_t FindNearestNodes(std::int32_t room, const BFVector3& point, BFVector3* output = nullptr,
                                  std::int32_t extraNode = kNoNavNode) const;
    // Returns points on the mesh unchanged, and moves others, for example beside furniture, just onto it.
    BFVector3 MoveOntoMesh(const BFVector3& point, std::int32_t room) const;
    // Whether a straight walk leaves the mesh or meets a ladder. The node may be the one at the start, if
    // known; it becomes the one where the walk ends, or kNoNavNode if the walk is blocked.
    bool IsSegmentBlocked(const BFVector3& start, const BFVector3& end, std::int32_t& node,
                          std::int32_t room) const;
    static bool IsStraightPathBlocked(const BFVector3& start, const BFVector3& end, std::int32_t& node,
                                      std::int32_t room); // uses the scene's mesh
    static bool IsPointOnSegment(const BFVector3& point, const BFVector3& a, const BFVector3& b);
    BFVector3 CastRayToBoundary(const BFVector3& start, const BFVector2& displacement,
                                std::int32_t node = kNoNavNode) const;

    std::vector<BFVector3> mLinePoints;  // two for each edge
    std::vector<BFVector3> mLineColours; // green with a neighbour, red without

private:
    std::int32_t FindNode(const BFVector3& point, std::int32_t room) const;
    static std::int32_t FindFloorRoom(const BFVector3& point);
    void BuildRawRepresentation();
    void FindNearNodes();
    const std::vector<std::size_t>& GetNearNodes(std::size_t node) const
    {
        return mNearNodes[std::size_t(mNodes[node].mRoom)];
    }
    void MergeNeighborNodes();
    bool MergeAcrossEdge(std::size_t node, std::size_t edge);
    std::pair<std::int32_t, int> FindNeighborAcrossEdge(std::size_t node, std::size_t edge,
                                                        std::size_t first) const;
    bool TryMergeNodes(std::size_t node, std::size_t neighbour, std::size_t edge, std::size_t neighbourEdge);
    void ReplaceNeighbor(std::int32_t old, std::int32_t replacement);
    void FixTJunctions();
    void FixTJunction(std::size_t node, const BFVector3& vertex);
    void BuildConnectionInfo();
    void ConnectLadder(const BFSimRoom& room, const BFSimLadder& ladder);
    void ComputeShapes();
    void IndexRooms();
    std::pair<std::int32_t, std::int32_t> GetRange(std::int32_t room) const;

    std::vector<NavMeshNode> mNodes;
    std::vector<std::pair<std::int32_t, std::int32_t>> mRanges; // first node and end for each room
    // Only while building: for each room, the nodes of all rooms that touch it or lie above or below it.
    std::vector<std::vector<std::size_t>> mNearNodes;
};
