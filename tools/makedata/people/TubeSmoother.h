#pragma once

#include "tools/makedata/people/Tubes.h"

// Computes the normals of what was added to a mesh last. A corner at a sharp edge is split.
class TubeSmoother {
public:
    TubeSmoother(SkinMesh& mesh, std::size_t firstCorner, std::size_t firstFace, float edge);
    void Smooth();

private:
    BFVector3 GetNormal(std::size_t corner, std::size_t face) const;
    int FindCorner(std::size_t corner, const BFVector3& normal, std::vector<int>& made);

    SkinMesh& mMesh;
    std::size_t mFirstCorner, mFirstFace;
    float mEdge; // cosine of the angle from which edges are sharp
    std::vector<std::vector<std::size_t>> mFacesAt;
    std::vector<BFVector3> mWays; // normal of each face, weighted by its area
};
