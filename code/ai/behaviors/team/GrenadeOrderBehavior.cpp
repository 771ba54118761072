#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GrenadeRisk.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr float kAboveFloor = 0.05f;

void RunTo(HumanAI& member, const BFVector3& place)
{
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(place, AgentBody::kRun)) {
        member.mBehaviors.PushFront(way);
    }
}

void Refuse(HumanAI& thrower, const HumanAI& player)
{
    PostToLocalSlot(kMsgTeamVoiceCue, player.mSimHumanId, kCueNegative);
    thrower.ResetBehaviors();
}

// To where it won't reach him; that is noted, so that nobody else runs there.
void RunFromBlast(HumanAI& member, const ExplosionData& blast, const BFVector3& centre,
                  std::vector<BFVector3>& taken)
{
    for (const BFRef<HumanAI>& other : member.mFireTeam->GetMembers()) {
        if (other.Get() != &member && other->IsAlive()) {
            taken.push_back(other->mFeetPosition);
        }
    }
    const BFVector3 feet = member.mFeetPosition,
                    shelter = GrenadeRisk::FindShelter(feet, blast, centre, taken).value_or(feet);
    taken.push_back(shelter);
    if (shelter != feet) {
        RunTo(member, shelter);
    }
}

} // namespace

void GrenadeOrderBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mSkipChecks, mTarget, mThrower, mGrenadeType);
}

bool GrenadeOrderBehavior::HasThrown() const
{
    const HumanAI* const thrower = mThrower.Get();
    return thrower && thrower->IsAlive() && thrower->IsCurrentBehaviorType(ThrowGrenadeBehavior::kType) &&
           static_cast<const ThrowGrenadeBehavior*>(thrower->mBehaviors.GetCurrent())->HasThrown();
}

BehaviorOutcome GrenadeOrderBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kLongest = 5, kLastTry = 3; // in time for the player
    if (mStep == kStart) {
        if (!Give(team)) {
            OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
            return true;
        }
        return false;
    }
    HumanAI* const thrower = mThrower.Get();
    const HumanAI* const player = team.GetFirstPlayerMember();
    const bool isBusy = thrower && thrower->IsAlive() && !thrower->mBehaviors.IsEmpty();
    mPassed += BFClockMgr::Get()->GetFrameTime();
    mIsThrown |= HasThrown();
    if (mIsThrown && isBusy) {
        WatchGrenade(team, *thrower);
        return false;
    }
    if (!mIsThrown && thrower && player) {
        if (mPassed < kLongest && !IsPlayerCareless(*thrower, *player) &&
            (isBusy || (mPassed < kLastTry &&
                        (SendToNextPlace(team, *thrower, *player) || FindThrower(team, *player))))) {
            return false;
        }
        Refuse(*thrower, *player);
    }
    team.mFormationSuspended = false;
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
    return true;
}

// He knows of it, but stays where it would hurt him.
bool GrenadeOrderBehavior::IsPlayerCareless(const HumanAI& thrower, const HumanAI& player)
{
    constexpr float kTime = 1.2f, kStill = 0.5f;
    const bool isStill = player.mSimHuman->GetVelocity().Length() < kStill;
    mPlayerRest = isStill ? mPlayerRest + BFClockMgr::Get()->GetFrameTime() : 0;
    if (mPlayerRest < kTime) {
        return false;
    }
    const ExplosionData blast = GetBlast(thrower);
    GrenadeRisk risk(thrower, std::nullopt, blast);
    risk.SparePlayers();
    return !risk.IsSafe(mTarget + OzeGameConstants::kUp * kAboveFloor);
}

// He sees the target from there, neither a wall, his cover nor the player is in the way of a throw, and he
// can get away from it. The others will have made room.
bool GrenadeOrderBehavior::CanThrowFrom(const Place& place, const HumanAI& thrower,
                                        const HumanAI& player) const
{
    constexpr float kBefore = 0.25f, kPlayerRadius = 0.65f, kArm = 0.7f;
    const auto onGround = [](const BFVector3& point) { return BFVector3{point.x, point.y, 0}; };
    BFQuaternion facing;
    facing.SetFromAxisAngle(OzeGameConstants::kUp, YawOf(mTarget - place.point));
    const BFVector3 hand = SimHuman::GetEyeOffsetPoint(facing, place.point, place.lean), way = mTarget - hand,
                    direction = way.GetNormalized(), feet = onGround(player.mPosition);
    const BFVector3 passed = ClosestPointOnSegment({onGround(hand), onGround(mTarget)}, feet);
    BFRayCastResult hit;
    if (BFVector3::Distance(passed, feet) < kPlayerRadius ||
        (way.Length() > kBefore &&
         BFSimScene::Get()->CastRay({hand - direction * kArm, direction}, hit, way.Length() + kArm - kBefore,
                                    thrower.mSimHuman, kThrowRay))) {
        return false;
    }
    const std::optional<ThrowPath::Solution> found =
        ThrowPath::FindThrow(*thrower.mSimHuman, hand, mTarget, ThrowAim::kTolerance, true);
    const ExplosionData blast = GetBlast(thrower);
    return found && GrenadeRisk(thrower, std::nullopt, blast).IsSafe(found->rest) &&
           GrenadeRisk::FindShelter(place.point, blast, found->rest, {});
}

// What only blinds or smokes may go off near him.
ExplosionData GrenadeOrderBehavior::GetBlast(const HumanAI& thrower) const
{
    using Kind = HumanAIInventory::ItemKind;
    ExplosionData blast;
    if (mGrenadeType == Kind::kFlash || mGrenadeType == Kind::kStun || mGrenadeType == Kind::kSmoke) {
        return blast;
    }
    for (const std::size_t slot : {2, 3}) {
        const auto* const item = dynamic_cast<const ProjectileItem*>(thrower.mSimHuman->mInventory.Get(slot));
        const ExplosionData explosion = item ? item->GetProjectile().mExplosion : ExplosionData();
        blast.mMaxRange = std::max(blast.mMaxRange, explosion.mIsStunOnly ? 0 : explosion.mMaxRange);
    }
    return blast;
}

// The player and his squad still have time to get away, hostages don't.
bool GrenadeOrderBehavior::HurtsHostages(const HumanAI& thrower, const HumanAI& player) const
{
    const ExplosionData blast = GetBlast(thrower);
    return !GrenadeRisk(thrower, std::nullopt, blast)
                .IsSafeIfShort(mTarget + OzeGameConstants::kUp * kAboveFloor, player.mPosition);
}

bool GrenadeOrderBehavior::Give(FireTeamAI& team)
{
    HumanAI* const thrower = team.NearestMemberWithGrenade(mTarget, mGrenadeType);
    const HumanAI* const player = team.GetFirstPlayerMember();
    if (!thrower || !player) {
        return false;
    }
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (!member->IsPlayer()) {
            member->PostRegionLeft();
        }
    }
    if (HurtsHostages(*thrower, *player) || !FindThrower(team, *player)) {
        Refuse(*thrower, *player);
        return false;
    }
    PostToLocalSlot(kMsgTeamVoiceCue, player->mSimHumanId, kCueAcknowledged);
    team.mFormationSuspended = true;
    mStep = kGiven;
    return true;
}

bool GrenadeOrderBehavior::FindThrower(const FireTeamAI& team, const HumanAI& player)
{
    while (HumanAI* const thrower = team.NearestMemberWithGrenade(mTarget, mGrenadeType, mAsked)) {
        mThrower = mAsked.emplace_back(thrower);
        ListOpenPlaces(*thrower, player);
        ListCover(*thrower, player);
        if (SendToNextPlace(team, *thrower, player)) {
            return true;
        }
    }
    return false;
}

bool GrenadeOrderBehavior::SendToNextPlace(const FireTeamAI& team, HumanAI& thrower, const HumanAI& player)
{
    while (!mPlaces.empty() && !CanThrowFrom(mPlaces.back(), thrower, player)) {
        mPlaces.pop_back();
    }
    if (mPlaces.empty() || !thrower.IsAlive()) {
        return false;
    }
    int rank = 1;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->SetWayRank(member.Get() == &thrower ? 0 : rank++);
    }
    const Place place = mPlaces.back();
    mPlaces.pop_back();
    auto grenade = ThrowGrenadeBehavior::At(mTarget, place.lean);
    grenade->mGrenadeType = mGrenadeType;
    grenade->mSkipChecks = mSkipChecks;
    thrower.ResetBehaviors();
    thrower.mBehaviors.PushFront(grenade);
    if (place.cover) {
        thrower.mBehaviors.PushFront(TakeCoverBehavior::At(thrower, place.cover));
    } else {
        thrower.SetStance(kStanding);
        RunTo(thrower, place.point);
    }
    HideOthers(team, thrower, place);
    return true;
}

// From what harms nobody, too.
void GrenadeOrderBehavior::HideOthers(const FireTeamAI& team, const HumanAI& thrower,
                                      const Place& place) const
{
    constexpr float kUsualRadius = 5;
    const ExplosionData blast = GetBlast(thrower);
    std::vector<BFVector3> taken = {place.point};
    for (const BFRef<HumanAI>& member : team.ActingMembers(&thrower)) {
        if (member->IsPlayer()) {
            continue;
        }
        member->ResetBehaviors();
        if (blast.mMaxRange > 0) {
            RunFromBlast(*member, blast, mTarget + OzeGameConstants::kUp * kAboveFloor, taken);
        } else {
            const float radius =
                place.cover ? BFVector3::Distance(member->mPosition, place.point) : kUsualRadius;
            member->mBehaviors.PushFront(TakeCoverBehavior::From(mTarget, radius));
        }
    }
}

// It may come to rest elsewhere. They run from there, and so does he who has thrown it.
void GrenadeOrderBehavior::WatchGrenade(const FireTeamAI& team, HumanAI& thrower)
{
    constexpr float kInterval = 0.3f, kStill = 1;
    mNextLook -= BFClockMgr::Get()->GetFrameTime();
    if (mNextLook > 0) {
        return;
    }
    mNextLook = kInterval;
    const ExplosionData blast = GetBlast(thrower);
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
        if (!grenade || grenade->GetThrower() != thrower.mSimHumanId || !grenade->IsInWorld()) {
            continue;
        }
        const BFVector3 centre = grenade->GetVelocity().Length() < kStill
                                     ? grenade->GetPosition()
                                     : mTarget + OzeGameConstants::kUp * kAboveFloor;
        std::vector<BFVector3> taken;
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            if (!member->IsPlayer() && (member.Get() == &thrower || member->CanAct()) &&
                !member->IsCurrentBehaviorType(LocationBehavior::kType)) {
                RunFromBlast(*member, blast, centre, taken);
            }
        }
    }
}

// Where he stands, or a step or two from there. Then beside the player; else closer to him or before him,
// where his hand has the player's view.
void GrenadeOrderBehavior::ListOpenPlaces(const HumanAI& thrower, const HumanAI& player)
{
    constexpr float kNear = 5, kStill = 0.2f;
    constexpr int kWays = 8;
    const auto add = [&](const HumanAI& from, const BFVector3& way) {
        BFVector3 spot = from.mPosition + way;
        std::int32_t node = kNoNavNode;
        if (from.mRoom && SimQueries::SnapToFloor(spot) &&
            !thrower.mFireTeam->IsAnyMemberNear(thrower.mSimHumanId, spot) &&
            !NavMesh::IsStraightPathBlocked(from.mPosition, spot, node, from.mRoom->GetID())) {
            mPlaces.push_back({spot, 0, {}});
        }
    };
    const BFVector3 ahead = BFVector3{mTarget.x - player.mPosition.x, mTarget.y - player.mPosition.y, 0}
                                .GetNormalized(),
                    aside = {ahead.y, -ahead.x, 0};
    for (const BFVector2& place :
         {BFVector2{1.3f, 0.9f}, {1.3f, 0.2f}, {0, -0.9f}, {0, 0.9f}, {0, -1.5f}, {0, 1.5f}}) {
        add(player, ahead * place.x + aside * place.y);
    }
    if (BFVector3::Distance(thrower.mPosition, player.mPosition) > kNear ||
        thrower.mSimHuman->GetVelocity().Length() > kStill) { // he would run on a bit
        return;
    }
    for (const float distance : {1.6f, 0.8f}) {
        for (int way = 0; way < kWays; ++way) {
            add(thrower, DirectionFromAngles(float(way) * 2 * kBFPi / kWays) * distance);
        }
    }
    mPlaces.push_back({thrower.mFeetPosition, 0, {}});
}

// Near the player and the thrower, protected from the target: those nearest to it are the best.
void GrenadeOrderBehavior::ListCover(const HumanAI& thrower, const HumanAI& player)
{
    constexpr float kRadius = 10, kNear = 3, kStopsBefore = 0.2f;
    BFCoverList found;
    if (!thrower.mRoom) {
        return;
    }
    thrower.mRoom->ScoreCover(player.mFeetPosition, {&mTarget, 1}, kRadius, found);
    std::vector<BFSimCoverPoint*> points;
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
        BFSimCoverPoint* const point = found.Get(i);
        if (BFVector3::Distance(point->mPosition, thrower.mFeetPosition) < kNear &&
            !thrower.mFireTeam->IsAnyMemberNear(thrower.mSimHumanId, point->mPosition)) {
            points.push_back(point);
        }
    }
    std::ranges::sort(points, std::ranges::greater(), [this](const BFSimCoverPoint* point) {
        return BFVector3::DistanceSquared(point->mPosition, mTarget);
    });
    for (BFSimCoverPoint* const point : points) {
        const BFVector3 back = thrower.mFeetPosition - point->mPosition,
                        stop =
                            point->mPosition + back.GetNormalized() * std::min(back.Length(), kStopsBefore);
        const BFVector2 way = (mTarget - point->mPosition).XY();
        const int first = way.Dot(point->mEdges[1]) < way.Dot(point->mEdges[0]) ? -1 : 1;
        for (const int side : {-first, first}) {
            mPlaces.push_back({stop, side, {thrower.mRoom, point}});
        }
    }
}
