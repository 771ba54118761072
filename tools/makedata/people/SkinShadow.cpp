#include "tools/makedata/people/SkinShadow.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kCell = 0.05f, kReach = 0.14f; // nothing further away counts

// Enough directions for smooth shadows. They are denser straight ahead, where more light comes from.
std::vector<BFVector3> MakeWays()
{
    constexpr int kCount = 28;
    std::vector<BFVector3> ways;
    for (int i = 0; i < kCount; ++i) {
        const float part = (float(i) + 0.5f) / kCount, angle = 2.39996f * float(i);
        const float aside = std::sqrt(part);
        ways.push_back({aside * std::cos(angle), aside * std::sin(angle), std::sqrt(1 - part)});
    }
    return ways;
}

} // namespace

SkinShadow::SkinShadow(const SkinMesh& mesh)
{
    BFVector3 to = mFrom = mesh.corners.empty() ? BFVector3() : mesh.corners[0].position;
    for (const SkinCorner& corner : mesh.corners) {
        const BFVector3& at = corner.position;
        mFrom = {std::min(mFrom.x, at.x), std::min(mFrom.y, at.y), std::min(mFrom.z, at.z)};
        to = {std::max(to.x, at.x), std::max(to.y, at.y), std::max(to.z, at.z)};
    }
    mFrom -= BFVector3(kReach, kReach, kReach);
    const BFVector3 size = to - mFrom + BFVector3(kReach, kReach, kReach);
    mCounts = {int(size.x / kCell) + 1, int(size.y / kCell) + 1, int(size.z / kCell) + 1};
    mCells.resize(std::size_t(mCounts[0] * mCounts[1] * mCounts[2]));
    for (const SkinFace& face : mesh.faces) {
        const auto at = [&](std::size_t i) { return mesh.corners[std::size_t(face.corners[i])].position; };
        const Triangle triangle = {at(0), at(1) - at(0), at(2) - at(0), face.tube->mIsNearby};
        const auto number = std::uint32_t(mTriangles.size());
        mTriangles.push_back(triangle);
        const float longest = std::max({triangle.first.Length(), triangle.second.Length(), kCell});
        const int steps = int(std::ceil(2 * longest / kCell)); // dense enough to miss no cell
        for (int i = 0; i <= steps; ++i) {
            for (int j = 0; i + j <= steps; ++j) {
                std::vector<std::uint32_t>& cell =
                    mCells[GetCell(at(0) + float(i) / float(steps) * triangle.first +
                                   float(j) / float(steps) * triangle.second)];
                if (cell.empty() || cell.back() != number) {
                    cell.push_back(number);
                }
            }
        }
    }
}

std::size_t SkinShadow::GetCell(const BFVector3& place) const
{
    const BFVector3 at = (place - mFrom) / kCell;
    const int x = std::clamp(int(at.x), 0, mCounts[0] - 1), y = std::clamp(int(at.y), 0, mCounts[1] - 1),
              z = std::clamp(int(at.z), 0, mCounts[2] - 1);
    return std::size_t((z * mCounts[1] + y) * mCounts[0] + x);
}

float SkinShadow::GetDistance(const BFVector3& from, const BFVector3& way) const
{
    constexpr float kFaint = 0.6f; // lightens the shadow of what only the nearest model has
    float nearest = kReach;
    std::size_t before = mCells.size();
    for (float along = 0; along < nearest; along += kCell / 2) {
        const std::size_t cell = GetCell(from + along * way);
        if (cell == before) {
            continue;
        }
        before = cell;
        for (const std::uint32_t number : mCells[cell]) {
            const Triangle& triangle = mTriangles[number];
            const BFVector3 across = way.Cross(triangle.second), gap = from - triangle.corner;
            const float size = triangle.first.Dot(across);
            const float u = gap.Dot(across) / size;
            if (u < 0 || u > 1) { // true for most triangles
                continue;
            }
            const BFVector3 turned = gap.Cross(triangle.first);
            const float v = way.Dot(turned) / size, distance = triangle.second.Dot(turned) / size;
            if (v >= 0 && u + v <= 1 && distance > 0) {
                nearest = std::min(nearest, std::lerp(distance, kReach, triangle.isNearby ? kFaint : 0));
            }
        }
    }
    return nearest;
}

float SkinShadow::GetOpen(const BFVector3& place, const BFVector3& normal) const
{
    constexpr float kOff = 0.004f; // keeps the surface from shading itself
    static const std::vector<BFVector3> kWays = MakeWays();
    const BFVector3 side = normal.Cross(std::abs(normal.z) < 0.9f ? BFVector3(0, 0, 1) : BFVector3(1, 0, 0))
                               .GetNormalized(),
                    other = normal.Cross(side);
    float open = 0;
    for (const BFVector3& way : kWays) {
        open += GetDistance(place + kOff * normal, way.x * side + way.y * other + way.z * normal);
    }
    return open / (kReach * float(kWays.size()));
}
