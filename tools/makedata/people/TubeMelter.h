#pragma once

#include "tools/makedata/people/Tubes.h"

#include <span>

// Blends tubes where they meet, as sleeves and shirt or legs and hips do: instead of an edge there is a
// smooth surface, which follows the bones of both.
class TubeMelter {
public:
    struct Part { // the faces of one tube, on one side of the body
        const Tube* tube;
        std::size_t firstFace, lastFace; // lastFace is excluded
    };

    TubeMelter(SkinMesh& mesh, std::span<const Part> parts) : mMesh(mesh), mParts(parts) {}
    void Melt();

private:
    struct Touch {             // the nearest point of another tube
        float distance = 1e6f; // negative inside
        BFVector3 normal;
        int bone = 0;
    };
    Touch FindNearest(const Part& part, const BFVector3& place) const;
    // "out" is the outward direction from the corner's own tube.
    void MeltCorner(SkinCorner& corner, const BFVector3& out, const Touch& touch, float reach) const;

    SkinMesh& mMesh;
    std::span<const Part> mParts;
};
