#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

#include <vector>

// Walks along the points of a path, with a rest now and then.
class TeamPathBehavior final : public BehaviorOf<BehaviorInfo{.type = 38, .classID = 130}> {
public:
    enum Course : std::int32_t { kOnce, kToAndFro, kRound };

    explicit TeamPathBehavior(std::vector<BFVector3> points = {}, Course course = kOnce)
        : mPoints(std::move(points)), mCourse(course)
    {
    }
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;
    bool AllowsRegroup() const override { return !mHoldMode; }

    int GetIndex() const { return mIndex; } // index of the next point; -1 at first

private:
    bool Advance(); // false at the end of the path
    void Rest(FireTeamAI& team);

    std::vector<BFVector3> mPoints;
    Course mCourse;
    int mIndex = -1, mStep = 1;
    bool mHoldMode = false;
    float mNextPauseTime = 10;
};
