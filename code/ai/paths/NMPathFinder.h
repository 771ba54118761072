#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BehaviorList;
class NavMesh;
struct BFSimLadder;

struct DangerArea { // paths avoid it if they can
    BFVector3 mCentre;
    float mRadius = 1;
};

// Finds paths over the navigation mesh and turns them into behaviours that walk and climb them.
class NMPathFinder {
public:
    static constexpr float kNoWay = -1;

    struct Place {
        BFVector3 point;
        std::int32_t room;
        std::int32_t node = -1; // -1: not known yet
    };

    explicit NMPathFinder(const NavMesh& mesh) : mMesh(mesh) {}

    // Returns the cost of the path (its length, and more through danger areas), or kNoWay. The path replaces
    // the contents of the list, which may be null.
    float FindPath(Place start, Place goal, BehaviorList* way, bool facesTarget = true);
    bool CanWalkStraight(const BFVector3& from, const BFVector3& to, std::int32_t node) const;
    bool CanWalkStraightFrom(std::int32_t room, const BFVector3& from, const BFVector3& to) const;

    std::int32_t mAvoidRoom = -1;
    const std::vector<DangerArea>* mDangers = nullptr;

    static float sDangerWeight;

private:
    struct Corner {
        BFVector3 point;
        std::int32_t node;
        BFSimLadder* ladder = nullptr; // the path climbs it from here
    };

    bool PutOntoMesh(Place& place) const; // true if the point was off the mesh
    bool Search(const Place& start, const Place& goal) const;
    std::vector<Corner> Straighten(const Place& start, const Place& goal) const; // goal first
    bool AddLadder(std::vector<Corner>& corners, const Corner& last, std::int32_t node,
                   std::size_t edge) const;
    float GetLegCost(const BFVector3& from, const BFVector3& to) const;

    const NavMesh& mMesh;
};
