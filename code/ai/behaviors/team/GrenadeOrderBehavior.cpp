#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/BlastReach.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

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
    constexpr float kNear = 5;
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
        if (isNear && isSafe && CanReachTarget(*thrower, thrower->GetLookFromPosition(0))) {
            if (thrower->IsCurrentBehaviorType(LocationBehavior::kType)) {
                thrower->mBehaviors.RemoveFront();
            }
            mStep = kThrowing;
        } else if (thrower->mBehaviors.IsEmpty() ||
                   thrower->IsCurrentBehaviorType(ThrowGrenadeBehavior::kType)) {
            mStep = kThrowing;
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

// He sees it from there, and neither his cover nor somebody is in the way of a throw.
bool GrenadeOrderBehavior::CanReachTarget(const HumanAI& thrower, const BFVector3& from) const
{
    constexpr float kBefore = 0.25f;
    const BFVector3 way = mTarget - from;
    BFRayCastResult hit;
    return way.Length() <= kBefore ||
           (!BFSimScene::Get()->CastRay({from, way.GetNormalized()}, hit, way.Length() - kBefore,
                                        thrower.mSimHuman, kLetsThrownThingsThrough) &&
            ThrowPath::FindThrow(*thrower.mSimHuman, from, mTarget, ThrowAim::kTolerance));
}

// What only blinds or smokes may go off near him.
float GrenadeOrderBehavior::GetSafeDistance(const HumanAI& thrower) const
{
    using Kind = HumanAIInventory::ItemKind;
    float distance = 8;
    for (const std::size_t slot : {2, 3}) {
        const auto* const item = dynamic_cast<const ProjectileItem*>(thrower.mSimHuman->mInventory.Get(slot));
        distance = std::max(distance, item ? item->GetProjectile().mExplosion.mMaxRange : 0);
    }
    const bool isHarmless =
        mGrenadeType == Kind::kFlash || mGrenadeType == Kind::kStun || mGrenadeType == Kind::kSmoke;
    return isHarmless ? 0 : distance;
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
    if (!cover && !FindOpenSpot(*thrower, *player, spot)) {
        PostToLocalSlot(kMsgTeamVoiceCue, player->mSimHumanId, kCueNegative);
        thrower->ResetBehaviors();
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
        if (const BFRef<LocationBehavior> way = LocationBehavior::To(spot, AgentBody::kRun)) {
            thrower->mBehaviors.PushFront(way);
        }
        mStep = kWalking;
    }
    ShelterOthers(team, *thrower, cover, spot);
    return true;
}

// Whom the blast would reach comes behind him who throws. What harms nobody is only hidden from.
void GrenadeOrderBehavior::ShelterOthers(const FireTeamAI& team, const HumanAI& thrower,
                                         const CoverPlace& cover, const BFVector3& spot) const
{
    constexpr float kUsualRadius = 5, kAboveFloor = 0.05f;
    ExplosionData explosion;
    explosion.mMaxRange = GetSafeDistance(thrower);
    BFVector3 place = cover ? cover.mPoint->mPosition : spot;
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(place);
    const BFVector3 away = BFVector3{place.x - mTarget.x, place.y - mTarget.y, 0}.GetNormalized();
    for (const BFRef<HumanAI>& member : team.ActingMembers(&thrower)) {
        if (member->IsPlayer()) {
            continue;
        }
        member->ResetBehaviors();
        if (explosion.mMaxRange == 0) {
            const float radius = cover ? BFVector3::Distance(member->mPosition, place) : kUsualRadius;
            member->mBehaviors.PushFront(TakeCoverBehavior::From(mTarget, radius));
        } else if (room && IsOpenToBlast(member->mFeetPosition, explosion,
                                         mTarget + OzeGameConstants::kUp * kAboveFloor)) {
            place += away;
            BFVector3 shelter = place;
            BFSimScene::Get()->GetNavMesh().FindNearestNodes(room->GetID(), place, &shelter);
            if (const BFRef<LocationBehavior> way = LocationBehavior::To(shelter, AgentBody::kRun)) {
                member->mBehaviors.PushFront(way);
            }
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
            BFQuaternion facing;
            facing.SetFromAxisAngle(OzeGameConstants::kUp, YawOf(way));
            const BFVector3 release = SimHuman::GetEyeOffsetPoint(facing, point.mPosition, side);
            const bool isNearer = !best || BFVector3::DistanceSquared(point.mPosition, mTarget) <
                                               BFVector3::DistanceSquared(best.mPoint->mPosition, mTarget);
            if (isNearer && BFVector3::Distance(point.mPosition, mTarget) >= safe &&
                CanReachTarget(thrower, release)) {
                best = {thrower.mRoom, &point};
                lean = side;
                break;
            }
        }
    }
    return best;
}

bool GrenadeOrderBehavior::FindOpenSpot(const HumanAI& thrower, const HumanAI& player, BFVector3& spot) const
{
    constexpr float kAside = 1.5f, kEyes = 1.8f;
    const BFVector3 way =
        BFVector3{mTarget.x - player.mPosition.x, mTarget.y - player.mPosition.y, 0}.GetNormalized();
    for (const float side : {1.0f, -1.0f}) {
        spot = player.mPosition + BFVector3{way.y, -way.x, 0} * (side * kAside);
        std::int32_t node = kNoNavNode;
        if (player.mRoom && SimQueries::SnapToFloor(spot) &&
            BFVector3::Distance(spot, mTarget) >= GetSafeDistance(thrower) &&
            !NavMesh::IsStraightPathBlocked(player.mPosition, spot, node, player.mRoom->GetID()) &&
            CanReachTarget(thrower, spot + OzeGameConstants::kUp * kEyes)) {
            return true;
        }
    }
    return false;
}
