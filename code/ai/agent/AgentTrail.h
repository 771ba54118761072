#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstddef>

class BFSimRoom;

// The points where an agent has walked, newest first, for others to follow.
class AgentTrail {
public:
    struct Point {
        BFVector3 mPoint;
        BFSimRoom* mRoom = nullptr;
    };

    void Walk(const BFVector3& feet, BFSimRoom* room); // once per frame
    void Clear() { *this = {}; }
    void Add(const BFVector3& point, BFSimRoom* room); // becomes the oldest point
    std::size_t GetCount() const { return mCount; }
    const Point& Get(std::size_t index) const { return mPoints[index]; }

private:
    std::array<Point, 7> mPoints;
    std::size_t mCount = 0;
    float mGate = 0; // distance walked since the newest point
    BFVector3 mLast;
};

// Detects an agent that tries to move but makes no progress.
class StuckTimer {
public:
    // Returns true after a second without progress.
    bool Update(const BFVector3& position, float time, float frameTime, bool wantsToMove);
    void Reset() { *this = {}; }

    float mStuckTime = 0;

private:
    std::array<BFVector3, 10> mRecentPositions; // sampled every 0.1 s
    float mLastSampleTime = -1;
};
