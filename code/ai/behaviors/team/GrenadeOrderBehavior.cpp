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
#include "code/simulation/SimQueries.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/BlastReach.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFIntersect.h"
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
    constexpr float kNear = 5, kStill = 0.2f;
    if (mStep == kStart) {
        if (!Give(team)) {
            OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
            return true;
        }
        return false;
    }
    HumanAI* const thrower = mThrower.Get();
    const HumanAI* const player = team.GetFirstPlayerMember();
    if (mStep == kWalking && thrower && thrower->IsAlive()) {
        const bool isNear =
            player && BFVector3::DistanceSquared(thrower->mPosition, player->mPosition) < kNear * kNear;
        const bool isSafe = BFVector3::Distance(thrower->mPosition, mTarget) >= GetSafeDistance(*thrower);
        const bool isStill =
            thrower->mSimHuman->GetVelocity().Length() < kStill; // else he would run on a bit
        const BFVector3 hand = GetHandAt(thrower->mSimHuman->GetPosition());
        if (isNear && isSafe && isStill && CanReachTarget(*thrower, hand, *player, false)) {
            if (thrower->IsCurrentBehaviorType(LocationBehavior::kType)) {
                thrower->mBehaviors.RemoveFront();
            }
            mStep = kThrowing;
        } else if (thrower->mBehaviors.IsEmpty() ||
                   thrower->IsCurrentBehaviorType(ThrowGrenadeBehavior::kType)) {
            BFVector3 spot;
            if (!player || CanReachTarget(*thrower, hand, *player, true)) {
                mStep = kThrowing;
            } else if (FindOpenSpot(*thrower, *player, spot)) { // somebody has kept him from the last one
                RunTo(*thrower, spot);
            } else {
                Refuse(*thrower, *player);
                mStep = kThrowing;
            }
        }
        return false;
    }
    if (thrower && thrower->IsAlive() && !thrower->mBehaviors.IsEmpty()) {
        return false;
    }
    team.mFormationSuspended = false;
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
    return true;
}

// When he has turned to the target.
BFVector3 GrenadeOrderBehavior::GetHandAt(const BFVector3& place, int lean) const
{
    BFQuaternion facing;
    facing.SetFromAxisAngle(OzeGameConstants::kUp, YawOf(mTarget - place));
    return SimHuman::GetEyeOffsetPoint(facing, place, lean);
}

// He sees it from there, and neither a wall, his cover nor somebody is in the way of a throw. Before he goes
// there only the player counts: the others will have made room.
bool GrenadeOrderBehavior::CanReachTarget(const HumanAI& thrower, const BFVector3& hand,
                                          const HumanAI& player, bool pastOthers) const
{
    constexpr float kBefore = 0.25f, kPlayerRadius = 0.65f, kArm = 0.7f;
    const auto onGround = [](const BFVector3& point) { return BFVector3{point.x, point.y, 0}; };
    const BFVector3 way = mTarget - hand, feet = onGround(player.mPosition);
    const BFVector3 passed = ClosestPointOnSegment({onGround(hand), onGround(mTarget)}, feet);
    if (BFVector3::Distance(passed, feet) < kPlayerRadius) {
        return false;
    }
    const BFVector3 direction = way.GetNormalized();
    BFRayCastResult hit;
    if (way.Length() <= kBefore) {
        return true;
    }
    if (BFSimScene::Get()->CastRay({hand - direction * kArm, direction}, hit, way.Length() + kArm - kBefore,
                                   thrower.mSimHuman,
                                   pastOthers ? std::uint32_t(kThrowRay) : kLetsThrownThingsThrough)) {
        return false;
    }
    const std::optional<ThrowPath::Solution> found =
        ThrowPath::FindThrow(*thrower.mSimHuman, hand, mTarget, ThrowAim::kTolerance, pastOthers);
    return found && BFVector3::Distance(hand, found->rest) + kArm >= GetSafeDistance(thrower);
}

// What only blinds or smokes may go off near him.
float GrenadeOrderBehavior::GetBlastRange(const HumanAI& thrower) const
{
    using Kind = HumanAIInventory::ItemKind;
    if (mGrenadeType == Kind::kFlash || mGrenadeType == Kind::kStun || mGrenadeType == Kind::kSmoke) {
        return 0;
    }
    float range = 0;
    for (const std::size_t slot : {2, 3}) {
        const auto* const item = dynamic_cast<const ProjectileItem*>(thrower.mSimHuman->mInventory.Get(slot));
        const ExplosionData explosion = item ? item->GetProjectile().mExplosion : ExplosionData();
        range = std::max(range, explosion.mIsStunOnly ? 0 : explosion.mMaxRange);
    }
    return range;
}

float GrenadeOrderBehavior::GetSafeDistance(const HumanAI& thrower) const
{
    constexpr float kStopsShort = 2;
    const float range = GetBlastRange(thrower);
    return range > 0 ? range + kStopsShort : 0;
}

// The player and his squad still have time to get away, hostages don't.
bool GrenadeOrderBehavior::HurtsHostages(const HumanAI& thrower, const HumanAI& player) const
{
    ExplosionData explosion;
    explosion.mMaxRange = GetBlastRange(thrower);
    const GrenadeRisk risk(thrower, std::nullopt, explosion);
    const BFVector3 centre = mTarget + OzeGameConstants::kUp * kAboveFloor,
                    back = {player.mPosition.x - mTarget.x, player.mPosition.y - mTarget.y, 0};
    return !risk.IsSafe(centre) || !risk.IsSafe(centre + back.GetNormalized() * GrenadeRisk::kStoppedShort);
}

bool GrenadeOrderBehavior::Give(FireTeamAI& team)
{
    HumanAI* const thrower = team.NearestMemberWithGrenade(mTarget, mGrenadeType);
    const HumanAI* const player = team.GetFirstPlayerMember();
    if (!thrower || !player) {
        return false;
    }
    mThrower = AgentLink(thrower);
    int rank = 1;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (!member->IsPlayer() && member->CanAct()) {
            member->PostRegionLeft();
        }
        member->SetWayRank(member.Get() == thrower ? 0 : rank++);
    }
    int lean = 0;
    const CoverPlace cover = FindCover(*thrower, *player, lean);
    BFVector3 spot;
    if (HurtsHostages(*thrower, *player) || (!cover && !FindOpenSpot(*thrower, *player, spot))) {
        Refuse(*thrower, *player);
        return false;
    }
    team.mFormationSuspended = true;
    auto grenade = ThrowGrenadeBehavior::At(mTarget, lean);
    grenade->mGrenadeType = mGrenadeType;
    grenade->mSkipChecks = mSkipChecks;
    thrower->ResetBehaviors();
    thrower->mBehaviors.PushFront(grenade);
    if (cover) {
        thrower->mBehaviors.PushFront(TakeCoverBehavior::At(*thrower, cover));
        mStep = kThrowing;
    } else {
        PostToLocalSlot(kMsgTeamVoiceCue, player->mSimHumanId, kCueAcknowledged);
        thrower->SetStance(kStanding);
        RunTo(*thrower, spot);
        mStep = kWalking;
    }
    ShelterOthers(team, *thrower, cover, spot);
    return true;
}

// Whom the blast would reach comes behind him who throws. What harms nobody is only hidden from.
void GrenadeOrderBehavior::ShelterOthers(const FireTeamAI& team, const HumanAI& thrower,
                                         const CoverPlace& cover, const BFVector3& spot) const
{
    constexpr float kUsualRadius = 5, kStoppedShort = 2;
    ExplosionData explosion;
    explosion.mMaxRange = GetSafeDistance(thrower);
    BFVector3 place = cover ? cover.mPoint->mPosition : spot;
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(place);
    const BFVector3 away = BFVector3{place.x - mTarget.x, place.y - mTarget.y, 0}.GetNormalized(),
                    centre = mTarget + OzeGameConstants::kUp * kAboveFloor;
    for (const BFRef<HumanAI>& member : team.ActingMembers(&thrower)) {
        if (member->IsPlayer()) {
            continue;
        }
        member->ResetBehaviors();
        if (explosion.mMaxRange == 0) {
            const float radius = cover ? BFVector3::Distance(member->mPosition, place) : kUsualRadius;
            member->mBehaviors.PushFront(TakeCoverBehavior::From(mTarget, radius));
        } else if (room && (IsOpenToBlast(member->mFeetPosition, explosion, centre) ||
                            IsOpenToBlast(member->mFeetPosition, explosion, centre + away * kStoppedShort))) {
            place += away;
            BFVector3 shelter = place;
            BFSimScene::Get()->GetNavMesh().FindNearestNodes(room->GetID(), place, &shelter);
            RunTo(*member, shelter);
        }
    }
}

// Near the player, protected from the target, and with a free way round one of its sides.
CoverPlace GrenadeOrderBehavior::FindCover(const HumanAI& thrower, const HumanAI& player, int& lean) const
{
    constexpr float kRadius = 10;
    const float safe = GetSafeDistance(thrower);
    BFCoverList found;
    if (!thrower.mRoom) {
        return {};
    }
    thrower.mRoom->ScoreCover(player.mFeetPosition, {&mTarget, 1}, kRadius, found);
    CoverPlace best;
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
        BFSimCoverPoint& point = *found.Get(i);
        const BFVector3 way =
            BFVector3{mTarget.x - point.mPosition.x, mTarget.y - point.mPosition.y, 0}.GetNormalized();
        const int first = way.XY().Dot(point.mEdges[1]) < way.XY().Dot(point.mEdges[0]) ? -1 : 1;
        for (const int side : {first, -first}) {
            const bool isNearer = !best || BFVector3::DistanceSquared(point.mPosition, mTarget) <
                                               BFVector3::DistanceSquared(best.mPoint->mPosition, mTarget);
            if (isNearer && BFVector3::Distance(point.mPosition, mTarget) >= safe &&
                CanReachTarget(thrower, GetHandAt(point.mPosition, side), player, true)) {
                best = {thrower.mRoom, &point};
                lean = side;
                break;
            }
        }
    }
    return best;
}

bool GrenadeOrderBehavior::FindOpenSpot(const HumanAI& thrower, const HumanAI& player, BFVector3& spot)
{
    // Beside the player; else closer to him or before him, where his hand has the player's view.
    constexpr BFVector2 kSpots[] = {{0, 1.5f}, {0, -1.5f}, {0, 0.9f}, {0, -0.9f}, {1.3f, 0.2f}, {1.3f, 0.9f}};
    const BFVector3 way =
        BFVector3{mTarget.x - player.mPosition.x, mTarget.y - player.mPosition.y, 0}.GetNormalized();
    while (mTriedSpots < std::size(kSpots)) {
        const BFVector2 place = kSpots[mTriedSpots++];
        spot = player.mPosition + way * place.x + BFVector3{way.y, -way.x, 0} * place.y;
        std::int32_t node = kNoNavNode;
        if (player.mRoom && SimQueries::SnapToFloor(spot) &&
            BFVector3::Distance(spot, mTarget) >= GetSafeDistance(thrower) &&
            !NavMesh::IsStraightPathBlocked(player.mPosition, spot, node, player.mRoom->GetID()) &&
            CanReachTarget(thrower, GetHandAt(spot), player, true)) {
            return true;
        }
    }
    return false;
}
