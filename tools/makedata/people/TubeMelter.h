#pragma once

#include "tools/makedata/people/Tubes.h"

#include <span>

// Where a sleeve comes out of a shirt and a leg out of the hips there is no edge: both give way to a smooth
// surface, and follow each other's bones there.
class TubeMelter {
public:
    struct Part { // the faces of one tube, on one side of the body
        const Tube* tube;
        std::size_t firstFace, lastFace; // without the latter
    };

    TubeMelter(SkinMesh& mesh, std::span<const Part> parts) : mMesh(mesh), mParts(parts) {}
    void Melt();

private:
    struct Touch {             // what of another tube is nearest
        float distance = 1e6f; // below 0: inside
        BFVector3 normal;
        int bone = 0;
    };
    Touch FindNearest(const Part& part, const BFVector3& place) const;
    // "out" is the way from its tube there.
    void MeltCorner(SkinCorner& corner, const BFVector3& out, const Touch& touch, float reach) const;

    SkinMesh& mMesh;
    std::span<const Part> mParts;
};
