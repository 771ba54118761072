#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/SimProjectile.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

constexpr float kNear = 7;

struct Danger {
    const SimProjectile* grenade = nullptr; // null: none is dangerous
    BFVector3 place;                        // where it will explode
};

// Finds the grenade that will explode nearest to the point. Harmless ones don't count.
Danger FindDanger(const BFVector3& point)
{
    Danger nearest;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
        if (!grenade || !grenade->IsInWorld() || grenade->HasDetonated() || !grenade->GetFile() ||
            grenade->GetFile()->mExplosion.IsHarmless()) {
            continue;
        }
        const BFVector3 place = grenade->PredictLanding();
        if (!nearest.grenade ||
            BFVector3::DistanceSquared(place, point) < BFVector3::DistanceSquared(nearest.place, point)) {
            nearest = {grenade, place};
        }
    }
    return nearest;
}

} // namespace

// The danger is where the grenade comes down, not where it is thrown.
BFRef<TeamWatchDirectionBehavior> TeamWatchDirectionBehavior::From(const SimProjectile& grenade,
                                                                   float endTime)
{
    return MakeBehavior<TeamWatchDirectionBehavior>(
        grenade.GetPosition(), grenade.GetVelocity().GetNormalized(), grenade.PredictLanding(), endTime);
}

float TeamWatchDirectionBehavior::GetSafeTime(const SimProjectile& grenade)
{
    constexpr float kAfter = 0.3f, kLongest = 5; // rounds that explode on impact have no useful delay
    return std::min(grenade.GetDetonationTime() + kAfter, BFClockMgr::Get()->GetTime() + kLongest);
}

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

bool TeamWatchDirectionBehavior::IsWarned(const HumanAI& member) const
{
    for (std::size_t i = 0; const Behavior* const task = member.mBehaviors.GetLeafAt(i); ++i) {
        if (task->GetType() == GuardPositionBehavior::kType &&
            static_cast<const GuardPositionBehavior*>(task)->mEndTime == mEndTime) {
            return true;
        }
    }
    return false;
}

void TeamWatchDirectionBehavior::Warn(HumanAI& member) const
{
    constexpr float kSpread = kBFPi / 12;
    auto guard = GuardPositionBehavior::Watching(mLinePoint, kSpread);
    guard->mEndTime = mEndTime;
    if (!member.mFireTeam->mAILed && member.mFireTeam->mEngagementMode == FireTeamAI::kHold &&
        !member.mBehaviors.ContainsType(LocationBehavior::kType)) {
        if (const auto wayBack = LocationBehavior::To(member.mFeetPosition)) { // taken after the blast
            member.mBehaviors.PushFront(wayBack);
        }
    }
    member.mBehaviors.PushFront(guard);
}

BehaviorOutcome TeamWatchDirectionBehavior::ProcessTeam(FireTeamAI& team)
{
    if (std::exchange(mStarted, true)) {
        if (!team.mAILed) {
            SendNextAway(team);
        }
        const bool isOver = BFClockMgr::Get()->GetTime() > mEndTime;
        const SimProjectile* const next = isOver ? FindThreat(team) : nullptr; // thrown later
        return {isOver, next ? From(*next, GetSafeTime(*next)) : BFRef<TeamWatchDirectionBehavior>()};
    }
    const bool takesCover = team.mAILed || !FindDanger(mLinePoint).grenade;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        const bool isInTheWay = IsInTheWay(member->mPosition);
        if (!member->IsAlive() || member->IsPlayer() || member->IsThrowing() ||
            (!isInTheWay && !MayWalkIntoIt(*member))) {
            continue;
        }
        Warn(*member);
        if (!isInTheWay) { // waits here for the blast
            continue;
        }
        member->mCombat->Reset();
        member->SetPace(AgentBody::kRun);
        if (takesCover) {
            member->TakeCoverAwayFrom(mThreatPoint);
        }
    }
    return false;
}

// The player's squad runs from the place where a grenade will land: cover from its thrower may be right
// beside it.
void TeamWatchDirectionBehavior::SendNextAway(const FireTeamAI& team)
{
    HumanAI* const member = mEscape.FindNext(team);
    if (!member || !member->CanAct() || member->IsThrowing()) {
        return;
    }
    const auto [grenade, place] = FindDanger(member->mPosition);
    if (!grenade) {
        return;
    }
    const ExplosionData& blast = grenade->GetFile()->mExplosion;
    if (!IsWarned(*member) && !BlastShelter(blast, place).Covers(member->mFeetPosition)) {
        Warn(*member);
        member->mCombat->Reset();
    }
    if (IsWarned(*member)) {
        mEscape.Send(*member, blast, place);
    }
}

const SimProjectile* TeamWatchDirectionBehavior::FindThreat(const FireTeamAI& team,
                                                            const std::optional<BFVector3>& goal)
{
    constexpr float kFar = 15; // from there, nobody gets into the blast in time
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (team.mAILed || member->IsPlayer() || !member->IsAlive()) {
            continue;
        }
        for (const BFVector3& point : {member->mPosition, goal.value_or(member->mPosition)}) {
            const auto [grenade, place] = FindDanger(point);
            if (grenade && BFVector3::DistanceSquared(place, member->mPosition) < kFar * kFar &&
                !(goal && BlastShelter(grenade->GetFile()->mExplosion, place)
                              .CoversWay(member->mFeetPosition, *goal))) {
                return grenade;
            }
        }
    }
    return nullptr;
}
