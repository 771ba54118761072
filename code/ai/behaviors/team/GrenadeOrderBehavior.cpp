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
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

constexpr float kAboveFloor = 0.05f;

} // namespace

void GrenadeOrderBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mSkipChecks, mTarget, mThrower, mGrenadeType);
}

const ThrowGrenadeBehavior* GrenadeOrderBehavior::FindThrow() const
{
    const HumanAI* const thrower = mThrower.Get();
    for (std::size_t i = 0; thrower && thrower->IsAlive(); ++i) { // the thrower may be running from it
        const Behavior* const behavior = thrower->mBehaviors.GetLeafAt(i);
        if (!behavior || behavior->GetType() == ThrowGrenadeBehavior::kType) {
            return static_cast<const ThrowGrenadeBehavior*>(behavior);
        }
    }
    return nullptr;
}

// The thrower's grenade, whether thrown or dropped, until it goes off.
const SimProjectile* GrenadeOrderBehavior::FindGrenade() const
{
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
        if (grenade && grenade->GetThrower() == mThrower.mHumanId && grenade->IsInWorld() &&
            !grenade->HasDetonated() && grenade->GetFile()) {
            return grenade;
        }
    }
    return nullptr;
}

bool GrenadeOrderBehavior::HasThrown() const
{
    const ThrowGrenadeBehavior* const grenade = FindThrow();
    return mStep == kThrown || (grenade && grenade->HasThrown());
}

BehaviorOutcome GrenadeOrderBehavior::ProcessTeam(FireTeamAI& team)
{
    mPassed += BFClockMgr::Get()->GetFrameTime();
    if (mStep != kStart && mStep != kThrown) {
        const HumanAI* const thrower = mThrower.Get();
        const ThrowGrenadeBehavior* const grenade = FindThrow();
        const bool isThrown =
            grenade ? grenade->HasLeftHand() : (!thrower || !thrower->IsAlive()) && FindGrenade();
        mStep = isThrown ? kThrown : kGiven;
    }
    const bool goesOn = mStep == kThrown ? WatchGrenade(team) : Prepare(team);
    if (!goesOn) {
        std::uint8_t& order = OzeAIMgr::Get()->mCurrentOrder; // another one may have been given
        order = order == OzeAIMgr::kGrenadeOrder ? std::uint8_t(OzeAIMgr::kNoOrder) : order;
        team.mFormationSuspended = false;
    }
    return !goesOn;
}

// The grenade may come to rest elsewhere. All members run from there, including the thrower.
bool GrenadeOrderBehavior::WatchGrenade(const FireTeamAI& team)
{
    constexpr float kStill = 1;
    if (const SimProjectile* const grenade = FindGrenade()) {
        SendNextAway(team, grenade->GetFile()->mExplosion,
                     grenade->GetVelocity().Length() < kStill ? grenade->GetPosition() : mTarget);
        return true;
    }
    if (HumanAI* const thrower = FindThrow() ? mThrower.Get() : nullptr) { // still crouching
        thrower->ResetBehaviors();
        thrower->SetStance(kStanding);
    }
    return false;
}

// The player who gave the order, else the team's first one.
const HumanAI* GrenadeOrderBehavior::FindPlayer(const FireTeamAI& team) const
{
    const HumanAI* const player = team.FindMemberByHumanId(mPlayerId);
    return player && player->IsAlive() ? player : team.GetFirstPlayerMember();
}

bool GrenadeOrderBehavior::Prepare(FireTeamAI& team)
{
    const HumanAI* const player = FindPlayer(team);
    if (!player || !player->mSimHuman || (mStep == kStart && !mThrower.IsSet() && !Begin(team, *player))) {
        return false;
    }
    const ThrowGrenadeBehavior* const grenade = FindThrow();
    if (grenade ? AwaitThrow(team, *grenade, *player) : Search(team, *player)) {
        return true;
    }
    PostToLocalSlot(kMsgTeamVoiceCue, player->mSimHumanId, kCueNegative);
    return false;
}

// False if it is too late for another try.
bool GrenadeOrderBehavior::AwaitThrow(const FireTeamAI& team, const ThrowGrenadeBehavior& grenade,
                                      const HumanAI& player)
{
    HumanAI& thrower = *mThrower.Get();
    const bool isThere = &grenade == thrower.mBehaviors.GetCurrent();
    const bool isHeldUp = isThere ? GrenadePlaces::IsUnderFire(player, thrower.mPosition) : mPassed > mDue;
    const bool isGivenUp = mPassed > mLatest || IsPlayerCareless(thrower, player);
    if (grenade.IsSwinging() || !(isHeldUp || isGivenUp)) {
        SendNextAway(team, GetBlast(thrower), mTarget);
        return true;
    }
    thrower.ResetBehaviors();
    return !isGivenUp; // goes on with another place
}

bool GrenadeOrderBehavior::Begin(const FireTeamAI& team, const HumanAI& player)
{
    const HumanAI* const thrower = team.NearestMemberWithGrenade(mTarget, mGrenadeType);
    if (thrower && HurtsHostages(*thrower)) {
        PostToLocalSlot(kMsgTeamVoiceCue, player.mSimHumanId, kCueNegative);
        return false;
    }
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kGrenadeOrder; // another order may have replaced it
    return thrower;
}

// If nobody can throw from anywhere, the search starts again, as people may move. False after some time.
bool GrenadeOrderBehavior::Search(FireTeamAI& team, const HumanAI& player)
{
    constexpr float kLongest = 0.9f, kLastTry = 3;
    if (TryNextPlace(team, player)) {
        return true;
    }
    mAsked.clear();
    mPlaces.mPastPeople = true;
    return mPassed < (mStep == kStart ? kLongest : kLastTry);
}

// False if no thrower is left.
bool GrenadeOrderBehavior::TryNextPlace(FireTeamAI& team, const HumanAI& player)
{
    HumanAI* thrower = mThrower.Get();
    if (mPlaces.IsEmpty() || !thrower || !thrower->CanAct()) {
        thrower = team.NearestMemberWithGrenade(mTarget, mGrenadeType, mAsked);
        if (!thrower) {
            return false;
        }
        mThrower = mAsked.emplace_back(thrower);
        mPlaces.List(*thrower, player, mTarget);
    }
    if (const auto place = mPlaces.FindNext(*thrower, player, GetBlast(*thrower))) {
        Send(team, *thrower, player, *place);
    }
    return true;
}

void GrenadeOrderBehavior::Send(FireTeamAI& team, HumanAI& thrower, const HumanAI& player,
                                const GrenadePlaces::Place& place)
{
    constexpr float kLatest = 1.5f, kSlowest = 3;
    mDue = mPassed + kLatest + BFVector3::Distance(thrower.mFeetPosition, place.point) / kSlowest;
    if (mStep == kStart) {
        mStep = kGiven;
        mLatest = std::max(mLatest, mDue + kLatest); // the thrower may come from far away
        team.mFormationSuspended = true;
        PostToLocalSlot(kMsgTeamVoiceCue, player.mSimHumanId, kCueAcknowledged);
        HideOthers(team, thrower);
    }
    int rank = 1;
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->SetWayRank(member.Get() == &thrower ? 0 : rank++);
    }
    auto grenade = ThrowGrenadeBehavior::At(mTarget, place.lean);
    grenade->mGrenadeType = mGrenadeType;
    grenade->mSkipChecks = mSkipChecks;
    thrower.PostRegionLeft();
    thrower.ResetBehaviors();
    thrower.mBehaviors.PushFront(grenade);
    if (place.cover) {
        thrower.mBehaviors.PushFront(TakeCoverBehavior::At(thrower, place.cover));
        return;
    }
    grenade->mPlace = place.point;
    thrower.SetStance(kStanding);
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(place.point, AgentBody::kRun)) {
        thrower.mBehaviors.PushFront(way);
    }
}

// Members take cover from harmless grenades, too. From a blast they run one after another, see SendNextAway.
void GrenadeOrderBehavior::HideOthers(const FireTeamAI& team, const HumanAI& thrower) const
{
    constexpr float kRadius = 5;
    for (const BFRef<HumanAI>& member : team.ActingMembers(&thrower)) {
        if (member->IsPlayer()) {
            continue;
        }
        member->PostRegionLeft();
        member->ResetBehaviors();
        if (GetBlast(thrower).IsHarmless()) {
            member->mBehaviors.PushFront(TakeCoverBehavior::From(mTarget, kRadius));
        }
    }
}

void GrenadeOrderBehavior::SendNextAway(const FireTeamAI& team, const ExplosionData& blast,
                                        const BFVector3& centre)
{
    HumanAI* const member = blast.IsHarmless() ? nullptr : mEscape.FindNext(team);
    const bool isThrown = mStep == kThrown, isThrower = member && AgentLink(member) == mThrower;
    if (member && (isThrower ? isThrown && member->IsAlive() : member->CanAct())) {
        mEscape.Send(*member, blast, centre, isThrown ? nullptr : mThrower.Get());
    }
}

// Grenades that only dazzle or smoke have no blast: they may go off near people.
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

// The player and the squad still have time to get away, but hostages don't.
bool GrenadeOrderBehavior::HurtsHostages(const HumanAI& thrower) const
{
    const ExplosionData blast = GetBlast(thrower);
    return !GrenadeRisk(thrower, std::nullopt, blast).IsSafe(mTarget + OzeGameConstants::kUp * kAboveFloor);
}

// Whether the player stays where the grenade will hurt them.
bool GrenadeOrderBehavior::IsPlayerCareless(const HumanAI& thrower, const HumanAI& player)
{
    constexpr float kTime = 1, kStill = 0.5f;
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
