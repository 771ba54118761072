#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "common/code/core/BFVector3.h"

class BFSimRoom;
class SimDoor;

// Walks to a point: requests a path and follows its legs. Each leg is a LocationBehavior too, but walks
// straight.
class LocationBehavior
    : public BehaviorOf<BehaviorInfo{.type = 1, .classID = 109, .answers = BehaviorInfo::kRegroups}> {
public:
    static constexpr int kOwnPace = 0; // keeps the agent's pace

    // Returns null and logs an error if the point is in no room.
    static BFRef<LocationBehavior> To(const BFVector3& point, int pace = kOwnPace);
    static BFRef<LocationBehavior> Leg(const BFVector3& point, BFSimRoom* room, bool facesTarget);

    bool SetLocation(const BFVector3& point);
    void SetLocationAndRoom(const BFVector3& point, BFSimRoom* room);
    void ResetPath(); // requests a new path
    const BFVector3& GetTarget() const { return mTarget; }
    void AddDetour(const BFVector3& point, BFSimRoom* room); // goes there first, then on to the target
    bool IsDetour() const { return mIsDetour; }
    bool HasDetour() const { return !mSubList.IsEmpty(); }
    // Called while a person blocks the way. Returns true if it requests a new path. Gives up after a while.
    bool NoteBlocked(const BFVector3& position, const BFVector3& blocker);
    bool TriesOtherSide() const; // past the blocker, as the nearer side has failed
    // Called when the agent is stuck and going round people doesn't help. Requests a new path, or gives up
    // after several that end short of the target, which may lie inside furniture.
    void NoteStuck();

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

    float mArriveRadius = 0.38f;
    int mPace = kOwnPace;
    bool mFaceTarget = true; // turns to the target before setting off
    std::int32_t mAvoidRoomId = -1;

private:
    void Start(HumanAI& agent);
    bool HasArrived(HumanAI& agent);
    bool RequestPath(HumanAI& agent);
    void ReportNoPath(const HumanAI& agent) const;
    bool CanOpenDoor(const HumanAI& agent) const;
    bool StopsAtDoor(HumanAI& agent); // opens it, or goes round an open one
    void PassLeaf(const HumanAI& agent, const SimDoor& door);
    void StepTowardTarget(HumanAI& agent);
    void SavePace(const HumanAI& agent);

    BFVector3 mTarget;
    BFSimRoom* mTargetRoom = nullptr;
    bool mDirect = false;   // a single leg of a path
    bool mIsDetour = false; // round an open door or a standing person
    bool mGivesUp = false;
    int mTimesStuckAtEnd = 0; // after the last leg of a path
    BFVector3 mBlockedAt;
    float mBlockedSince = -1;
    bool mTriesOtherWay = false;       // a new path was requested at mBlockedSince
    std::vector<DangerArea> mBlockers; // the path avoids them
    bool mStarted = false, mPathPending = false, mPathFailed = false;
    float mFailTimer = 0;
    int mSavedPace = kOwnPace;      // the agent's own pace, restored at the end
    bool mApproachSlowdown = false; // walks the last steps
    HumanAI* mAgent = nullptr;      // its mCurrentLocation points here
};
