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

#include <algorithm>

namespace {

constexpr float kNear = 7;

struct Danger {
    const SimProjectile* grenade;
    BFVector3 place; // where it will explode
};

std::vector<Danger> ListDangers() // harmless grenades don't count
{
    std::vector<Danger> dangers;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
        if (!grenade || !grenade->IsInWorld() || grenade->HasDetonated() || !grenade->GetFile() ||
            grenade->GetFile()->mExplosion.IsHarmless()) {
            continue;
        }
        dangers.push_back({grenade, grenade->PredictLanding()});
    }
    return dangers;
}

const Danger& FindNearest(const std::vector<Danger>& dangers, const BFVector3& point) // the list isn't empty
{
    return *std::ranges::min_element(
        dangers, {}, [&](const Danger& danger) { return BFVector3::DistanceSquared(danger.place, point); });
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
    const bool takesCover = team.mAILed || ListDangers().empty();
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
    const std::vector<Danger> dangers = ListDangers();
    if (dangers.empty()) {
        return;
    }
    const auto& [grenade, place] = FindNearest(dangers, member->mPosition);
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
    const std::vector<Danger> dangers = team.mAILed ? std::vector<Danger>() : ListDangers();
    if (dangers.empty()) {
        return nullptr;
    }
    const auto isThreat = [&](const HumanAI& member, const Danger& danger) {
        return BFVector3::DistanceSquared(danger.place, member.mPosition) < kFar * kFar &&
               !(goal && BlastShelter(danger.grenade->GetFile()->mExplosion, danger.place)
                             .CoversWay(member.mFeetPosition, *goal));
    };
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (member->IsPlayer() || !member->IsAlive()) {
            continue;
        }
        const Danger& nearest = FindNearest(dangers, member->mPosition);
        if (isThreat(*member, nearest)) {
            return nearest.grenade;
        }
        const Danger& atGoal = goal ? FindNearest(dangers, *goal) : nearest;
        if (&atGoal != &nearest && isThreat(*member, atGoal)) {
            return atGoal.grenade;
        }
    }
    return nullptr;
}
