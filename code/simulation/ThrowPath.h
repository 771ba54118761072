#pragma once

#include "common/code/core/BFVector4.h"

#include <optional>
#include <vector>

class SimHuman;

// The path of a thrown object until it hits something or its time runs out.
class ThrowPath {
public:
    ThrowPath(const SimHuman& thrower, const BFVector3& start, const BFVector3& velocity, float time);

    bool HasHit() const { return mHasHit; }
    BFVector3 GetEnd() const { return mPoints.back().XYZ(); }
    // w is the distance from the previous point or, at a hit, the completed fraction of the step.
    const std::vector<BFVector4>& GetPoints() const { return mPoints; }

    struct Solution {
        BFVector3 velocity;
        BFVector3 landing, rest; // where it starts to slide, and where it stops if no person is in the way
        BFVector3 past;          // where it would stop without any obstacles
    };
    // Finds a throw from the current position of the hand that comes to rest near the target. High throws are
    // preferred to fast ones, as they hardly slide. Empty if there is no clear path.
    static std::optional<Solution> FindThrow(const SimHuman& thrower, const BFVector3& target,
                                             float tolerance);
    // As above, but from a given hand position. With pastPeople, people don't block the path: they may move.
    static std::optional<Solution> FindThrow(const SimHuman& thrower, const BFVector3& hand,
                                             const BFVector3& target, float tolerance, bool pastPeople);

    // Ignores people close to the target, as the throw may be aimed at them.
    bool MeetsSomebody(const SimHuman& thrower, const BFVector3& target) const;

private:
    std::vector<BFVector4> mPoints;
    bool mHasHit = false;
};
