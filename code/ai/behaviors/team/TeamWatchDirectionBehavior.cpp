#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

constexpr float kNear = 7;

} // namespace

void TeamWatchDirectionBehavior::Exchange(BehaviorStream& stream)
{
    stream(mThreatPoint, mDirection, mLinePoint, mEndTime, mStarted);
}

bool TeamWatchDirectionBehavior::IsInTheWay(const BFVector3& point) const
{
    const BFVector3 offset = point - mLinePoint;
    const BFVector2 way = BFVector3{mDirection.x, mDirection.y, 0}.GetNormalized().XY();
    return (offset.Dot(mDirection) > 0 && std::abs(way.Cross(offset.XY())) < kNear) ||
           offset.LengthSquared() < kNear * kNear; // close to mLinePoint
}

bool TeamWatchDirectionBehavior::MayWalkIntoIt(const HumanAI& member) const
{
    const Behavior* const task = member.mBehaviors.GetCurrent();
    return task && task->GetType() == AdvanceBehavior::kType &&
           PointSegmentDistanceSquared2D(mLinePoint.XY(), member.mPosition.XY(),
                                         static_cast<const AdvanceBehavior*>(task)->GetDestination().XY()) <
               kNear * kNear;
}

BehaviorOutcome TeamWatchDirectionBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kSpread = kBFPi / 12;
    if (std::exchange(mStarted, true)) {
        return BFClockMgr::Get()->GetTime() > mEndTime;
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        const bool isInTheWay = IsInTheWay(member->mPosition);
        if (!member->IsAlive() || member->IsPlayer() || member->IsThrowing() ||
            (!isInTheWay && !MayWalkIntoIt(*member))) {
            continue;
        }
        auto guard = GuardPositionBehavior::Watching(mLinePoint, kSpread);
        guard->mEndTime = mEndTime;
        member->mBehaviors.PushFront(guard);
        if (!isInTheWay) { // waits here for the blast
            continue;
        }
        member->mCombat->Reset();
        member->SetPace(AgentBody::kRun);
        member->TakeCoverAwayFrom(mThreatPoint);
    }
    return false;
}
