#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstddef>

class BFSimRoom;

// Where an agent has walked: others follow in his steps. Newest first.
class AgentTrail {
public:
    struct Point {
        BFVector3 mPoint;
        BFSimRoom* mRoom = nullptr;
    };

    void Walk(const BFVector3& feet, BFSimRoom* room); // once a frame
    void Clear() { *this = {}; }
    void Add(const BFVector3& point, BFSimRoom* room); // older than all
    std::size_t GetCount() const { return mCount; }
    const Point& Get(std::size_t index) const { return mPoints[index]; }

private:
    std::array<Point, 7> mPoints;
    std::size_t mCount = 0;
    float mGate = 0; // how far he has walked since the newest point
    BFVector3 mLast;
};

// Notices that somebody who wants to move does not get on.
class StuckTimer {
public:
    // True once a second of that has passed.
    bool Update(const BFVector3& position, float time, float frameTime, bool wantsToMove);
    void Reset() { *this = {}; }

    float mStuckTime = 0;

private:
    std::array<BFVector3, 10> mRecentPositions; // a tenth of a second apart
    float mLastSampleTime = -1;
};
