#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/sound/SndEmitterRef.h"

#include <functional>
#include <vector>

struct SoundPoint;

// A sound along a line, such as a brook: heard from the points of it that are nearest to the listener.
class LineSndEmitter {
public:
    explicit LineSndEmitter(std::vector<BFVector3> points)
        : mPoints(std::move(points)), mSegments(mPoints.size() - 1)
    {
    }

    // Of a bank: the two nearest segments sound. The event starts again whenever it has ended.
    void Update(const BFVector3& listener, std::int32_t event);
    // Of a stream there is one for the whole line.
    BFVector3 GetNearestPoint(const BFVector3& listener) const;

private:
    LineSegment GetSegment(std::size_t index) const { return {mPoints[index], mPoints[index + 1]}; }
    BFVector3 KeepFromEnds(std::size_t index, const BFVector3& point) const;

    std::vector<BFVector3> mPoints;
    std::vector<SndEmitterRef> mSegments;
};
