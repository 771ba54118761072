#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "common/code/core/BFVector3.h"

class BFSimRoom;
class SimDoor;

// Walks to a point: asks for a way and follows its legs, each of which is such a behaviour too, but walks
// straight.
class LocationBehavior
    : public BehaviorOf<BehaviorInfo{.type = 1, .classID = 109, .answers = BehaviorInfo::kRegroups}> {
public:
    static constexpr int kOwnPace = 0; // the agent's

    // Null, with an error record, for a point in no room.
    static BFRef<LocationBehavior> To(const BFVector3& point, int pace = kOwnPace);
    static BFRef<LocationBehavior> Leg(const BFVector3& point, BFSimRoom* room, bool facesTarget);

    bool SetLocation(const BFVector3& point);
    void SetLocationAndRoom(const BFVector3& point, BFSimRoom* room);
    void ResetPath(); // it is looked for anew
    const BFVector3& GetTarget() const { return mTarget; }
    void AddDetour(const BFVector3& point, BFSimRoom* room); // on this leg
    bool IsDetour() const { return mIsDetour; }
    bool HasDetour() const { return !mSubList.IsEmpty(); }
    // By somebody who stands there; he gives up after a while. True: now he looks for a way round that place.
    bool NoteBlocked(const BFVector3& position, const BFVector3& blocker);
    bool TriesOtherSide() const; // of him, as he has not got past on the nearer one

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

    float mArriveRadius = 0.38f;
    int mPace = kOwnPace;
    bool mFaceTarget = true; // first of all
    std::int32_t mAvoidRoomId = -1;

private:
    void Start(HumanAI& agent);
    bool HasArrived(HumanAI& agent);
    bool RequestPath(HumanAI& agent);
    void ReportNoPath(const HumanAI& agent) const;
    bool CanOpenDoor(const HumanAI& agent) const;
    bool StopsAtDoor(HumanAI& agent); // and opens it, or goes round its leaf
    void PassLeaf(const HumanAI& agent, const SimDoor& door);
    void StepTowardTarget(HumanAI& agent);
    void SavePace(const HumanAI& agent);

    BFVector3 mTarget;
    BFSimRoom* mTargetRoom = nullptr;
    bool mDirect = false;   // one leg of a way
    bool mIsDetour = false; // round an open door, or somebody who stands there
    bool mGivesUp = false;
    BFVector3 mBlockedAt;
    float mBlockedSince = -1;
    bool mTriesOtherWay = false;       // since then
    std::vector<DangerArea> mBlockers; // round which it leads
    bool mStarted = false, mPathPending = false, mPathFailed = false;
    float mFailTimer = 0;
    int mSavedPace = kOwnPace;      // the agent's, to be given back
    bool mApproachSlowdown = false; // he walks the last steps
    HumanAI* mAgent = nullptr;      // whose current location this is
};
