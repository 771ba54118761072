// Orders to a fire team: modes, which take effect after a delay, and tasks.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/ChaseTargetBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"
#include "code/ai/behaviors/team/HandOverBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/behaviors/team/TeamHoldBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/ai/behaviors/team/TeamSequenceBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/ai/behaviors/team/TeamSuppressBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/ai/paths/Ladders.h"
#include "code/ai/paths/Openings.h"
#include "code/data/Chance.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

void Answer(const HumanAI* leader, VoiceCue cue)
{
    if (leader) {
        PostToLocalSlot(kMsgTeamVoiceCue, leader->mSimHumanId, cue);
    }
}

} // namespace

// Modes

void FireTeamAI::SetPrimaryOrderMode(int mode, float delay, bool cancelsOrders)
{
    const std::size_t active = CountActiveMembers();
    const HumanAI* const player = GetFirstPlayerMember();
    const bool isPlayerAlone =
        active == 1 && mode == kHold && mPrimaryOrderMode != kHold && player && player->IsAlive();
    if (active == 0 || isPlayerAlone || mLadderInUse) {
        return;
    }
    if (!mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        if (cancelsOrders) {
            CancelOrders();
        }
        mPrimaryOrderMode = mode;
        mOrderDelay = -delay;
    }
    if (mPrimaryOrderMode != kHold && mBehaviors.IsCurrentType(TeamFollowLeaderBehavior::kType)) {
        static_cast<TeamFollowLeaderBehavior*>(mBehaviors.GetCurrent())->LineUpAnew();
    }
}

void FireTeamAI::SetSecondaryOrderMode(int mode, float delay)
{
    mSecondaryOrderMode = mode;
    mOrderDelay = -delay;
}

void FireTeamAI::ApplyPrimaryOrderMode(HumanAI* player)
{
    if (mEngagementMode == mPrimaryOrderMode) {
        return;
    }
    mOrderDelay += BFClockMgr::Get()->GetFrameTime();
    if (mOrderDelay < 0 || mLadderInUse) {
        return;
    }
    mOrderDelay = 0;
    mEngagementMode = mPrimaryOrderMode;
    if (mEngagementMode == kHold) {
        if (mBehaviors.IsCurrentType(TeamFollowLeaderBehavior::kType)) {
            ClearBehaviors();
        }
        PushAfterBlast(MakeBehavior<SecureAreaBehavior>(!player));
    }
    if (HumanAI* const leader = GetLeader()) {
        leader->mLook.mGlancing = false;
        if (!mAILed && leader->IsCorvale()) {
            Answer(leader, mEngagementMode == kHold ? kCueHolding : kCueFollowing);
        }
    }
}

void FireTeamAI::ApplySecondaryOrderMode()
{
    constexpr float kReaction = 0.4f;
    if (mSecondaryMode == mSecondaryOrderMode) {
        return;
    }
    mOrderDelay += BFClockMgr::Get()->GetFrameTime();
    if (mOrderDelay < kReaction) {
        return;
    }
    mOrderDelay = 0;
    mSecondaryMode = mSecondaryOrderMode;
    HumanAI* const leader = GetLeader();
    if (leader) {
        leader->mLook.mGlancing = false;
    }
    if (mSecondaryMode == kSuppress) {
        PostTeamEvent(kTeamSuppresses);
    } else if (mSecondaryMode == kAssault) {
        for (const BFRef<HumanAI>& member : mMembers) {
            if (member->IsAlive() && !member->IsPlayer() &&
                member->mInventory->IsSuppressedWeaponSelected()) {
                member->SetPendingWeaponPreference(HumanAIInventory::kAnyWeapon, GetRandom(0.2f, 2));
            }
        }
    } else {
        Sneak();
    }
    if (!mAILed && mSecondaryMode != kSuppress) {
        Answer(leader, mSecondaryMode == kHoldFire ? kCueSilent : kCueFree);
    } else if (!mAILed && leader) {
        PostToLocalSlot(kMsgTeamVoiceCue, leader->mSimHumanId); // there is no cue for suppressing fire
    }
}

// Members crouch and switch to suppressed weapons.
void FireTeamAI::Sneak()
{
    const bool isPlayerLed = GetLeader() && GetLeader()->IsPlayer();
    if (isPlayerLed && mBehaviors.IsCurrentType(TeamSuppressBehavior::kType)) {
        CancelOrders();
    }
    for (const BFRef<HumanAI>& member : mMembers) {
        if (!member->IsAlive() || member->IsPlayer()) {
            continue;
        }
        const bool isFree = member->mBehaviors.IsEmpty() ||
                            member->IsCurrentBehaviorType(GuardPositionBehavior::kType) ||
                            (isPlayerLed && member->IsCurrentBehaviorType(FollowBehavior::kType));
        if (isFree && !(isPlayerLed && member->GetCoverPoint())) {
            member->SetStance(kCrouched, GetRandom(0.25f, 0.75f));
        }
        if (member->mInventory->HasSuppressedWeaponWithAmmo() &&
            !member->mInventory->IsSuppressedWeaponSelected()) {
            member->SetPendingWeaponPreference(HumanAIInventory::kSuppressed, GetRandom(0.2f, 2));
        }
    }
}

int FireTeamAI::SetEngagementMode(int mode)
{
    if (mode != kFollow && mBehaviors.IsCurrentType(TeamRushToBehavior::kType)) {
        mBehaviors.RemoveFront();
        for (const BFRef<HumanAI>& member : mMembers) {
            member->ResetBehaviors();
        }
    }
    for (const BFRef<HumanAI>& member : mMembers) {
        if (mode == kFollow && mEngagementMode == kCarryOn) {
            member->mCombat->mEngaged = false;
        }
        while (mode == kCarryOn && (member->IsCurrentBehaviorType(TakeCoverBehavior::kType) ||
                                    member->IsCurrentBehaviorType(GuardPositionBehavior::kType))) {
            member->mBehaviors.RemoveFront();
        }
    }
    if (mode == kHold) {
        mBehaviors.PushFront(MakeBehavior<SecureAreaBehavior>());
    } else if (mBehaviors.IsCurrentType(SecureAreaBehavior::kType)) {
        mBehaviors.RemoveFront();
    }
    if (const HumanAI* const leader = GetLeader();
        leader && leader->IsAlive() && !leader->IsHarmless() && mEngagementMode == kHold && mode != kHold) {
        leader->mSimHuman->ArmVoiceEvent12();
    }
    return std::exchange(mEngagementMode, mode);
}

// Tasks

void FireTeamAI::CancelOrders()
{
    static constexpr std::array kOrders = {ClearRoomBehavior::kType,    TeamSuppressBehavior::kType,
                                           TeamMoveToBehavior::kType,   SquadMemberOrderBehavior::kType,
                                           GrenadeOrderBehavior::kType, TeamSequenceBehavior::kType};
    std::vector<BFRef<Behavior>> orders; // without the one whose grenade has yet to go off
    for (std::size_t i = AwaitsBlast() ? 1 : 0; Behavior* const behavior = mBehaviors.GetLeafAt(i); ++i) {
        if (std::ranges::find(kOrders, behavior->GetType()) != kOrders.end()) {
            orders.push_back(behavior);
        }
    }
    for (const BFRef<Behavior>& order : orders) {
        if (!mAILed && order->GetType() == ClearRoomBehavior::kType) { // only player orders mark doors
            static_cast<const ClearRoomBehavior&>(*order).FreeDoor();
        }
        mBehaviors.Remove(*order);
        mFormationSuspended = false;
        if (HumanAI* const player = GetFirstPlayerMember()) {
            SetLeader(*player);
        }
        for (const BFRef<HumanAI>& member : mMembers) {
            member->ResetBehaviors();
        }
    }
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsCurrentBehaviorType(ChaseTargetBehavior::kType)) { // scripted chases block orders
            member->ResetBehaviors();
        }
    }
    mProceedSignal = false;
    if (!mAILed) {
        OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
        OzeAIMgr::Get()->mDoorOrderIssued = false;
        OzeAIMgr::Get()->mOrderFlag = false; // nobody waits for the go code any more
    }
}

template <class Order, class... Arguments>
void FireTeamAI::GiveOrder(const std::optional<BFVector3>& goal, const Arguments&... arguments)
{
    CancelOrders();
    mEngagementMode = mPrimaryOrderMode; // a pending change to hold would override the order
    PushAfterBlast(MakeBehavior<Order>(arguments...), goal);
}

// A grenade already thrown goes off first, or the squad would stay beside it or run into its blast.
void FireTeamAI::PushAfterBlast(BFRef<Behavior> order, const std::optional<BFVector3>& goal)
{
    if (!mAILed && mBehaviors.IsCurrentType(TeamWatchDirectionBehavior::kType)) {
        mLastOrderTime = BFClockMgr::Get()->GetTime();
    }
    const BFRef<Behavior> escape = AwaitsBlast(goal) ? mBehaviors.PopFront() : BFRef<Behavior>();
    mBehaviors.PushFront(std::move(order));
    if (escape) {
        mBehaviors.PushFront(escape);
    }
}

void FireTeamAI::OrderMoveTo(const BFVector3& point)
{
    GiveOrder<TeamMoveToBehavior>(point, point);
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kMoveOrder;
}

void FireTeamAI::OrderSuppressAt(const BFVector3& point)
{
    GiveOrder<TeamSuppressBehavior>(mLastLeaderPosition, point);
    mSecondaryMode = mSecondaryOrderMode = kAssault;
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kSuppressOrder;
}

void FireTeamAI::OrderGrenadeAt(const SimHuman& player, const BFVector3& point, std::uint8_t kind)
{
    GiveOrder<GrenadeOrderBehavior>(player.GetFeetPosition(), point, std::int32_t(kind),
                                    player.GetObjectID());
    mSecondaryMode = mSecondaryOrderMode = kAssault;
    OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kGrenadeOrder;
}

void FireTeamAI::OrderSquadMember(int order, std::uint32_t first, std::uint32_t second)
{
    GiveOrder<SquadMemberOrderBehavior>(std::nullopt, order, std::int32_t(first), std::int32_t(second));
}

void FireTeamAI::PushTargetBehavior(std::int32_t object)
{
    GiveOrder<SquadMemberOrderBehavior>(std::nullopt, std::int32_t(SquadMemberOrderBehavior::kUseObject),
                                        object, 0);
}

void FireTeamAI::OrderHoldDirection(const BFVector3& direction, float halfAngle)
{
    if (mBehaviors.IsCurrentType(TeamFollowLeaderBehavior::kType)) {
        ClearBehaviors();
    }
    if (const HumanAI* const leader = GetLeader(); leader && leader->CanAct()) {
        auto hold = MakeBehavior<TeamHoldBehavior>();
        hold->mFacing = direction;
        hold->mSpread = halfAngle;
        hold->mOrdered = true;
        mBehaviors.PushBack(hold);
    }
}

void FireTeamAI::ChaseTarget(std::int32_t target)
{
    ClearBehaviors();
    for (const BFRef<HumanAI>& member : ActingMembers()) {
        member->ResetBehaviors();
        member->mBehaviors.PushFront(MakeBehavior<ChaseTargetBehavior>(target));
    }
}

void FireTeamAI::EngageAll(std::int32_t target)
{
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsAlive()) {
            member->Engage(target);
        }
    }
}

void FireTeamAI::OrderDoor(const SimHuman& player, std::int32_t method, std::int32_t grenade)
{
    constexpr float kRange = 12.1f, kBefore = 1;
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({player.GetViewPoint(), player.GetViewDirection()}, hit,
                                                  kRange, &player, kAimRay);
    auto* const door = isHit ? dynamic_cast<SimDoor*>(hit.mOwner) : nullptr;
    const BFSimPortal* const portal = door ? FindOpeningOf(*door) : nullptr;
    if (!portal) {
        Answer(GetLeader(), kCueNegative);
        return;
    }
    const BFVector3 feet = player.GetFeetPosition(), way = portal->mCentre - feet;
    const BFVector3 before = feet + way * (1 - kBefore / std::max(way.Length(), kBefore));
    GiveOrder<ClearRoomBehavior>(before, portal->mName, door->GetObjectID(), method, grenade);
    door->SetFlag(SimDoor::kAwaitsSquad, true);
}

bool FireTeamAI::OrderTakeCover(const BFSimLadder& ladder)
{
    const bool isBelow = mLastLeaderPosition.z < GetLadderCentre(ladder).z;
    return TakeCoverNear(GetLadderEnd(ladder, isBelow)) || TakeCoverNear(GetLadderEnd(ladder, !isBelow));
}

// Members who already hold a cover point near that end keep it. The others go one after another, each to the
// next free one.
bool FireTeamAI::TakeCoverNear(const BFVector3& ladderEnd)
{
    constexpr float kAround = 8, kSameHeight = 0.5f;
    constexpr std::size_t kMost = 4;
    constexpr int kFirst = 1;
    BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(ladderEnd);
    if (!room || !GetLeader()) {
        return false;
    }
    const std::vector<BFRef<HumanAI>> mates = ActingMembers(GetFirstPlayerMember());
    const std::vector<BFSimCoverPoint*> free =
        room->CollectCoverInRange(ladderEnd, kAround, kSameHeight, kMost);
    std::size_t taken = 0;
    std::vector<CoverPlace> places;
    for (const BFRef<HumanAI>& member : mates) {
        const CoverPlace own = member->GetCoverPoint();
        const bool isThere = own && own.mRoom == room &&
                             std::abs(own.mPoint->mPosition.z - ladderEnd.z) < kSameHeight &&
                             BFVector3::Distance(own.mPoint->mPosition, ladderEnd) <= kAround;
        if (!isThere && taken == free.size()) {
            return false;
        }
        places.push_back(isThere ? own : CoverPlace{room, free[taken++]});
    }
    CancelOrders();
    auto sequence = MakeBehavior<TeamSequenceBehavior>();
    std::size_t next = 0;
    for (const BFRef<HumanAI>& member : mates) {
        const std::int32_t id = member->mSimHumanId;
        const auto handOver = [&](BFRef<Behavior> behavior) {
            sequence->mSubList.PushBack(MakeBehavior<HandOverBehavior>(id, std::move(behavior)));
        };
        member->ResetBehaviors();
        member->SetStance(kStanding);
        auto cover = TakeCoverBehavior::At(*member, places[next++]);
        cover->mGuardAfter = true;
        handOver(MakeBehavior<SettingBehavior>(AISetting::kWayRank, kFirst));
        handOver(cover);
        handOver(MakeBehavior<SettingBehavior>(AISetting::kWayRank, member->mWay.mWayRank));
    }
    sequence->mSubList.PushBack(MakeBehavior<TeamSettingBehavior>(AISetting::kFormationHold, 0));
    sequence->mSubList.PushBack(
        MakeBehavior<TeamSettingBehavior>(AISetting::kOrderMode, std::int32_t(kHold)));
    mFormationSuspended = true;
    PushAfterBlast(sequence);
    return true;
}

void FireTeamAI::NoteGrenadeThrown()
{
    mLastThrowTime = BFClockMgr::Get()->GetTime();
}

bool FireTeamAI::AwaitsBlast(const std::optional<BFVector3>& goal) const
{
    return (mBehaviors.IsCurrentType(GrenadeOrderBehavior::kType) &&
            static_cast<const GrenadeOrderBehavior*>(mBehaviors.GetCurrent())->HasThrown()) ||
           (mBehaviors.IsCurrentType(TeamWatchDirectionBehavior::kType) &&
            TeamWatchDirectionBehavior::FindThreat(*this, goal));
}

bool FireTeamAI::HasJustThrown() const
{
    constexpr float kLongest = 8; // seconds from the swing to the explosion
    return BFClockMgr::Get()->GetTime() - mLastThrowTime < kLongest;
}
