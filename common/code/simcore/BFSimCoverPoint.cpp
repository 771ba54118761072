#include "common/code/simcore/BFSimCoverPoint.h"

#include <algorithm>
#include <cmath>
#include <numbers>

bool BFSimCoverPoint::IsPointInArc(const BFVector3& point) const
{
    const BFVector2 offset = (point - mPosition).XY();
    return mEdges[0].Cross(offset) < 0 && mEdges[1].Cross(offset) > 0;
}

BFSimCoverPoint* BFSimCoverPoint::PickBetter(BFSimCoverPoint* a, BFSimCoverPoint* b, const BFVector3* threat)
{
    if (!a || !b) {
        return a ? a : b;
    }
    const auto score = [threat](const BFSimCoverPoint& point) {
        return (point.mValue != 0 ? 30 : 0) + (threat && point.IsPointInArc(*threat) ? 50 : 0);
    };
    const int first = score(*a) + (a->mValue == 0 && b->mValue == 0 ? 15 : 0);
    return score(*b) > first ? b : a;
}

std::array<BFVector2, 2> ArcFromAngle(float angle, float halfWidth)
{
    const float half = std::min(halfWidth, std::numbers::pi_v<float>);
    const auto direction = [](float heading) { return BFVector2{std::cos(heading), std::sin(heading)}; };
    return {direction(angle + half), direction(angle - half)};
}

bool BFCoverList::Add(BFSimCoverPoint& point, float score)
{
    if (mEntries.size() == kMost) {
        if (score <= mEntries.back().score) {
            return false;
        }
        mEntries.pop_back();
    }
    mEntries.push_back({&point, score});
    Sort();
    return true;
}

void BFCoverList::Sort()
{
    std::ranges::stable_sort(mEntries, std::greater(), &Entry::score);
}
