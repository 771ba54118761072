#include "tools/makedata/people/TubeMelter.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace {

using PlaceKey = std::array<float, 3>;
PlaceKey GetKey(const BFVector3& place)
{
    return {place.x, place.y, place.z};
}

// Barycentric coordinates of the point in a triangle that is nearest to "at".
std::array<float, 3> FindInTriangle(const BFVector3& at, const std::array<BFVector3, 3>& corners)
{
    const BFVector3 first = corners[1] - corners[0], second = corners[2] - corners[0], gap = at - corners[0];
    const float a = first.Dot(first), b = first.Dot(second), c = second.Dot(second), d = first.Dot(gap),
                e = second.Dot(gap), size = std::max(a * c - b * b, 1e-12f);
    const float u = (c * d - b * e) / size, v = (a * e - b * d) / size;
    if (u >= 0 && v >= 0 && u + v <= 1) {
        return {1 - u - v, u, v};
    }
    std::array<float, 3> best{1, 0, 0};
    float least = 1e6f;
    for (std::size_t i = 0; i < 3; ++i) { // outside the triangle: the nearest point on an edge
        const std::size_t next = (i + 1) % 3;
        const BFVector3 edge = corners[next] - corners[i];
        const float part =
            std::clamp((at - corners[i]).Dot(edge) / std::max(edge.LengthSquared(), 1e-12f), 0.0f, 1.0f);
        const float distance = BFVector3::DistanceSquared(corners[i] + part * edge, at);
        if (distance < least) {
            least = distance;
            best = {};
            best[i] = 1 - part;
            best[next] = part;
        }
    }
    return best;
}

} // namespace

TubeMelter::Touch TubeMelter::FindNearest(const Part& part, const BFVector3& place) const
{
    Touch touch;
    for (std::size_t f = part.firstFace; f < part.lastFace; ++f) {
        std::array<const SkinCorner*, 3> corners;
        std::ranges::transform(mMesh.faces[f].corners, corners.begin(),
                               [this](int corner) { return &mMesh.corners[std::size_t(corner)]; });
        const std::array<float, 3> shares =
            FindInTriangle(place, {corners[0]->position, corners[1]->position, corners[2]->position});
        BFVector3 nearest, normal;
        for (std::size_t i = 0; i < 3; ++i) {
            nearest += shares[i] * corners[i]->position;
            normal += shares[i] * corners[i]->normal;
        }
        const float distance = BFVector3::Distance(nearest, place);
        if (distance < std::abs(touch.distance)) {
            const auto most = std::size_t(std::ranges::max_element(shares) - shares.begin());
            touch = {(place - nearest).Dot(normal) < 0 ? -distance : distance, normal.GetNormalized(),
                     corners[most]->bones[0]};
        }
    }
    return touch;
}

void TubeMelter::MeltCorner(SkinCorner& corner, const BFVector3& out, const Touch& touch, float reach) const
{
    const float near = 1 - std::abs(touch.distance) / reach;
    if (near <= 0) {
        return;
    }
    const float share = (1 + touch.distance / reach) / 2; // weight of its own tube
    const BFVector3 way = share * out + (1 - share) * touch.normal;
    corner.position += near * near * reach / 4 / std::max(way.LengthSquared(), 0.4f) * way;
    corner.normal = (share * corner.normal + (1 - share) * touch.normal).GetNormalized();
    if (share < corner.share && touch.bone != corner.bones[0]) {
        corner.bones[1] = touch.bone;
        corner.share = std::max(share, 0.5f);
    }
}

void TubeMelter::Melt()
{
    const std::vector<SkinCorner> before = mMesh.corners;
    std::vector<SkinCorner> after = before;
    for (const Part& part : mParts) {
        std::set<int> corners;
        for (std::size_t f = part.firstFace; f < part.lastFace; ++f) {
            corners.insert(mMesh.faces[f].corners.begin(), mMesh.faces[f].corners.end());
        }
        std::map<PlaceKey, BFVector3> outs; // at an edge there are several corners, which must stay together
        for (const int corner : corners) {
            outs[GetKey(before[std::size_t(corner)].position)] += before[std::size_t(corner)].normal;
        }
        for (auto& [place, out] : outs) {
            out.Normalize();
        }
        for (const Part& other : mParts) {
            const float reach = std::min(part.tube->mMelts, other.tube->mMelts);
            if (reach == 0 || other.tube == part.tube || other.tube->mCloth != part.tube->mCloth) {
                continue;
            }
            for (const int corner : corners) {
                const BFVector3& place = before[std::size_t(corner)].position;
                MeltCorner(after[std::size_t(corner)], outs.at(GetKey(place)), FindNearest(other, place),
                           reach);
            }
        }
    }
    mMesh.corners = std::move(after);
}
