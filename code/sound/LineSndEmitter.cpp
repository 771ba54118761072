#include "code/sound/LineSndEmitter.h"

#include "common/code/sound/SndEmitter.h"

#include <algorithm>

BFVector3 LineSndEmitter::GetNearestPoint(const BFVector3& listener) const
{
    BFVector3 nearest = mPoints.front();
    for (std::size_t i = 0; i < mSegments.size(); ++i) {
        const BFVector3 point = ClosestPointOnSegment(GetSegment(i), listener);
        if (BFVector3::DistanceSquared(point, listener) < BFVector3::DistanceSquared(nearest, listener)) {
            nearest = point;
        }
    }
    return nearest;
}

// Keeps the sounds of two adjoining segments apart, so that they don't play at the same place.
BFVector3 LineSndEmitter::KeepFromEnds(std::size_t index, const BFVector3& point) const
{
    constexpr float kApart = 5;
    const auto [start, end] = GetSegment(index);
    const float length = BFVector3::Distance(start, end);
    const BFVector3 direction = (end - start).GetNormalized();
    return mSegments.size() < 2                         ? point
           : BFVector3::Distance(point, start) < kApart ? start + direction * kApart
           : BFVector3::Distance(point, end) < kApart   ? start + direction * (length - kApart)
                                                        : point;
}

void LineSndEmitter::Update(const BFVector3& listener, std::int32_t event)
{
    std::vector<float> distances;
    for (std::size_t i = 0; i < mSegments.size(); ++i) {
        distances.push_back(PointSegmentDistanceSquared(GetSegment(i), listener));
    }
    std::vector<float> sorted = distances;
    std::ranges::sort(sorted);
    const float farthest = sorted[std::min<std::size_t>(1, sorted.size() - 1)];
    for (std::size_t i = 0; i < mSegments.size(); ++i) {
        SndEmitterRef& emitter = mSegments[i];
        const BFVector3 point = KeepFromEnds(i, ClosestPointOnSegment(GetSegment(i), listener));
        if (distances[i] > farthest) {
            emitter.Release();
        } else if (!emitter) {
            emitter.Play(event, point);
        } else if (emitter->IsActive() || emitter->HasFlags(SndEmitter::kInaudible)) {
            emitter->SetPosition(point);
        } else {
            emitter->Play();
        }
    }
}
