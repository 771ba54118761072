// Death and its consequences, corpses, and a person's statistics.
#include "code/ai/agent/HumanAI.h"
#include "code/main/FireTeam.h"
#include "code/main/GameTrackerLog.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/ShownAttachment.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

using S = PlayerStatistics;

namespace {

// Books a kill on the killer's counters. A friendly kill also takes one from kKills: three kills
// followed by a friendly one leave 2 kills and 1 friendly kill. Nothing here stops the count from
// falling below zero. A hostage whose death isn't friendly is neither counted nor logged.
void CountKill(SimHuman& killer, const SimHuman& victim, bool isFriendly)
{
    if (isFriendly) {
        killer.AddStatisticTime(S::kFriendlyKills, 1);
        killer.SubtractStatistic(S::kKills, 1);
        GameTrackerLog::LogTeamKill(killer, victim);
    } else if (!victim.IsHostage()) {
        killer.AddStatisticTime(S::kKills, 1);
        GameTrackerLog::LogKill(killer, victim);
    }
}

float GetCorpseTime() // seconds until a body disappears
{
    // The same limit serves the corpse and the weapon it drops, see ThrowCurrentItem.
    constexpr float kNetworkedTime = 2, kTime = 120;
    return BFGameStateMgr::Get()->IsMultiplayer() ? kNetworkedTime : kTime;
}

// In team matches, informs all players of the kill.
void AnnounceKill(const SimHuman& killer, const SimHuman& victim)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    if (network && state.IsMultiplayer() && !state.GetGameInfo().HasOneTeam()) {
        constexpr std::uint32_t kKilled = TextId(104, 24);
        network->SendServerText(killer.GetDisplayName() + " " + BFStrMgr::Get()->GetString(kKilled) + " " +
                                victim.GetDisplayName());
    }
}

// Players of a split screen share one ringing sound. It continues while the other player is near enough to be
// deafened by the same blast.
bool IsOtherPlayerNear(const SimHuman& human)
{
    // There are two local players, so slot 0 looks for player 1 and any other slot for player 0.
    const std::uint8_t other = GetPlayerOfSlot(human.GetControllerSlot()) == 0 ? 1 : 0;
    const auto* const mate =
        BFGameObjectMgr::Find<SimHuman>(OzeStateMgr::Get()->GetLocalPlayerObjectID(other));
    return mate && !mate->IsDead() &&
           BFVector3::Distance(mate->GetPosition(), human.GetPosition()) < kDeafeningReach;
}

} // namespace

// Settles all that a death changes at once: counters, items in use, sounds, cover, the killer and
// the agents. The slower part, with the falling weapon and the vanishing body, is left to
// UpdateCorpse, which counts from the time of death stored here.
void SimHuman::Die(const DamageInfo& wound, bool isFriendly, bool isQuiet)
{
    AddStatisticTime(S::kDeaths, 1);
    AddStatisticTime(S::kHostileDeaths, isFriendly ? 0 : 1);
    SetStatistic(S::kTimeAlive, 0);
    SetStatistic(S::kTimeSinceDamage, 0);
    Tell(kMsgHumanKilled, wound.mSource);
    if (GetControllerSlot() != kNoSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgPlayerHumanOut, GetObjectID());
    }
    HumanLife& life = mState.mLife;
    life.mKiller = wound.mSource;
    life.mKillKind = wound.mKind;
    // The selected and the current item are asked separately, since either may be in use. The
    // second test comes after the first stop, so an item returned by both is stopped again only if
    // it is still in use.
    if (Item* const weapon = mInventory.GetSelectedItem(); weapon && weapon->IsInUse()) {
        weapon->StopUse(*this);
    }
    if (Item* const item = mInventory.GetCurrentItem(); item && item->IsInUse()) {
        item->StopUse(*this);
    }
    mHands.mThrow = HumanHands::kNoThrow; // an item that was being thrown falls with the body
    mHarm.mRinging.Release();
    mUseSound.Release();
    LeaveCover(); // others may need it
    // The source of the wound needn't be a person. Without a killer nobody gets the kill and
    // nothing is announced, but the victim's own death still counts.
    auto* const killer = BFGameObjectMgr::Find<SimHuman>(wound.mSource);
    if (killer) {
        CountKill(*killer, *this, isFriendly);
        AnnounceKill(*killer, *this);
        if (HumanAI* const agent = killer->GetAgent()) {
            agent->OnShotBy(*this);
        }
    }
    if (HumanAI* const agent = GetAgent()) {
        // The agent hears of the attack first, and only then are its behaviors reset.
        agent->OnAttacked(isFriendly, wound.mSource, isQuiet);
        agent->ResetBehaviors();
    }
    if (!IsNotPlayerControlled()) {
        Tell(kMsgPlayerHumanLost, wound.mSource);
    }
    if (SndMgr* const sounds = SndMgr::Get(); sounds && IsPlayerOfThisMachine()) {
        IsOtherPlayerNear(*this) ? sounds->PlayLastCry(mRole.mIsMale) : sounds->EndDeafening(mRole.mIsMale);
    }
    // The earlier time wins, so a time already stored isn't moved to a later one. UpdateCorpse
    // measures the body's age from it.
    life.mTimeOfDeath = std::min(life.mTimeOfDeath, BFClockMgr::Get()->GetTime());
    // Comes last, when the counters of both have changed, so that what is submitted includes this
    // death.
    if (OzeNetworkMgr* const network = OzeNetworkMgr::Get()) {
        if (killer) {
            network->SubmitPlayerStats(killer->GetControllerSlot());
        }
        network->SubmitPlayerStats(GetControllerSlot());
    }
}

// Gun models have no collision shape, so a box around the model serves as one.
void SimHuman::ThrowCurrentItem(const BFVector3& target)
{
    constexpr float kMass = 4, kLeastHalf = 0.02f, kBounce = 0.3f;
    const Item* const item = mInventory.GetSelectedItem();
    const BFRef<BFModelNode> model = item ? item->GetModel() : BFRef<BFModelNode>();
    // Without a model, a hand node or a room there is nothing to throw or no place for it, and he
    // keeps the weapon.
    if (!model || !mHands.mWeaponNode || !GetRoom()) {
        return;
    }
    const BFBox box = model->GetLocalBox();
    const BFVector3 half = (box.max - box.min) / 2;
    const auto shape = std::make_shared<BFCollisionShape>();
    // Very flat models still need some thickness: a model 0.02 wide has a half width of 0.01,
    // which is raised to 0.02.
    shape->shape = BFRef<PhysShape>::Take(new PhysBox(
        {std::max(half.x, kLeastHalf), std::max(half.y, kLeastHalf), std::max(half.z, kLeastHalf)}));
    // The model's origin needn't be in its middle, so the box is moved to the centre: from -0.1 to
    // 0.5 along x gives 0.2.
    shape->place.position = (box.min + box.max) / 2;
    BFNodeCollision collision;
    collision.mNode = model.Get();
    collision.mMass = kMass;
    // One number serves all axes. A solid box has mass * (y² + z²) / 3 about x, and so on; adding
    // all three squares is never less than that. Halves of 0.3, 0.1 and 0.05 give 4 * 0.1025 / 3,
    // about 0.137.
    collision.mInertia = BFMatrix3() * (kMass * half.LengthSquared() / 3);
    collision.mShapes.push_back(shape);

    const BFTransform& hand = mHands.mWeaponNode->GetWorld();
    SimRigidBody::Start start;
    // Points to a local variable, so the pointer is good only until this method returns.
    start.model = &collision;
    start.room = GetRoom();
    start.place = {hand.position, BFQuaternion::FromMatrix(hand.rotation)};
    start.velocity = target - hand.position; // reaches the target in about a second
    start.restitution = kBounce;
    start.unseenLimit = GetCorpseTime();
    // Four seconds more than the unseen limit: 6 in multiplayer, 124 otherwise.
    start.lifetime = start.unseenLimit + 4;
    // The weapon leaves his hand and its slot only if the body was really created; otherwise he
    // would lose it with nothing on the floor.
    if (const SimRigidBody* const gun = OzeSimulationMgr::Get()->CreateSimRigidBody(start)) {
        ShowAttachment(gun->GetNode(), item);
        Tell(kMsgShowWeaponInHand, false);
        mInventory.mWeaponSlot = Inventory::kNoSlot;
    }
}

// Runs each frame of a dead person. Two clocks are used: age counts from death, mCorpseTime only
// from when the body rests. Hiding and expiry go by the second.
void SimHuman::UpdateCorpse(float dt)
{
    constexpr float kGripTime = 0.3f, kTimeInDoorway = 2;
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const float limit = GetCorpseTime();
    RemovePhysicsObjects();
    UpdateCachedPoints();
    UpdateMotionLevel(dt);
    mView.mZoom = 1;
    mState.mLife.mFieldOfView = mState.mLife.mTargetFieldOfView = OzeGameConstants::kFieldOfView;
    const float age = BFClockMgr::Get()->GetTime() - mState.mLife.mTimeOfDeath;
    // A body that settles 3 seconds after death in single player expires at about 123 seconds. One
    // that never settles starts counting at 120 and expires at about 240.
    if (!mMixer || !mMixer->IsRagdollActive() || age >= limit) { // the body rests, or never comes to rest
        mHarm.mCorpseTime += dt;
    }
    // True in one frame only, the one in which age passes 0.3. With steps of 0.1, an age of 0.35
    // passes, as 0.25 is below the limit; the next, 0.45, doesn't, as 0.35 is above it. This needs
    // dt to agree with the clock.
    if (age >= kGripTime && age - dt < kGripTime) {
        ThrowCurrentItem(GetPosition() + mState.mLife.mFacing);
    }
    // A body near a door doesn't wait: its time jumps to the limit, in single player from 2 to
    // 120. The search walks through the objects of several rooms, so it is the last test and made
    // only when a heavy test is due.
    if (mHarm.mCorpseTime >= kTimeInDoorway && IsHeavyTestDue() && FindDoorNearBody()) {
        mHarm.mCorpseTime = std::max(mHarm.mCorpseTime, limit);
    }
    // Hiding isn't expiry: the body may be invisible from 2 seconds on while its time runs on to
    // the limit.
    if (mNode && mHarm.mCorpseTime >= kTimeInDoorway && !state.GetOptions()->mGame.mShowDeadBodies) {
        mNode->SetHidden(true);
    }
    // Stays true in later frames too; ExpireCorpse sees to it that the message is sent once.
    if (mHarm.mCorpseTime >= limit && (IsNotPlayerControlled() || !state.IsGameMode1())) {
        ExpireCorpse();
    }
}

// A corpse's position follows its pelvis.
void SimHuman::FollowRagdoll(const BFVector3& pelvis)
{
    BFFloorQueryResult floor;
    // The height comes from the floor, not from the pelvis. Where no floor or room is found, the
    // last position stays.
    if (GetRoom() && FindFloorUnder(pelvis, floor) && floor.mRoom) {
        Tell(kMsgSetPosition, BFVector3{pelvis.x, pelvis.y, floor.mHeight}, floor.mRoom->GetID(), true);
        MoveNodeTo(mState.mControls.mPosition);
    }
}

void SimHuman::ExpireCorpse()
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(0) : nullptr;
    // During a scripted view the body stays. The flag isn't set yet, so UpdateCorpse tries again
    // in the next frame.
    if (mHarm.mHasExpired || (camera && camera->GetMode() == SimCamera::kScriptedView)) {
        return;
    }
    mHarm.mHasExpired = true;
    const bool comesBack = BFGameStateMgr::Get()->IsMultiplayerOrMode5() && GetControllerSlot() != kNoSlot;
    SendMessageToTeamMask1(kPlayersTeam, comesBack ? kMsgPlayerHumanDied : kMsgLeaveWorld, GetObjectID());
}

// Statistics of network players are stored by slot, those of the squad by member. Those of other people are
// never read.
PlayerStatistics& SimHuman::GetStatistics() const
{
    // One shared place for everyone else, so callers can always write without testing for null.
    static PlayerStatistics sOfOthers;
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsMultiplayerOrMode5() && GetControllerSlot() < kPlayerSlotCount) {
        return state.GetPlayer(GetControllerSlot()).mDetails.mStatistics;
    }
    const FireTeam* const squad = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide);
    OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (!squad || !simulation) {
        return sOfOthers;
    }
    const auto& members = squad->GetMembers();
    // Someone outside the squad gives the place after the last: in a squad of 4 that is 4, which
    // fails the test below. The third member gives 2. The minimum also keeps members beyond
    // kSquadSize out.
    const auto place =
        std::size_t(std::ranges::find(members, GetObjectID(), &FireTeamMember::objectID) - members.begin());
    return place < std::min(members.size(), SimInventories::kSquadSize)
               ? simulation->GetSquadMember(place).mStatistics
               : sOfOthers;
}

// Adds to any counter, not just times. Players with a slot go through the state manager in
// multiplayer and mode 5; the rest are written directly.
void SimHuman::AddStatisticTime(std::size_t counter, std::int32_t value)
{
    if (OzeStateMgr& state = *OzeStateMgr::Get();
        state.IsMultiplayerOrMode5() && GetControllerSlot() != kNoSlot) {
        state.AddStatistic(GetControllerSlot(), counter, value);
    } else {
        GetStatistics().mCounters.at(counter) += value;
    }
}

void SimHuman::SubtractStatistic(std::size_t counter, std::int32_t value)
{
    AddStatisticTime(counter, -value);
}

// Turns the new value into a difference, so that setting takes the same way as adding: a counter
// at 5000 set to 0 adds -5000.
void SimHuman::SetStatistic(std::size_t counter, std::int32_t value)
{
    AddStatisticTime(counter, value - GetStatistics().mCounters.at(counter));
}

void SimHuman::CountTime(float dt)
{
    // Adding a half rounds to the nearest millisecond: 0.0166 becomes 17, not 16. Plain truncation
    // would lose a little in every frame and the sums would lag behind. Right for a dt of zero or
    // more.
    const auto milliseconds = std::int32_t(dt * 1000 + 0.5f);
    auto& counters = GetStatistics().mCounters;
    counters[S::kTimeAlive] += milliseconds;
    counters[S::kTimeSinceDamage] += milliseconds;
}
