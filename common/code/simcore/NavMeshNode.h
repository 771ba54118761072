#pragma once

#include "common/code/core/BFBox.h"

#include <cstdint>
#include <iosfwd>
#include <vector>

inline constexpr std::int32_t kNoNavNode = -1;
inline constexpr std::int32_t kAnyRoom = -1;

// What lies across an edge of a node.
struct NavMeshLink {
    std::int32_t mNeighbour = kNoNavNode;
    bool mIsLadder = false; // the neighbour is at the ladder's other end
};

// A walkable polygon. It is convex in the ground plane, so people can walk straight between any two of its
// points. Edge and link i lead from vertex i to the next one.
class NavMeshNode {
public:
    static constexpr std::size_t kMostVertices = 64;

    bool Contains(const BFVector3& point, std::int32_t room) const; // up to 0.3 above or below it
    // Stays away from the corners by 5% of the edge.
    BFVector3 ClosestEdgePoint(std::size_t edge, const BFVector3& point) const;
    std::size_t GetNext(std::size_t corner) const { return corner + 1 == mVertices.size() ? 0 : corner + 1; }

    // One step of a walk from node to node. If it moved but there is no next node, it has left the mesh.
    struct Step {
        enum Result { kStop, kMoved } result;
        std::int32_t next = kNoNavNode;
    };
    Step StepAlongSegment(BFVector2& position, const BFVector2& end) const;
    // Moves the position to where the displacement leaves the node, and returns it with its height. If the
    // displacement ends inside the node, the position stays unchanged.
    BFVector3 FindExitEdge(BFVector2& position, const BFVector2& displacement, std::int32_t& next) const;

    // For building the mesh. The Find functions return -1 if there is no such edge.
    void InitTriangle(const BFVector3& a, const BFVector3& b, const BFVector3& c, std::int32_t room);
    void SnapVerticesToFloor();
    void ComputeBounds();
    void ComputeCentroid();
    bool HasVertex(const BFVector3& point) const;
    int FindSharedEdge(const BFVector3& start, const BFVector3& end) const;
    int FindEdgeIntersected(const BFVector3& from, const BFVector3& to) const;
    void AbsorbNeighbor(const NavMeshNode& other, std::size_t edge, std::size_t otherEdge);
    void InsertVertex(std::size_t place, const BFVector3& vertex, const NavMeshLink& link);
    bool IsDegenerate() const;
    bool IsConvex() const;

    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    BFBox mBounds;
    std::int32_t mRoom = kAnyRoom; // its index in the scene
    bool mIsValid = true;          // false: another node has absorbed it
    BFVector3 mCentroid;           // average of the edges, weighted by length
    BFVector3 mNormal;
    std::vector<BFVector3> mVertices;
    std::vector<NavMeshLink> mLinks;

private:
    std::int32_t GetWalkableNeighbour(std::size_t edge) const;
};
