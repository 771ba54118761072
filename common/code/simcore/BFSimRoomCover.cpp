#include "common/code/core/BFIntersect.h"
#include "common/code/simcore/BFSimRoom.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr float kSameHeight = 0.5f;
constexpr float kTooClose = 1.5f; // least distance from a threat

BFVector3 OnFloor(const BFVector3& v)
{
    return {v.x, v.y, 0};
}

} // namespace

bool BFSimRoom::IsUsable(const BFSimCoverPoint& point, const BFVector3* threat) const
{
    return !point.mIsOccupied && (!threat || point.IsPointInArc(*threat));
}

BFSimCoverPoint* BFSimRoom::GetCoverPoint(std::size_t index)
{
    return index < mCoverPoints.size() ? &mCoverPoints[index] : nullptr;
}

BFSimCoverPoint* BFSimRoom::FindCoverPointAt(const BFVector3& point)
{
    const auto found = std::ranges::find(mCoverPoints, point, &BFSimCoverPoint::mPosition);
    return found == mCoverPoints.end() ? nullptr : &*found;
}

BFSimCoverPoint* BFSimRoom::FindClosestCover(const BFVector3& point)
{
    BFSimCoverPoint* best = nullptr;
    float least = 1e7f;
    for (BFSimCoverPoint& cover : mCoverPoints) {
        const float distance = BFVector3::DistanceSquared(cover.mPosition, point);
        if (IsUsable(cover, nullptr) && std::abs(cover.mPosition.z - point.z) <= kSameHeight &&
            distance < least) {
            best = &cover;
            least = distance;
        }
    }
    return best;
}

BFSimCoverPoint* BFSimRoom::FindNearestCover(const BFVector3& point, const BFVector3* threat, float radius)
{
    BFSimCoverPoint* best = nullptr;
    float least = radius * radius;
    for (BFSimCoverPoint& cover : mCoverPoints) {
        const float distance = BFVector3::DistanceSquared(cover.mPosition, point);
        if (distance < least && IsUsable(cover, threat) &&
            (!threat || BFVector3::DistanceSquared(cover.mPosition, *threat) > kTooClose * kTooClose)) {
            best = &cover;
            least = distance;
        }
    }
    return best;
}

BFSimCoverPoint* BFSimRoom::FindCoverAgainst(const BFVector3& seeker, const BFVector3& threat, float radius,
                                             float minDistance)
{
    const LineSegment way = {OnFloor(seeker), OnFloor(threat)};
    BFSimCoverPoint* best = nullptr;
    float leastSum = std::numeric_limits<float>::max(), nearest = leastSum;
    for (BFSimCoverPoint& cover : mCoverPoints) {
        const BFVector3 place = OnFloor(cover.mPosition);
        const float toSeeker = BFVector3::DistanceSquared(place, way.start);
        const float toWay = PointSegmentDistanceSquared(way, place);
        const float whole = BFVector3::DistanceSquared(cover.mPosition, seeker);
        const bool isCandidate =
            IsUsable(cover, &threat) && whole < nearest && toWay < radius * radius &&
            BFVector3::DistanceSquared(cover.mPosition, threat) > kTooClose * kTooClose &&
            toSeeker > minDistance * minDistance &&
            BFVector3::DistanceSquared(place, way.end) > minDistance * minDistance;
        if (isCandidate && toWay + toSeeker < leastSum) {
            best = &cover;
            leastSum = toWay + toSeeker;
            nearest = whole;
        }
    }
    return best;
}

void BFSimRoom::CollectCover(const BFVector3& point, const BFVector3* threat, float radius, std::size_t limit,
                             std::vector<FoundCover>& found)
{
    for (BFSimCoverPoint& cover : mCoverPoints) {
        if (found.size() >= limit) {
            return;
        }
        if (IsUsable(cover, threat) &&
            BFVector3::DistanceSquared(cover.mPosition, point) <= radius * radius) {
            found.push_back({this, &cover});
        }
    }
}

std::vector<BFSimCoverPoint*> BFSimRoom::CollectCoverInRange(const BFVector3& point, float radius,
                                                             float height, std::size_t limit)
{
    std::vector<BFSimCoverPoint*> found;
    for (BFSimCoverPoint& cover : mCoverPoints | std::views::reverse) {
        if (found.size() < limit && IsUsable(cover, nullptr) &&
            std::abs(cover.mPosition.z - point.z) < height &&
            BFVector3::DistanceSquared(cover.mPosition, point) <= radius * radius) {
            found.push_back(&cover);
        }
    }
    return found;
}

int BFSimRoom::ScoreCover(const BFVector3& point, std::span<const BFVector3> threats, float radius,
                          BFCoverList& best)
{
    int entered = 0;
    for (BFSimCoverPoint& cover : mCoverPoints) {
        const float distance = BFVector3::DistanceSquared(cover.mPosition, point);
        if (!IsUsable(cover, nullptr) || std::abs(cover.mPosition.z - point.z) > kSameHeight ||
            distance >= radius * radius) {
            continue;
        }
        const auto held = std::ranges::count_if(
            threats, [&cover](const BFVector3& threat) { return cover.IsPointInArc(threat); });
        const float wayCounts = cover.mValue != 0 ? 1 : 0.5f;
        if (held > 0 && best.Add(cover, float(held) - distance / (radius * radius) * wayCounts)) {
            ++entered;
        }
    }
    return entered;
}
