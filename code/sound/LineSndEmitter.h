#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/sound/SndEmitterRef.h"

#include <functional>
#include <vector>

struct SoundPoint;

// A sound along a line, such as a brook. It is heard from the points nearest to the listener.
class LineSndEmitter {
public:
    explicit LineSndEmitter(std::vector<BFVector3> points)
        : mPoints(std::move(points)), mSegments(mPoints.size() - 1)
    {
    }

    // For sounds of a bank: repeats the event on the two nearest segments.
    void Update(const BFVector3& listener, std::int32_t event);
    // For streams, which use one emitter for the whole line.
    BFVector3 GetNearestPoint(const BFVector3& listener) const;

private:
    LineSegment GetSegment(std::size_t index) const { return {mPoints[index], mPoints[index + 1]}; }
    BFVector3 KeepFromEnds(std::size_t index, const BFVector3& point) const;

    std::vector<BFVector3> mPoints;
    std::vector<SndEmitterRef> mSegments;
};
