#pragma once

#include "common/code/core/BFVector4.h"

#include <optional>
#include <vector>

class SimHuman;

// The way of something that somebody throws, until it hits something or its time is over.
class ThrowPath {
public:
    ThrowPath(const SimHuman& thrower, const BFVector3& start, const BFVector3& velocity, float time);

    bool HasHit() const { return mHasHit; }
    BFVector3 GetEnd() const { return mPoints.back().XYZ(); }
    // The last value is the length of the way there, or the part of it to a hit.
    const std::vector<BFVector4>& GetPoints() const { return mPoints; }

    struct Solution {
        BFVector3 velocity;
        BFVector3 landing, rest; // from where it slides, and where it lies if it meets nobody
        BFVector3 past;          // where it lies if it also just misses what else is there
    };
    // How it comes to rest near a place when it leaves his hand where that is now: rather high than fast, as
    // it then lies where it falls. Nothing when there is no free way.
    static std::optional<Solution> FindThrow(const SimHuman& thrower, const BFVector3& target,
                                             float tolerance);
    // The same from where his hand will be; whoever stands in the way now may have gone by then.
    static std::optional<Solution> FindThrow(const SimHuman& thrower, const BFVector3& hand,
                                             const BFVector3& target, float tolerance, bool pastPeople);

    // Who stands at the target may be meant.
    bool MeetsSomebody(const SimHuman& thrower, const BFVector3& target) const;

private:
    std::vector<BFVector4> mPoints;
    bool mHasHit = false;
};
