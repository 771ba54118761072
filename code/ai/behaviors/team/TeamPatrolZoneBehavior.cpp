#include "code/ai/behaviors/team/TeamPatrolZoneBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/data/Chance.h"
#include "code/simulation/SimQueries.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

void TeamPatrolZoneBehavior::Exchange(BehaviorStream& stream)
{
    stream(mCircles, mBoxes, mNextMoveTime);
}

BehaviorOutcome TeamPatrolZoneBehavior::ProcessTeam(FireTeamAI& team)
{
    const float now = BFClockMgr::Get()->GetTime();
    if (mNextMoveTime < 0) {
        mNextMoveTime = now + GetRandom(3, 10);
    }
    team.mInvestigateEnabled = true;
    HumanAI* const leader = team.GetLeader();
    if (!leader) {
        return false;
    }
    if (!mSubList.IsEmpty()) {
        mSubList.ProcessTeam(team);
        if (!mSubList.IsEmpty()) {
            return false;
        }
        mNextMoveTime = now + GetRandom(2, 10);
        leader->mMood.mFidgetInterval = -1;
    }
    if (now < mNextMoveTime) {
        return false;
    }
    mNextMoveTime = now + GetRandom(20, 30);
    if (const std::optional<BFVector3> point = FindNextPoint(*leader)) {
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            member->ResetBehaviors();
        }
        mSubList.PushFront(MakeBehavior<TeamLocationBehavior>(*point));
    }
    return false;
}

BFVector3 TeamPatrolZoneBehavior::DrawPoint(float height) const
{
    const auto zone =
        std::size_t(BFRandom::GetShared().GetIntInRange(0, int(mCircles.size() + mBoxes.size()) - 1));
    if (zone < mCircles.size()) {
        const BFSphere& circle = mCircles[zone];
        const BFVector3 point =
            circle.center + DirectionFromAngles(GetRandom(0, 2 * kBFPi)) * GetRandom(0, circle.radius);
        return {point.x, point.y, height};
    }
    const BFBox& box = mBoxes[zone - mCircles.size()];
    return {GetRandom(box.min.x, box.max.x), GetRandom(box.min.y, box.max.y), height};
}

// Chooses a random point that the leader can reach in a straight line.
std::optional<BFVector3> TeamPatrolZoneBehavior::FindNextPoint(const HumanAI& leader) const
{
    constexpr int kMostTries = 5;
    constexpr float kAboveFloor = 1, kRaise = 0.1f, kFarEnough = 3;
    BFFloorQueryResult floor;
    if (mCircles.size() + mBoxes.size() == 0 || !leader.mRoom ||
        !BFSimScene::Get()->FindFloor(leader.mPosition + BFVector3{0, 0, kRaise}, floor)) {
        return std::nullopt;
    }
    const NavMesh& mesh = BFSimScene::Get()->GetNavMesh();
    const std::int32_t room = leader.mRoom->GetID();
    const BFVector3 start = mesh.MoveOntoMesh(leader.mPosition, room);
    for (int tries = 0; tries < kMostTries; ++tries) {
        BFVector3 point = DrawPoint(floor.mHeight + kAboveFloor);
        std::int32_t node = kNoNavNode;
        if (SimQueries::SnapToFloor(point) &&
            BFVector3::DistanceSquared(point, leader.mPosition) > kFarEnough * kFarEnough &&
            !mesh.IsSegmentBlocked(start, point, node, room)) {
            return point;
        }
    }
    return std::nullopt;
}
