#include "tools/makedata/people/TubeSmoother.h"

#include <algorithm>

TubeSmoother::TubeSmoother(SkinMesh& mesh, std::size_t firstCorner, std::size_t firstFace, float edge)
    : mMesh(mesh), mFirstCorner(firstCorner), mFirstFace(firstFace), mEdge(edge),
      mFacesAt(mesh.corners.size() - firstCorner)
{
    for (std::size_t face = firstFace; face < mesh.faces.size(); ++face) {
        const auto at = [&](std::size_t i) {
            return mesh.corners[std::size_t(mesh.faces[face].corners[i])].position;
        };
        mWays.push_back((at(1) - at(0)).Cross(at(2) - at(0)));
        for (const int corner : mesh.faces[face].corners) {
            mFacesAt[std::size_t(corner) - firstCorner].push_back(face - firstFace);
        }
    }
}

void TubeSmoother::Smooth()
{
    for (std::size_t i = 0; i < mFacesAt.size(); ++i) {
        std::vector<int> made; // copies of the corner, one for each normal
        for (const std::size_t face : mFacesAt[i]) {
            const int corner = FindCorner(mFirstCorner + i, GetNormal(i, face), made);
            std::ranges::replace(mMesh.faces[mFirstFace + face].corners, int(mFirstCorner + i), corner);
        }
    }
}

int TubeSmoother::FindCorner(std::size_t corner, const BFVector3& normal, std::vector<int>& made)
{
    constexpr float kSame = 0.999f;
    const auto same = std::ranges::find_if(
        made, [&](int other) { return mMesh.corners[std::size_t(other)].normal.Dot(normal) > kSame; });
    if (same != made.end()) {
        return *same;
    }
    made.push_back(made.empty() ? int(corner) : int(mMesh.corners.size()));
    if (made.size() > 1) {
        mMesh.corners.push_back(SkinCorner(mMesh.corners[corner]));
    }
    mMesh.corners[std::size_t(made.back())].normal = normal;
    return made.back();
}

BFVector3 TubeSmoother::GetNormal(std::size_t corner, std::size_t face) const
{
    const BFVector3 own = mWays[face].GetNormalized();
    BFVector3 sum;
    for (const std::size_t other : mFacesAt[corner]) {
        if (own.Dot(mWays[other].GetNormalized()) > mEdge) {
            sum += mWays[other];
        }
    }
    return (sum.IsZero() ? BFVector3(0, 0, 1) : sum).GetNormalized();
}
