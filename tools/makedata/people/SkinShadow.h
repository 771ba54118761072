#pragma once

#include "tools/makedata/people/Tubes.h"

// Ambient occlusion on a body: beside pouches, below a vest and in the armpits.
class SkinShadow {
public:
    explicit SkinShadow(const SkinMesh& mesh);

    float GetOpen(const BFVector3& place, const BFVector3& normal) const; // 1: not occluded

private:
    struct Triangle {
        BFVector3 corner, first, second; // the edges start at the corner
        bool isNearby;                   // missing in other models, which keep its faint shadow
    };

    std::size_t GetCell(const BFVector3& place) const;
    float GetDistance(const BFVector3& from, const BFVector3& way) const; // ends at the nearest obstacle

    std::vector<Triangle> mTriangles;
    std::vector<std::vector<std::uint32_t>> mCells; // triangle numbers by cell
    BFVector3 mFrom;
    std::array<int, 3> mCounts{};
};
