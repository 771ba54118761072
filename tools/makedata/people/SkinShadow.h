#pragma once

#include "tools/makedata/people/Tubes.h"

// How much of what is around it a place on somebody sees: little beside pouches, below a vest and in an
// armpit.
class SkinShadow {
public:
    explicit SkinShadow(const SkinMesh& mesh);

    float GetOpen(const BFVector3& place, const BFVector3& normal) const; // 1: all

private:
    struct Triangle {
        BFVector3 corner, first, second; // its edges from there
        bool isNearby;                   // left out of other models, where the shadow stays
    };

    std::size_t GetCell(const BFVector3& place) const;
    float GetDistance(const BFVector3& from, const BFVector3& way) const; // of what is in the way

    std::vector<Triangle> mTriangles;
    std::vector<std::vector<std::uint32_t>> mCells; // the triangles near each
    BFVector3 mFrom;
    std::array<int, 3> mCounts{};
};
