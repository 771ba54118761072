#include "code/ai/behaviors/team/GrenadePlaces.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/GrenadeRisk.h"
#include "code/ai/behaviors/agent/ThrowAim.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

BFVector3 OnGround(const BFVector3& point)
{
    return {point.x, point.y, 0};
}

float DistanceFromSegment(const BFVector3& point, const BFVector3& from, const BFVector3& to)
{
    return std::sqrt(PointSegmentDistanceSquared2D(point.XY(), from.XY(), to.XY()));
}

bool IsFiring(const HumanAI& player)
{
    const Firearm* const gun = player.mSimHuman->mInventory.GetSelectedWeapon();
    return gun && gun->IsInUse();
}

// Players only have a line of fire while they fire, or face an enemy and may fire at any moment.
bool IsInLineOfFire(const HumanAI& player, const BFVector3& point)
{
    constexpr float kRange = 40, kWidth = 0.7f;
    const BFVector3 from = player.mPosition, to = from + player.mSimHuman->GetViewDirection() * kRange;
    return (IsFiring(player) || player.mAwareness->GetPrimaryThreat()) &&
           DistanceFromSegment(point, from, to) < kWidth;
}

// Stepping out of the line of fire is fine.
bool StepsIntoLineOfFire(const HumanAI& player, const BFVector3& from, const BFVector3& to)
{
    constexpr std::array kParts = {0.25f, 0.5f, 0.75f};
    return IsInLineOfFire(player, to) ||
           (!IsInLineOfFire(player, from) && std::ranges::any_of(kParts, [&](float part) {
               return IsInLineOfFire(player, from + (to - from) * part);
           }));
}

} // namespace

bool GrenadePlaces::IsUnderFire(const HumanAI& player, const BFVector3& point)
{
    return IsFiring(player) && IsInLineOfFire(player, point);
}

void GrenadePlaces::List(const HumanAI& thrower, const HumanAI& player, const BFVector3& target)
{
    mTarget = target;
    mPlaces.clear();
    ListOpenPlaces(thrower, player);
    ListCover(thrower, player);
}

std::optional<GrenadePlaces::Place> GrenadePlaces::FindNext(const HumanAI& thrower, const HumanAI& player,
                                                            const ExplosionData& blast)
{
    constexpr int kMostTests = 2; // each costs a quarter of a millisecond
    for (int tests = 0; tests < kMostTests && !mPlaces.empty();) {
        const Place place = mPlaces.back();
        mPlaces.pop_back();
        if (SeesTargetFrom(place, thrower, player)) {
            ++tests;
            if (CanThrowFrom(place, thrower, blast)) {
                return place;
            }
        }
    }
    return std::nullopt;
}

// The best place is where the thrower stands, then a few steps from there, then beside the player, and last
// closer to the player or in front of them, where the hand has the player's view.
void GrenadePlaces::ListOpenPlaces(const HumanAI& thrower, const HumanAI& player)
{
    constexpr BFVector2 kBesidePlayer[] = {{2.2f, 0.5f},  {2.2f, -0.5f}, {1.3f, 0.2f},
                                           {1.3f, -0.9f}, {1.3f, 0.9f},  {0, -1.1f},
                                           {0, 1.1f},     {0, -1.5f},    {0, 1.5f}};
    constexpr float kNear = 5, kStill = 0.2f;
    constexpr int kWays = 12;
    const auto add = [this](const HumanAI& from, const BFVector3& way) {
        BFVector3 spot = from.mPosition + way;
        std::int32_t node = kNoNavNode;
        if (from.mRoom && SimQueries::SnapToFloor(spot) &&
            BFSimScene::Get()->FindRoomBelow(spot) == from.mRoom &&
            !NavMesh::IsStraightPathBlocked(from.mPosition, spot, node, from.mRoom->GetID())) {
            mPlaces.push_back({spot, 0, {}});
        }
    };
    const BFVector3 ahead = OnGround(mTarget - player.mPosition).GetNormalized(),
                    aside = {ahead.y, -ahead.x, 0};
    for (const BFVector2& place : kBesidePlayer) {
        add(player, ahead * place.x + aside * place.y);
    }
    if (BFVector3::Distance(thrower.mPosition, player.mPosition) > kNear) {
        return;
    }
    for (const float distance : {2.4f, 1.6f, 0.8f}) {
        for (int way = 0; way < kWays; ++way) {
            add(thrower, DirectionFromAngles(float(way) * 2 * kBFPi / kWays) * distance);
        }
    }
    if (thrower.mSimHuman->GetVelocity().Length() < kStill) { // a running thrower would overshoot
        mPlaces.push_back({thrower.mFeetPosition, 0, {}});
    }
}

// Cover points near the player and the thrower that protect from the target; the nearest to it is the best.
void GrenadePlaces::ListCover(const HumanAI& thrower, const HumanAI& player)
{
    constexpr float kRadius = 10, kNear = 3, kStopsBefore = 0.2f;
    BFCoverList found;
    if (!thrower.mRoom) {
        return;
    }
    thrower.mRoom->ScoreCover(player.mFeetPosition, {&mTarget, 1}, kRadius, found);
    std::vector<BFSimCoverPoint*> points;
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
        if (BFVector3::Distance(found.Get(i)->mPosition, thrower.mFeetPosition) < kNear) {
            points.push_back(found.Get(i));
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

// Positions of eye and hand once the thrower has turned so that the hand points at the target.
GrenadePlaces::Pose GrenadePlaces::GetPose(const Place& place) const
{
    constexpr float kLeans = 0.4f, kAhead = 0.05f, kEyes = 1.75f;
    Pose pose = {place.point, place.point};
    BFQuaternion facing;
    for (int turn = 0; turn < 2; ++turn) {
        facing.SetFromAxisAngle(OzeGameConstants::kUp, YawOf(mTarget - pose.hand));
        pose.hand = SimHuman::GetEyeOffsetPoint(facing, place.point, place.lean);
    }
    pose.eye += facing.Rotate({kAhead, -kLeans * float(place.lean), kEyes});
    return pose;
}

// No wall, cover or player blocks the throw, and the thrower stays out of the player's line of fire.
bool GrenadePlaces::SeesTargetFrom(const Place& place, const HumanAI& thrower, const HumanAI& player) const
{
    constexpr float kBefore = 0.25f, kPlayerRadius = 0.65f, kArm = 0.7f, kFist = 0.05f;
    const auto [eye, hand] = GetPose(place);
    const BFVector3 way = mTarget - hand, direction = way.GetNormalized();
    const BFSimScene& scene = *BFSimScene::Get();
    BFRayCastResult hit;
    BFSphereCastResult touched;
    return !thrower.mFireTeam->IsAnyMemberNear(thrower.mSimHumanId, place.point) &&
           !StepsIntoLineOfFire(player, thrower.mPosition, eye) &&
           DistanceFromSegment(player.mPosition, hand, mTarget) > kPlayerRadius &&
           (mPastPeople || DistanceFromSegment(eye, player.mPosition, mTarget) > kPlayerRadius) &&
           !(way.Length() > kBefore &&
             scene.CastRay({hand - direction * kArm, direction}, hit, way.Length() + kArm - kBefore,
                           thrower.mSimHuman, kThrowRay)) &&
           !scene.SphereCast(eye, hand, kFist, touched, thrower.mSimHuman, kThrowRay, 0);
}

// Wherever the grenade may be stopped, it hurts no hostages, and the thrower can get away from it.
bool GrenadePlaces::CanThrowFrom(const Place& place, const HumanAI& thrower, const ExplosionData& blast) const
{
    const BFVector3 hand = GetPose(place).hand;
    const std::optional<ThrowPath::Solution> found =
        ThrowPath::FindThrow(*thrower.mSimHuman, hand, mTarget, ThrowAim::kTolerance, mPastPeople);
    if (!found) {
        return false;
    }
    ThrowAim aim;
    aim.Take(hand, *found);
    const GrenadeRisk risk(thrower, std::nullopt, blast);
    return risk.IsSafe(aim.mRest) && (blast.mMaxRange == 0 || risk.IsSafeOnItsWay(aim)) &&
           BlastShelter(blast, aim.mRest).Find(place.point, {});
}
