#include "code/ai/FireTeamAI.h"
#include "code/ai/HumanSquadLeader.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/TestPeople.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/SniperBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/TestMission.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/human/TestSoldier.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <gmock/gmock.h>
#include <sstream>

namespace {

constexpr float kLongest = 25; // seconds within which any order is carried out

int CountMatesIn(const char* room)
{
    int count = 0;
    for (const BFRef<HumanAI>& member : OzeAIMgr::Get()->GetLocalFireTeam()->GetMembers()) {
        count += !member->IsPlayer() && member->mRoom && member->mRoom->GetName() == room;
    }
    return count;
}

bool IsAnybodyNarrow()
{
    return std::ranges::any_of(
        OzeAIMgr::Get()->GetLocalFireTeam()->GetMembers(),
        [](const BFRef<HumanAI>& member) { return member->mSimHuman->mBody.mRadius < kHumanRadius; });
}

void SqueezeMates() // turns them sideways, as when they stand at a door
{
    for (const BFRef<HumanAI>& member : OzeAIMgr::Get()->GetLocalFireTeam()->GetMembers()) {
        member->mSimHuman->SetSideShape(!member->IsPlayer());
    }
}

void Kill(SimHuman& human)
{
    DamageInfo shot;
    shot.mKind = kFatalDamage;
    human.ApplyDamage(shot);
}

void SendToStore(const char* guard, float x) // out of a grenade's path, or the squad refuses to throw
{
    auto& human = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName(guard));
    human.GetAgent()->mThinkEnabled = false;
    human.RequestTeleport({x, 3, 0}, true, 0);
}

HumanAI& GetMate(std::size_t member)
{
    return *OzeAIMgr::Get()->GetLocalFireTeam()->GetMember(member);
}

void MoveSquad(const std::array<BFVector3, 4>& places, float yaw) // the leader first
{
    for (std::size_t member = 0; member < places.size(); ++member) {
        GetMate(member).mSimHuman->RequestTeleport(places[member], true, yaw);
    }
}

// The leader throws a grenade, which a teammate notices.
void ThrowNearSquad(TestMission& mission, const std::array<BFVector3, 4>& places, const BFVector3& velocity)
{
    MoveSquad(places, kBFPi / 2);
    mission.Live(1);
    const SimHuman& leader = *GetMate(0).mSimHuman;
    const std::int32_t grenade =
        SimThrows::LaunchProjectile("frag.prj", leader.GetFeetPosition() + OzeGameConstants::kUp * 2,
                                    velocity, leader.GetObjectID(), *leader.GetRoom());
    mission.Live(0.1f);
    OzeAIMgr::Get()->GetLocalFireTeam()->ReportGrenade(GetMate(1), grenade);
}

SimDoor& FindTheDoor()
{
    const auto& objects = OzeSimulationMgr::Get()->GetSimObjects();
    return dynamic_cast<SimDoor&>(**std::ranges::find_if(
        objects, [](const BFRef<OzeSimController>& object) { return dynamic_cast<SimDoor*>(object.Get()); }));
}

void TapGoKey(TestMission& mission)
{
    constexpr int kG = 0x22; // scan code
    for (const bool isDown : {true, false}) {
        mission.GetInput().Key(kG, isDown);
        for (win::Event event; win::PeekMessage(event);) {
        }
        mission.Live(0.1f);
    }
}

TEST(Squad, StacksUpAndClearsTheHallOnTheGoCode)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    SimHuman& player = *OzeAIMgr::Get()->GetLocalFireTeam()->GetFirstPlayerMember()->mSimHuman;
    player.RequestTeleport({11, 9, 0}, true, 0); // in front of the door
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    player.RequestTeleport({13.4f, 8, 0}, true, 0); // in a teammate's place
    mission.Live(0.1f);
    TestListener answers({kMsgTeamVoiceCue});
    TapGoKey(mission);
    EXPECT_EQ(answers.Take().size(), 1u); // refused: the squad isn't ready yet
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    EXPECT_EQ(CountMatesIn("hall"), 0);
    answers.Take();
    SetHolding(*OzeAIMgr::Get()->GetLocalFireTeam(), true);
    HumanSquadLeader::Find(player.GetObjectID())->SetPrimaryOrderMode(FireTeamAI::kHold); // by voice
    mission.Live(0.1f);
    EXPECT_EQ(answers.Take().size(), 2u) << "both orders to hold must be refused";
    SqueezeMates();
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    OzeAIMgr::Get()->GetLocalFireTeam()->AddThreat( // heard through the wall all the time
        {.mHuman = OzeSimulationMgr::Get()->FindControllerByName("Store guard")->GetObjectID(),
         .mTime = BFClockMgr::Get()->GetTime() + 3 * kLongest});
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("hall") >= 2; }, kLongest));
    EXPECT_TRUE(mission.LiveUntil([] { return !IsAnybodyNarrow(); }, kLongest));
    EXPECT_TRUE(mission.LiveUntil([] { return IsHolding(*OzeAIMgr::Get()->GetLocalFireTeam()); }, kLongest))
        << "must take new orders";
}

TEST(Squad, IsNotHurtByItsOwnGrenade)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({11.6f, 9, 0}, true, 0); // in line with the doorway, where players usually stand
    SendToStore("Round guard", 17);
    mission.Live(0.5f);
    // Nobody has a ram: the member who should use it holds a grenade instead.
    PostToLocalSlot(kMsgOrderClearRoomFrag, std::int32_t(OpenDoorBehavior::kRam));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    const auto* const guard =
        dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Hall guard"));
    EXPECT_TRUE(mission.LiveUntil([guard] { return guard->IsDead() || guard->IsWounded(); }, kLongest));
    for (const BFRef<HumanAI>& member : OzeAIMgr::Get()->GetLocalFireTeam()->GetMembers()) {
        EXPECT_FALSE(member->mSimHuman->IsDead() || member->mSimHuman->IsWounded());
    }
}

// A suite of its own: ctest runs suites in parallel, and these tests take long.
TEST(SquadAndGrenades, RunsFromItsLeadersGrenade)
{
    const struct {
        std::array<BFVector3, 4> places; // the leader comes first
        BFVector3 velocity;
    } kThrows[] = {
        // lands beside the cover that is farthest from the leader
        {{{{5, 2.3f, 0}, {6.5f, 6.2f, 0}, {5.6f, 5.6f, 0}, {3.5f, 7.2f, 0}}}, {0, 9.5f, 5}},
        // cuts two members off in a corner
        {{{{12.3f, 6, 0}, {3.8f, 7.9f, 0}, {2.1f, 11.4f, 0}, {12.9f, 4.5f, 0}}}, {-4.3f, 2.3f, 5}},
        // lands at a closed door
        {{{{5.8f, 9, 0}, {13.6f, 8, 0}, {13.6f, 10.1f, 0}, {12.3f, 10.1f, 0}}}, {5, -0.4f, 5}},
    };
    for (const auto& [places, velocity] : kThrows) {
        SCOPED_TRACE(velocity);
        TestMission mission("m01.mis"); // a new one each time, as wounded members are slower
        BlindEverybody();
        SetHolding(*OzeAIMgr::Get()->GetLocalFireTeam(), true);
        ThrowNearSquad(mission, places, velocity);
        mission.Live(6);
        for (const std::size_t mate : {1u, 2u, 3u}) {
            EXPECT_TRUE(GetMate(mate).IsAlive()) << mate;
            const auto isBack = [&] {
                return BFVector3::Distance(GetMate(mate).mFeetPosition, places[mate]) < 3;
            };
            EXPECT_TRUE(mission.LiveUntil(isBack, 10)) << mate;
        }
    }
}

TEST(SquadAndGrenades, CarriesOutOrdersAfterTheBlast)
{
    constexpr BFVector3 kGoal = {3, 3, 0};
    for (const bool isToHold : {true, false}) { // else to go to kGoal
        SCOPED_TRACE(isToHold);
        TestMission mission("m01.mis");
        BlindEverybody();
        PostToLocalSlot(kMsgToggleGodMode); // the player must survive to give the order
        FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
        ThrowNearSquad(mission, {{{10, 4, 0}, {5, 7.8f, 0}, {7, 7.5f, 0}, {4, 4.5f, 0}}}, {-3.5f, 1, 5});
        mission.Live(0.5f);
        if (isToHold) {
            SetHolding(team, true);
        } else {
            PostToLocalSlot(kMsgOrderMoveTo, kGoal);
        }
        mission.Live(5);
        for (const std::size_t mate : {1u, 2u, 3u}) {
            EXPECT_TRUE(GetMate(mate).IsAlive()) << mate;
        }
        const auto isDone = [&] {
            const BFVector3 place = team.NearestMember(kGoal)->mFeetPosition;
            return team.mBehaviors.IsCurrentType(SecureAreaBehavior::kType) &&
                   (isToHold || BFVector3::Distance(place, kGoal) < 2);
        };
        EXPECT_TRUE(mission.LiveUntil(isDone, kLongest));
    }
}

TEST(SquadAndGrenades, WaitsForTheBlastOnlyWhereItIsDangerous)
{
    for (const bool isIntoBlast : {true, false}) {
        SCOPED_TRACE(isIntoBlast);
        TestMission mission("m01.mis");
        BlindEverybody();
        FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
        MoveSquad({{{11, 9, 0}, {9.5f, 10, 0}, {10, 7.5f, 0}, {7.5f, 8.5f, 0}}}, 0);
        const SimHuman& player = *GetMate(0).mSimHuman;
        PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(),
                               player.GetObjectID(), std::uint8_t(1));
        mission.Live(2);
        const auto launch = [&player](const char* file, float y) { // into the next room
            return SimThrows::LaunchProjectile(file, {12.9f, y, 1.6f}, {6, 0, 3}, player.GetObjectID(),
                                               *player.GetRoom());
        };
        const std::int32_t grenade = launch("frag.prj", 9), gas = launch("virus_grenade.prj", 8.7f);
        mission.Live(0.1f);
        team.ReportGrenade(GetMate(1), grenade);
        mission.Live(0.5f);
        PostToLocalSlot(kMsgOrderMoveTo, isIntoBlast ? BFVector3{18, 9, 0} : BFVector3{4, 3, 0});
        mission.Live(0.1f);
        team.ReportGrenade(GetMate(2), grenade); // another teammate notices it late
        EXPECT_NE(team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType), isIntoBlast);
        team.ReportGrenade(GetMate(2), gas);
        EXPECT_FALSE(team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType)) << "must avoid the gas first";
    }
}

TEST(Squad, ThrowsFromTheFreeSideOfTheDoor)
{
    BFRandom::GetShared().Seed(2); // otherwise the thrower may stand where no throw is possible
    TestMission mission("m01.mis");
    BlindEverybody();
    SendToStore("Hall guard", 20);
    SendToStore("Round guard", 17);
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({11, 9, 0}, true, 0);
    for (const std::size_t mate : {1u, 2u, 3u}) { // only one of them can throw
        OzeSimulationMgr::Get()->CreateInventoryForHuman(GetMate(mate).mSimHumanId,
                                                         mate == 1 ? "squad_3.wsf" : "squad_2.wsf");
    }
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoomFrag, std::int32_t(0));
    player.RequestTeleport({13.4f, 10.1f, 0}, true, 0);
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    const int before = GetMate(1).CountGrenades();
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("hall") >= 2; }, kLongest));
    EXPECT_EQ(GetMate(1).CountGrenades(), before - 1);
}

TEST(Squad, IsNotHurtByItsOwnChargeWithThePlayerInTheWay)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({11, 9, 0}, true, 0);
    OzeSimulationMgr::Get()->CreateInventoryForHuman(GetMate(2).mSimHumanId, "squad_2.wsf");
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(OpenDoorBehavior::kCharge));
    player.RequestTeleport({13.3f, 7.6f, 0}, true, 0); // occupies the place of the member with the detonator
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    mission.Live(1.5f); // that member makes room, and then stands in front of the door
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("hall") == 3; }, kLongest));
    for (const std::size_t mate : {1u, 2u, 3u}) {
        EXPECT_FALSE(GetMate(mate).mSimHuman->IsWounded()) << mate;
    }
}

// Orders a frag grenade into the hall. The player then goes to the given place beside the door.
void OpenDoorForFrag(TestMission& mission, const BFVector3& playerPlace)
{
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({11, 9, 0}, true, 0);
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoomFrag, std::int32_t(0));
    player.RequestTeleport(playerPlace, true, 0);
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    EXPECT_TRUE(mission.LiveUntil([] { return FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
}

TEST(Squad, ClearsTheDoorwayForAGrenadeWithThePlayerInTheWay)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    OpenDoorForFrag(mission, {13.4f, 8.1f, 0}); // where the opener belongs
    const auto isFree = [] {
        return std::ranges::none_of(std::array{1, 2, 3}, [](int mate) {
            return std::abs(GetMate(std::size_t(mate)).mPosition.y - 9) < 0.9f;
        });
    };
    EXPECT_TRUE(mission.LiveUntil(isFree, 3));
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("hall") >= 2; }, kLongest));
}

TEST(Squad, OpenerGetsRoundThePlayerToTheHandle)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    OpenDoorForFrag(mission, {13.6f, 8.6f, 0});
}

TEST(Squad, OpenerHidesWithoutDithering)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    OpenDoorForFrag(mission, {13.2f, 7.7f, 0}); // close to the places where the opener could hide
    std::array<bool, 4> areBusy{};
    int changes = 0;
    mission.LiveUntil(
        [&] {
            for (const std::size_t mate : {1u, 2u, 3u}) {
                const bool isBusy = !GetMate(mate).mBehaviors.IsEmpty();
                changes += std::exchange(areBusy[mate], isBusy) != isBusy;
            }
            return false;
        },
        4);
    EXPECT_LT(changes, 10);
}

TEST(Squad, ThrowsFromWhereItTookAimWhileGivingWay)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    OpenDoorForFrag(mission, {11, 9, 0});
    std::size_t thrower = 0;
    const auto isSwinging = [&thrower] {
        for (const std::size_t mate : {1u, 2u, 3u}) {
            if (GetMate(mate).IsCurrentBehaviorType(DoorGrenadeBehavior::kType)) {
                GetMate(mate).mWay.mGiveWayNormal = {1, 0, 0}; // towards the wall
                GetMate(mate).mWay.mGiveWayTimer = 0.1f;
                thrower = GetMate(mate).mSimHuman->mInventory.GetCurrentItem()->IsInUse() ? mate : 0;
            }
        }
        return thrower != 0;
    };
    ASSERT_TRUE(mission.LiveUntil(isSwinging, kLongest));
    const BFVector3 hand = GetMate(thrower).mSimHuman->GetThrowPoint();
    mission.Live(0.4f);
    EXPECT_LT(BFVector3::Distance(GetMate(thrower).mSimHuman->GetThrowPoint(), hand), 0.15f);
}

TEST(Squad, OpenerDoesNotCrossTheGrenadesPath)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    MoveSquad({BFVector3{17, 9, 0}, {17.9f, 9, 0}, {17, 8.1f, 0}, {17.9f, 8.1f, 0}}, kBFPi); // in the hall
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoomFrag, std::int32_t(0));
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({14.8f, 10.1f, 0}, true, 0); // occupies the opener's place, on the thrower's side
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    const auto isThrowing = [] {
        return std::ranges::any_of(std::array{1, 2, 3}, [](int mate) {
            return GetMate(std::size_t(mate)).mInteraction.mIsThrowing;
        });
    };
    EXPECT_TRUE(mission.LiveUntil(isThrowing, kLongest));
    const std::array before = {GetMate(1).mPosition, GetMate(2).mPosition, GetMate(3).mPosition};
    EXPECT_TRUE(mission.LiveUntil([&] { return !isThrowing(); }, 5));
    for (const std::size_t mate : {1u, 2u, 3u}) {
        EXPECT_LT(BFVector3::Distance(GetMate(mate).mPosition, before[mate - 1]), 0.5f) << mate;
    }
}

TEST(Squad, OpensTheDoorAfterTheOpenerHasDied)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    GetMate(0).mSimHuman->RequestTeleport({9.2f, 9, 0}, true, 0);
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoomSearch, std::int32_t(0));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    const std::size_t opener = std::ranges::min(std::array<std::size_t, 3>{1, 2, 3}, {},
                                                [](std::size_t mate) { return GetMate(mate).mPosition.y; });
    Kill(*GetMate(opener).mSimHuman); // the opener stands at the hinges
    PostToLocalSlot(kMsgGoCode, GetMate(0).mSimHumanId, false);
    EXPECT_TRUE(mission.LiveUntil([] { return FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
}

TEST(Squad, RamsADoorThatOpensTowardsIt)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    for (const std::size_t member : {1u, 2u, 3u}) {
        SimHuman& mate = *GetMate(member).mSimHuman;
        OzeSimulationMgr::Get()->CreateInventoryForHuman(mate.GetObjectID(), "squad_3.wsf"); // includes a ram
        mate.RequestTeleport({18, 7 + float(member), 0}, true, 0);
    }
    GetMate(0).mSimHuman->RequestTeleport({17, 9, 0}, true, kBFPi);
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoomFrag, std::int32_t(OpenDoorBehavior::kRam));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    const auto countGrenades = [] {
        return GetMate(1).CountGrenades() + GetMate(2).CountGrenades() + GetMate(3).CountGrenades();
    };
    const int before = countGrenades();
    TestListener words({kMsgVoiceCue});
    PostToLocalSlot(kMsgGoCode, GetMate(0).mSimHumanId, false);
    EXPECT_TRUE(mission.LiveUntil([] { return FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
    EXPECT_EQ(words.Take().size(), 1u) << "must announce the ram only once";
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("yard") >= 2; }, kLongest));
    EXPECT_EQ(countGrenades(), before - 1);
}

TEST(Squad, UsingTheDoorCancelsTheOrder)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    SimHuman& player = *GetMate(0).mSimHuman;
    SimDoor& door = FindTheDoor();
    player.RequestTeleport({11, 9, 0}, true, 0);
    mission.Live(0.5f);
    EXPECT_EQ(player.mUse.mPrompt, HumanUse::kDoor);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    mission.Live(0.1f);
    EXPECT_EQ(player.mUse.mPrompt, HumanUse::kNothing) << "the order was given already";
    const OzeSimController* const guard = OzeSimulationMgr::Get()->FindControllerByName("Hall guard");
    FireTeamAI& guards = *OzeAIMgr::Get()->FindAgent(guard->GetObjectID())->mFireTeam;
    guards.mBehaviors.PushFront(MakeBehavior<ClearRoomBehavior>("", door.GetObjectID(), 0, 0));
    guards.CancelOrders();
    EXPECT_TRUE(door.HasFlag(SimDoor::kAwaitsSquad));
    SqueezeMates();
    player.StartUse(door.GetObjectID());
    EXPECT_FALSE(IsAnybodyNarrow());
    EXPECT_FALSE(OzeAIMgr::Get()->mOrderFlag);
    EXPECT_FALSE(door.HasFlag(SimDoor::kAwaitsSquad));
    EXPECT_EQ(player.mUse.mObject, -1);
    player.StartUse(door.GetObjectID());
    EXPECT_EQ(player.mUse.mObject, door.GetObjectID()) << "now the player opens it";
}

TEST(Squad, AnnouncesLeavingTheDoorToHelpItsLeader)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    HumanAI& player = GetMate(0);
    player.mSimHuman->RequestTeleport({11, 9, 0}, true, 0);
    player.mFireTeam->SetPrimaryOrderMode(FireTeamAI::kHold, 0, true);
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, kLongest));
    TestListener answers({kMsgTeamVoiceCue});
    const OzeSimController* const guard = OzeSimulationMgr::Get()->FindControllerByName("Hall guard");
    player.mFireTeam->ReportAttack(player, guard->GetObjectID(), true);
    EXPECT_EQ(answers.Take().size(), 1u);
    EXPECT_FALSE(OzeAIMgr::Get()->mOrderFlag) << "nobody waits for the go code any more";
    EXPECT_FALSE(FindTheDoor().HasFlag(SimDoor::kAwaitsSquad));
    EXPECT_TRUE(player.mFireTeam->mBehaviors.IsEmpty()) << "nobody holds position any more";
}

TEST(Squad, HostagesWaitAndFollowOnRequest)
{
    TestMission mission("m01.mis");
    SimHuman* const human = dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    HumanAI* const hostage = OzeAIMgr::Get()->GetHumanAIForSimHuman(human);
    ASSERT_TRUE(hostage);
    const auto ask = [hostage] {
        PostToLocalSlot(kMsgRequestHostageHold, std::uint8_t(0));
        return IsHolding(*hostage->mFireTeam);
    };
    const bool waited = IsHolding(*hostage->mFireTeam);
    EXPECT_EQ(ask(), waited) << "has no escort yet";
    OzeAIMgr::Get()->GetLocalFireTeam()->AttachAgent(*hostage);
    const bool waits = IsHolding(*hostage->mFireTeam);
    EXPECT_NE(ask(), waits);
    EXPECT_EQ(ask(), waits);

    for (const std::size_t mate : {1u, 2u, 3u}) {
        Kill(*GetMate(mate).mSimHuman);
    }
    mission.Live(0.1f);
    for (const bool isChanged : {true, false}) { // this key is for both squad and hostages
        PostToLocalSlot(kMsgToggleAllHold, GetMate(0).mSimHumanId, true);
        EXPECT_EQ(IsHolding(*hostage->mFireTeam) != waits, isChanged);
    }

    hostage->mEscortLeader = AgentLink(&GetMate(0));
    Kill(*human);
    mission.Live(0.1f);
    EXPECT_FALSE(OzeAIMgr::Get()->GetLocalFireTeam()->HasAttachedObject()) << "dead hostages have no escort";
}

TEST(Squad, RegroupsAfterAnOrderToOneMember)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    GetMate(0).mSimHuman->RequestTeleport({12.9f, 9, 0}, true, 0); // in the squad's way
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderMemberOpenDoor, std::int32_t(0));
    EXPECT_TRUE(mission.LiveUntil([] { return FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
    const auto areNear = [] {
        return std::ranges::all_of(std::array{1, 2, 3}, [](int mate) {
            return BFVector3::Distance(GetMate(std::size_t(mate)).mPosition, GetMate(0).mPosition) < 8;
        });
    };
    EXPECT_TRUE(mission.LiveUntil(areNear, kLongest));
}

class SquadMember : public testing::Test {
protected:
    static void SetUpTestSuite() // all tests share one mission, as starting the game is slow
    {
        sMission = std::make_unique<TestMission>("m01.mis");
        BlindEverybody();
        OzeAIMgr::Get()->mSquadAIDisabled = true;
        // This guard's patrol would lead into the line of fire.
        OzeSimulationMgr::Get()->FindControllerByName("Round guard")->LeaveWorld();
    }
    static void TearDownTestSuite() { sMission = nullptr; }
    static HumanAI& TakeMate(const BFVector3& place) // does only what the test demands
    {
        OzeAIMgr::Get()->GetLocalFireTeam()->ClearBehaviors();
        HumanAI& mate = GetMate(1);
        mate.mSimHuman->RequestTeleport(place, true, 0);
        sMission->Live(0.1f);
        mate.ResetBehaviors();
        return mate;
    }
    static bool WalkPlayer(const BFVector3& from, float yaw) // false if a squad member is in the way
    {
        constexpr float kLength = 2.5f, kTime = 2.5f;
        SimHuman& player = *GetMate(0).mSimHuman;
        player.RequestTeleport(from, true, yaw);
        PostToLocalSlot(kMsgMoveForward, player.GetObjectID(), true);
        const bool arrives = sMission->LiveUntil(
            [&] { return BFVector3::Distance(player.GetFeetPosition(), from) > kLength; }, kTime);
        PostToLocalSlot(kMsgMoveForward, player.GetObjectID(), false);
        return arrives;
    }
    static BFVector3 FollowGrenade() // returns where it goes off
    {
        const SimProjectile* grenade = nullptr;
        const auto find = [&grenade] {
            for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
                const auto* const thrown = dynamic_cast<SimProjectile*>(object.Get());
                grenade = thrown && thrown->IsInWorld() ? thrown : grenade;
            }
            return grenade;
        };
        BFVector3 place;
        if (sMission->LiveUntil(find, 12)) {
            sMission->LiveUntil(
                [&] {
                    place = grenade->IsInWorld() ? grenade->GetPosition() : place;
                    return !grenade->IsInWorld();
                },
                5);
            sMission->Live(1);
        }
        return place;
    }

    static inline std::unique_ptr<TestMission> sMission;
};

TEST_F(SquadMember, StopsLeaningForThePlayer)
{
    HumanAI& mate = TakeMate({13.5f, 10.1f, 0}); // at a cover point
    mate.mPeek = {};                             // begins to lean now
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.IsLeaning(); }, 10));
    EXPECT_TRUE(WalkPlayer({13.6f, 10.9f, 0}, -kBFPi / 2));
}

TEST_F(SquadMember, WalksRoundTheLeafOfAnOpenDoor)
{
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(), GetMate(1).mSimHumanId,
                           std::uint8_t(1));
    sMission->Live(2);
    HumanAI& mate = TakeMate({14.5f, 7.9f, 0}); // behind the leaf
    mate.mBehaviors.PushFront(LocationBehavior::To({12, 9.5f, 0}));
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.mRoom->GetName() == "yard"; }, 10));
}

TEST_F(SquadMember, ArrivesWhenAnOpenDoorCoversTheTarget)
{
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(), GetMate(1).mSimHumanId,
                           std::uint8_t(1));
    sMission->Live(2);
    const BFVector3 handle = FindTheDoor().GetPointWorld(0);
    HumanAI& mate = TakeMate({16, 9.5f, 0});
    mate.mBehaviors.PushFront(LocationBehavior::To({handle.x, handle.y, 0}));
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.mBehaviors.IsEmpty(); }, 10));
    EXPECT_LT(BFVector3::Distance(mate.mFeetPosition, {handle.x, handle.y, 0}), 1);
}

TEST_F(SquadMember, LetsThePlayerThroughAnOpenDoor)
{
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(), GetMate(1).mSimHumanId,
                           std::uint8_t(1));
    sMission->Live(2);
    TakeMate({14.6f, 9, 0}).mBehaviors.PushFront(LocationBehavior::To({9, 9.5f, 0}));
    EXPECT_TRUE(WalkPlayer({12.8f, 9.2f, 0}, 0)); // the mate is on the way out, beside the leaf
    TakeMate({14.1f, 9.2f, 0});
    EXPECT_TRUE(WalkPlayer({15.2f, 8.8f, 0}, kBFPi)); // the wall's edge is at the mate's side
}

TEST_F(SquadMember, LeavesADoorClosedThatOthersHaveClosed)
{
    const auto operate = [](bool opens) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(),
                               GetMate(1).mSimHumanId, std::uint8_t(opens));
    };
    const auto isOpen = [] { return FindTheDoor().HasFlag(SimDoor::kOpen); };
    for (const float x : {6.0f, 18.0f}) {
        SCOPED_TRACE(x);
        MoveSquad({{{x, 8, 0}, {x + 2, 9, 0}, {x + 2, 10, 0}, {x + 3, 9, 0}}}, 0);
        operate(true);
        sMission->Live(2);
        FireTeamAI& team = *GetMate(0).mFireTeam;
        team.OrderSquadMember(SquadMemberOrderBehavior::kUseDoor, std::uint32_t(FindTheDoor().GetObjectID()));
        sMission->Live(0.1f);
        operate(false);
        ASSERT_TRUE(sMission->LiveUntil([&] { return !isOpen(); }, 2));
        EXPECT_FALSE(sMission->LiveUntil(isOpen, 6));
        EXPECT_FALSE(team.mBehaviors.ContainsType(SquadMemberOrderBehavior::kType));
    }
}

TEST_F(SquadMember, ClosesADoorFromTheirSideOfTheDoorway)
{
    for (const BFVector3& player :
         {BFVector3{18, 11, 0}, BFVector3{15.3f, 9.7f, 0}}) { // the latter in the way
        SCOPED_TRACE(player);
        MoveSquad({{player, {18, 8.8f, 0}, {17, 9.6f, 0}, {18, 10.4f, 0}}}, kBFPi);
        PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(),
                               GetMate(1).mSimHumanId, std::uint8_t(true));
        sMission->Live(2);
        GetMate(0).mFireTeam->OrderSquadMember(SquadMemberOrderBehavior::kUseDoor,
                                               std::uint32_t(FindTheDoor().GetObjectID()));
        EXPECT_TRUE(sMission->LiveUntil([] { return !FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
        EXPECT_EQ(CountMatesIn("hall"), 3u);
    }
}

TEST_F(SquadMember, OpensADoorWithThePlayerAtItsHandle)
{
    MoveSquad({{{17, 8.2f, 0}, {17, 9.1f, 0}, {18, 8.2f, 0}, {18, 9.1f, 0}}}, kBFPi);
    sMission->Live(0.5f);
    GetMate(0).mFireTeam->OrderSquadMember(SquadMemberOrderBehavior::kOpenDoor,
                                           std::uint32_t(FindTheDoor().GetObjectID()));
    GetMate(0).mSimHuman->RequestTeleport({14.6f, 8.65f, 0}, true, kBFPi);
    EXPECT_TRUE(sMission->LiveUntil([] { return FindTheDoor().HasFlag(SimDoor::kOpen); }, kLongest));
}

TEST_F(SquadMember, GetsRoundThePlayer)
{
    const auto place = [](std::size_t member, const BFVector3& point) {
        GetMate(member).mSimHuman->RequestTeleport(point, true, 0);
    };
    const FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(), GetMate(1).mSimHumanId,
                           std::uint8_t(1));
    sMission->Live(2);
    for (const BFVector3& player :
         {BFVector3{11, 9.4f, 0}, {9.8f, 10, 0}, {12.9f, 9, 0}, {15, 9, 0}, {14, 9, 0}}) {
        SCOPED_TRACE(player);
        place(0, player);
        for (const std::size_t mate : {1u, 2u, 3u}) { // in a row
            place(mate, {8 - float(mate), 9.5f, 0});
        }
        sMission->Live(0.1f);
        PostToLocalSlot(kMsgOrderMoveTo, BFVector3{18, 9, 0});
        EXPECT_TRUE(sMission->LiveUntil(
            [&team] { return !team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType); }, kLongest));
        const bool isDoorwayFree = player.x != 14;
        EXPECT_TRUE(CountMatesIn("hall") > 0 || !isDoorwayFree);
    }
}

TEST_F(SquadMember, LeaderStaysWhenTheOthersSpreadOut)
{
    TakeMate({7, 8.6f, 0}); // near a single cover point
    GetMate(2).mSimHuman->RequestTeleport({8.4f, 7, 0}, true, 0);
    GetMate(3).mSimHuman->RequestTeleport({7.2f, 7, 0}, true, 0);
    sMission->Live(0.1f);
    FireTeamAI& squad = *GetMate(0).mFireTeam;
    for (const std::size_t leader : {1u, 2u, 3u}) {
        squad.SetLeader(GetMate(leader));
        squad.SpreadAroundLeader(3);
        EXPECT_FALSE(GetMate(leader).HasBehaviorType(TakeCoverBehavior::kType)) << leader;
    }
    squad.SetLeader(GetMate(0));
}

TEST_F(SquadMember, TakesTheLastOrderedStanceAfterDucking)
{
    constexpr std::array<std::pair<std::uint32_t, std::uint32_t>, 3> kBeforeAndOrdered = {
        {{kCrouched, kCrouched}, {kCrouched, kStanding}, {kStanding, kCrouched}}};
    for (const auto& [before, ordered] : kBeforeAndOrdered) {
        HumanAI& mate = TakeMate({6, 6, 0});
        mate.SetStance(before);
        mate.StartTakingCover();
        mate.mBehaviors.PushFront(MakeBehavior<SettingBehavior>(AISetting::kStance, std::int32_t(ordered)));
        sMission->Live(6);
        EXPECT_EQ(mate.mSimHuman->GetStance(), ordered) << "before: " << before;
    }
}

TEST_F(SquadMember, StaysDownBetweenThePlayersBursts)
{
    TakeMate({6, 6, 0}).SetStance(kStanding);
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({3, 5.5f, 0}, true, 0);
    PostToLocalSlot(kMsgSetNobodyIsHurt, true);
    sMission->Live(1);
    const auto stands = [] { return GetMate(1).mSimHuman->GetStance() == kStanding; };
    TestSoldier soldier(sMission->GetInput());
    EXPECT_TRUE(stands());
    for (int burst = 0; burst < 8; ++burst) {
        soldier.Hold(TestSoldier::kFire, true);
        sMission->Live(0.2f);
        soldier.Hold(TestSoldier::kFire, false);
        EXPECT_FALSE(sMission->LiveUntil(stands, 1)) << burst;
    }
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    EXPECT_TRUE(sMission->LiveUntil(stands, 5.5f));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_FALSE(stands());
    EXPECT_TRUE(sMission->LiveUntil(stands, 5.5f)) << "after loading";
    PostToLocalSlot(kMsgSetNobodyIsHurt, false);
}

TEST_F(SquadMember, FollowsTheOthersOverALadder)
{
    for (const BFVector3& goal : {BFVector3{12.2f, 1.8f, 2.4f}, {8, 6, 0}}) {
        PostToLocalSlot(kMsgOrderMoveTo, goal);
        const auto areThere = [&goal] {
            const FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
            return !team.mLadderInUse && !team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType) &&
                   std::ranges::all_of(std::array{1, 2, 3}, [&goal](int mate) {
                       return std::abs(GetMate(std::size_t(mate)).mPosition.z - goal.z) < 1;
                   });
        };
        EXPECT_TRUE(sMission->LiveUntil(areThere, 60)) << goal;
    }
}

TEST_F(SquadMember, CoversALadderFromBelowAndAbove)
{
    for (const BFVector3& player : {BFVector3{9, 2.5f, 0}, {12.3f, 1.2f, 2.4f}}) {
        MoveSquad({{player, {9, 4, 0}, {8, 5.5f, 0}, {7.5f, 3, 0}}}, 0);
        sMission->Live(1);
        PostToLocalSlot(kMsgOrderTakeCover, static_cast<void*>(&GetMate(0).mRoom->mLadders[0]));
        const auto isInCover = [](int mate) { return GetMate(std::size_t(mate)).IsSettledAtCoverPoint(); };
        EXPECT_TRUE(sMission->LiveUntil([&] { return std::ranges::all_of(std::array{1, 2, 3}, isInCover); },
                                        kLongest))
            << player;
        FireTeamAI& team = *GetMate(0).mFireTeam;
        team.ClearBehaviors();
        EXPECT_TRUE(team.OrderTakeCover(GetMate(0).mRoom->mLadders[0])) << "the squad is there already";
    }
}

TEST_F(SquadMember, FollowsThePlayerToCoverAboveALadder)
{
    TakeMate({9, 4, 0});
    SimHuman& player = *GetMate(0).mSimHuman;
    player.RequestTeleport({9.6f, 1.25f, 0}, true, 0);
    sMission->Live(0.5f);
    std::vector<BFVector3> before;
    for (std::size_t i = 0; i < 4; ++i) { // so close that people beside one cover point keep others away
        BFVector3& place = GetMate(0).mRoom->GetCoverPoint(i)->mPosition;
        before.push_back(std::exchange(place, {12 + float(i % 2), 0.55f + float(i / 2), 2.4f}));
    }
    FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
    team.mPrimaryOrderMode = team.mEngagementMode = FireTeamAI::kFollow;
    team.mBehaviors.PushFront(MakeBehavior<TeamFollowLeaderBehavior>());
    PostToLocalSlot(kMsgRequestAction, player.GetObjectID(), true, std::int32_t(-1));
    PostToLocalSlot(kMsgMoveForward, player.GetObjectID(), true);
    sMission->Live(5);
    PostToLocalSlot(kMsgMoveForward, player.GetObjectID(), false);
    EXPECT_TRUE(sMission->LiveUntil([] { return GetMate(1).mPosition.z > 2 && GetMate(2).mPosition.z > 2; },
                                    kLongest));
    for (std::size_t i = 0; i < before.size(); ++i) {
        GetMate(0).mRoom->GetCoverPoint(i)->mPosition = before[i];
    }
    team.ClearBehaviors();
}

TEST_F(SquadMember, CatchesUpFromALadder)
{
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, FindTheDoor().GetObjectID(), GetMate(1).mSimHumanId,
                           std::uint8_t(1));
    sMission->Live(2);
    TakeMate({12.2f, 1.8f, 2.4f});
    GetMate(2).mSimHuman->RequestTeleport({12.5f, 8.5f, 0}, true, 0);
    GetMate(3).mSimHuman->RequestTeleport({12.5f, 9.5f, 0}, true, 0);
    sMission->Live(0.1f);
    PostToLocalSlot(kMsgOrderMoveTo, BFVector3{17.3f, 5.4f, 0}); // past a corner where they stop
    const FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
    EXPECT_TRUE(sMission->LiveUntil(
        [&team] { return !team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType); }, kLongest));
}

TEST_F(SquadMember, ClimbsDespiteTeammatesAtBothEndsOfTheLadder)
{
    constexpr BFVector3 kYard = {8, 6, 0}, kRoof = {12.2f, 1.8f, 2.4f}, kLane = {10.06f, 2.61f, 0};
    for (const auto& [start, goal, end] :
         {std::array{kRoof, kYard, BFVector3{10.1f, 1.4f, 0}}, {kYard, kRoof, {11.2f, 1.4f, 2.4f}}}) {
        HumanAI& mate = TakeMate(start);
        for (const auto& [member, place] : {std::pair(2u, end), {3u, kLane}}) {
            GetMate(member).mSimHuman->RequestTeleport(place, true, 0);
            GetMate(member).ResetBehaviors();
        }
        mate.mBehaviors.PushFront(LocationBehavior::To(goal));
        EXPECT_TRUE(sMission->LiveUntil(
            [&] { return !mate.IsOnLadder() && std::abs(mate.mPosition.z - goal.z) < 1; }, kLongest))
            << goal;
    }
}

TEST_F(SquadMember, LeavesALadderAfterLosingTheTask)
{
    HumanAI& mate = TakeMate({12.2f, 1.8f, 2.4f});
    mate.mBehaviors.PushFront(LocationBehavior::To({8, 6, 0}));
    ASSERT_TRUE(sMission->LiveUntil([&mate] { return mate.IsOnLadder() && mate.mPosition.z < 2; }, 15));
    FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
    PostToLocalSlot(kMsgOrderMoveTo, BFVector3{5, 7, 0});
    EXPECT_FALSE(team.mBehaviors.IsCurrentType(TeamMoveToBehavior::kType)) << "must refuse orders";
    mate.ResetBehaviors(); // as a grenade nearby does
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return !mate.IsOnLadder(); }, 10));
}

TEST_F(SquadMember, LookAtTheFeetIsCompleted)
{
    HumanAI& mate = TakeMate({8, 6, 0});
    mate.RequestLookAt(mate.mFeetPosition + BFVector3{0.3f, 0, 0}, AgentLook::kAim, true);
    sMission->Live(3);
    EXPECT_EQ(mate.mLook.mLookPriority, AgentLook::kFree);
}

TEST_F(SquadMember, HostageKeepsTheirSideAfterLoading)
{
    auto& human = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    HumanAI& hostage = *OzeAIMgr::Get()->GetHumanAIForSimHuman(&human);
    const std::int32_t side = hostage.mCharacterClass;
    for (const std::uint32_t state : {HumanRole::kHeldHostage, HumanRole::kLedHostage}) {
        human.SetHostageState(state);
        hostage.AttachSimHuman();
        EXPECT_EQ(hostage.mCharacterClass, side) << state;
    }
}

TEST_F(SquadMember, FiresOnlyAheadAndSparesTheHostage)
{
    HumanAI& mate = TakeMate({15.2f, 9, 0});
    auto& hostage = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    auto& guard = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Hall guard"));
    const BFVector3 place = hostage.GetPosition(), post = guard.GetPosition();
    hostage.RequestTeleport({17.5f, 9, 0}, true, 0);
    guard.RequestTeleport({19, 9, 0}, true, 0);
    sMission->Live(0.1f);
    EXPECT_EQ(mate.FindFriendInLineOfFire({20, 9, 1.5f}, 0.5f), &hostage);
    guard.GetAgent()->mMood.mSurrenderState = AgentMood::kGivenUp;
    const Awareness sighting = {.mObject = guard.GetObjectID(), .mKind = Awareness::kSeen};
    EXPECT_FALSE(mate.mAwareness->AddContact(sighting, guard)) << "surrendered, and out of the line of fire";
    guard.GetAgent()->mMood.mSurrenderState = 0;
    const auto fires = [&mate](const BFVector3& point) {
        mate.mSimHuman->SetAimYaw(0);
        mate.FireAt(point);
        mate.CheckShot();
        return (mate.mControls.mEvents & kEventFire) != 0;
    };
    EXPECT_FALSE(fires({20, 9, 1.5f})) << "must not fire at a hostage";
    EXPECT_TRUE(fires({16, 9, 1.5f})) << "may fire at a place in front of the hostage";
    EXPECT_FALSE(fires({15.2f, 9.8f, 1.5f})) << "must not fire sideways";
    mate.mThinkEnabled = false;
    mate.mSimHuman->mState.mControls.mKeys |= kKeyPeekLeft;
    sMission->Live(0.5f);
    EXPECT_TRUE(fires({15.8f, 9, 1.5f})) << "may fire straight ahead while leaning";
    mate.mSimHuman->mState.mControls.mKeys &= ~kKeyPeekLeft;
    mate.mThinkEnabled = true;
    const BFVector3 beyond = hostage.GetTargetPoint() * 2 - guard.GetViewPoint();
    EXPECT_FALSE(guard.GetAgent()->FindFriendInLineOfFire(beyond, 0.5f)) << "hostages are no shield";
    EXPECT_EQ(guard.GetAgent()->FindFriendInLineOfFire(beyond, 0.5f, true), &hostage);
    hostage.RequestTeleport(place, true, 0); // out of the others' way
    guard.RequestTeleport(post, true, 0);
}

TEST_F(SquadMember, FiresOnlyAtPartsThatCanBeHit)
{
    FireTeamAI& team = *OzeAIMgr::Get()->GetLocalFireTeam();
    const int mode = std::exchange(team.mEngagementMode, FireTeamAI::kCarryOn); // no search for cover first
    auto& enemy = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Store guard"));
    const BFVector3 home = enemy.GetPosition();
    PostToLocalSlot(kMsgSetNobodyIsHurt, true);
    HumanAI& mate = TakeMate({18.95f, 4.98f, 0});
    BFVector3 place = {17.8f, 8.5f, 0};
    const auto isChestHidden = [&] {
        constexpr int kChest = 5;
        place.x += 0.02f; // behind the edge of the passage
        enemy.RequestTeleport(place, true, kBFPi / 2);
        return !mate.CanHit(enemy.GetSightPoint(kChest));
    };
    ASSERT_TRUE(sMission->LiveUntil(isChestHidden, 3));
    const auto see = [&] {
        mate.mSimHuman->GetMentalImage()->SeeObjectPoint(enemy, enemy.GetPosition(), true, 0,
                                                         Awareness::kIdentified);
    };
    see();
    mate.mCombat->SetTarget(enemy.GetObjectID());
    EXPECT_TRUE(mate.CanHit(mate.mCombat->ComputeAimPoint())) << "must aim at the arm";

    for (const auto& [spot, isOpen] : {std::pair{BFVector3{18, 7.5f, 0}, true}, {{20, 8, 0}, false}}) {
        enemy.RequestTeleport(spot, true, 0);
        mate.mCombat->Reset();
        mate.mCombat->mEngaged = true;
        mate.mCombat->SetTarget(enemy.GetObjectID());
        TestListener shots({kMsgFireRequest});
        const auto isFired = [&] {
            see();
            return !shots.Take().empty();
        };
        EXPECT_EQ(sMission->LiveUntil(isFired, 3), isOpen);
    }
    mate.mCombat->Reset();
    PostToLocalSlot(kMsgSetNobodyIsHurt, false);
    enemy.RequestTeleport(home, true, 0);
    team.mEngagementMode = mode;
}

TEST_F(SquadMember, TurnsFasterOnlyWhileFleeing)
{
    HumanAI& mate = TakeMate({10, 6, 0});
    const float usual = mate.mLook.mMaxTurnRate;
    mate.mBehaviors.PushFront(MakeBehavior<FleeBehavior>(BFVector3{12, 6, 0}));
    sMission->Live(0.1f);
    EXPECT_GT(mate.mLook.mMaxTurnRate, usual);
    mate.ResetBehaviors(); // the flight is called off
    EXPECT_EQ(mate.mLook.mMaxTurnRate, usual);
}

TEST_F(SquadMember, TurnsRoundForANoiseBehind)
{
    HumanAI& mate = TakeMate({10, 6, 0});
    sMission->Live(1); // until at rest
    mate.mLook.mLastGlanceTime = -kLongest;
    mate.GlanceAt(mate.mPosition - 5 * mate.mForward, true);
    sMission->Live(0.1f);
    EXPECT_TRUE(mate.IsMotionActive(HumanMotionSlot::kTurn));
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.IsFacingMoveDirection(); }, 0.7f));
}

TEST_F(SquadMember, CanThrowOnTheWayIntoCover)
{
    constexpr BFVector3 kTarget = {5, 1.5f, 0};    // far from the gas bottle in the yard
    for (const std::size_t other : {0u, 2u, 3u}) { // else the grenade would hurt them
        GetMate(other).mSimHuman->RequestTeleport({12.5f, 7 + float(other), 0}, true, 0);
    }
    HumanAI& mate = TakeMate({5, 10.5f, 0});
    mate.mBehaviors.PushFront(TakeCoverBehavior::From({13, 9, 0}, 5));
    const BFRef<ThrowGrenadeBehavior> grenade = ThrowGrenadeBehavior::At(kTarget, 0);
    grenade->mSkipChecks = true;
    mate.mBehaviors.PushFront(grenade);
    EXPECT_LT(BFVector3::Distance(FollowGrenade(), kTarget), 2.5f);
    EXPECT_FALSE(mate.HasBehaviorType(ThrowGrenadeBehavior::kType));
}

TEST_F(SquadMember, AvoidsTheBlastOfATeammatesGrenade)
{
    constexpr BFVector3 kTarget = {1, 1, 0};
    TakeMate({8, 7.9f, 0}).mSimHuman->mInventory.Get(2)->Refill(*GetMate(1).mSimHuman);
    GetMate(0).mSimHuman->RequestTeleport({12.1f, 6, 0}, true, 0);
    GetMate(2).mSimHuman->RequestTeleport({5.2f, 6.7f, 0}, true, 0);
    GetMate(3).mSimHuman->RequestTeleport({4.9f, 7.9f, 0}, true, 0);
    sMission->Live(0.1f);
    PostToLocalSlot(kMsgOrderGrenade, kTarget, std::uint8_t(HumanAIInventory::kFrag));
    const BFVector3 centre = FollowGrenade();
    EXPECT_LT(BFVector3::Distance(centre, kTarget), 2.5f);
    for (const std::size_t mate : {1u, 2u, 3u}) {
        EXPECT_GT(BFVector3::Distance(GetMate(mate).mFeetPosition, centre), 7.5f) << mate;
    }
}

TEST_F(SquadMember, RefusesToThrowWhereAHostageWouldBeHurt)
{
    constexpr BFVector3 kTarget = {1, 1, 0};
    auto& hostage = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    const BFVector3 home = hostage.GetPosition();
    hostage.RequestTeleport({5, 2, 0}, true, 0);
    GetMate(0).mSimHuman->RequestTeleport({12.1f, 6, 0}, true, 0);
    HumanAI& mate = TakeMate({8, 7.9f, 0});
    mate.mSimHuman->mInventory.Get(2)->Refill(*mate.mSimHuman);
    const int grenades = mate.CountGrenades();
    TestListener answers({kMsgTeamVoiceCue, kMsgVoiceCue});
    PostToLocalSlot(kMsgOrderGrenade, kTarget, std::uint8_t(HumanAIInventory::kFrag));
    sMission->Live(0.1f);
    EXPECT_EQ(answers.Take().size(), 1u) << "must refuse at once";

    const BFRef<ThrowGrenadeBehavior> grenade = ThrowGrenadeBehavior::At(kTarget, 0);
    grenade->mSkipChecks = true; // as ordered by a script
    mate.mBehaviors.PushFront(grenade);
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.mBehaviors.IsEmpty(); }, kLongest));
    EXPECT_EQ(mate.CountGrenades(), grenades);
    EXPECT_EQ(answers.Take().size(), 1u);
    hostage.RequestTeleport(home, true, 0);
}

class SquadGrenadier : public SquadMember { // throws through the open door of the hall
protected:
    static HumanAI& Send(const BFVector3& place, int grenade = HumanAIInventory::kFrag)
    {
        SimDoor& door = FindTheDoor();
        if (!door.IsPassage()) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor, door.GetObjectID(), GetMate(1).mSimHumanId,
                                   std::uint8_t(1));
        }
        for (const std::size_t other : {0u, 2u, 3u}) { // out of the way
            GetMate(other).mSimHuman->RequestTeleport({2, 3 + float(other), 0}, true, 0);
        }
        HumanAI& mate = TakeMate(place);
        mate.mSimHuman->mInventory.Get(2)->Refill(*mate.mSimHuman);
        mate.mBehaviors.PushFront(MakeBehavior<DoorGrenadeBehavior>(
            door.GetObjectID(), FindOpeningOf(door)->mName, place, grenade));
        return mate;
    }
};

TEST_F(SquadGrenadier, WallShieldsFromABlastDespiteProtrudingFingers)
{
    const ExplosionData frag = OzeDataMgr::Get()->FindDataFile<ProjectileFile>("frag.prj")->mExplosion;
    HumanAI& mate = TakeMate({13.6f, 7, 0});
    mate.mSimHuman->mState.mLife.mHitKind = 0;
    for (const int turn : {1, 3, 1, 3}) { // the pose of the arms depends on earlier views
        const float heading = float(turn) * kBFPi / 8;
        mate.mSimHuman->RequestTeleport({13.6f, 7, 0}, true, heading);
        mate.mLook.mMoveDirection = DirectionFromAngles(heading);
        mate.SetLookDirection(mate.mLook.mMoveDirection, AgentLook::kTask);
        sMission->Live(1.5f);
        for (float y = 6.5f; y < 8; y += 0.05f) {
            mate.mSimHuman->ApplyBlastDamage(nullptr, nullptr, {17, y, 0.05f}, nullptr, {}, frag, false);
        }
        EXPECT_FALSE(mate.mSimHuman->mState.mLife.mHitKind & kBlastDamage) << heading;
    }
}

TEST_F(SquadGrenadier, ThrowsAFlashbangButNoFragNearAHostage)
{
    auto& hostage = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    const BFVector3 place = hostage.GetPosition();
    hostage.RequestTeleport({17, 9, 0}, true, 0);
    TestListener answers({kMsgVoiceCue});
    const HumanAI& mate = Send({13.6f, 10.15f, 0});
    const int grenades = mate.CountGrenades();
    EXPECT_TRUE(sMission->LiveUntil([&mate] { return mate.mBehaviors.IsEmpty(); }, kLongest));
    EXPECT_EQ(mate.CountGrenades(), grenades);
    EXPECT_EQ(answers.Take().size(), 1u) << "must refuse audibly";

    Inventory::SendMessageAdd(mate.mSimHumanId, 3, *OzeDataMgr::Get()->GetDataFile("flashbang.prj"),
                              ProjectileItem::kClassID, 0);
    Send({13.6f, 10.15f, 0}, HumanAIInventory::kFlash);
    EXPECT_GT(FollowGrenade().x, 15);
    hostage.RequestTeleport(place, true, 0);
}

TEST_F(SquadGrenadier, EnemyInSightDoesNotDivertAThrow)
{
    auto& guard = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Hall guard"));
    for (const float side : {-1.15f, 1.15f}) {
        guard.RequestTeleport({20, 9 - side * 2, 0}, true, 0);
        const HumanAI& mate = Send({13.6f, 9 + side, 0});
        const auto isSwinging = [&mate] { return mate.IsMotionActive(HumanMotionSlot::kUseItem); };
        EXPECT_TRUE(sMission->LiveUntil(isSwinging, kLongest));
        const BFVector3 aim = mate.mSimHuman->GetViewDirection();
        mate.mCombat->Start(guard.GetObjectID());
        sMission->Live(0.3f);
        EXPECT_GT(mate.mSimHuman->GetViewDirection().Dot(aim), 0.99f);
        EXPECT_GT(FollowGrenade().x, 16) << "well inside the hall";
        EXPECT_TRUE(mate.IsAlive());
    }
}

TEST_F(SquadGrenadier, DoesNotGiveWayToThePlayerDuringAThrow)
{
    constexpr BFVector3 kTarget = {19.6f, 9.3f, 0}; // seen through the doorway
    HumanAI& mate = Send({4.3f, 9.5f, 0});
    mate.ResetBehaviors();
    GetMate(0).mSimHuman->RequestTeleport({5.2f, 9.5f, 0}, true, 0);
    sMission->Live(0.1f);
    PostToLocalSlot(kMsgOrderGrenade, kTarget, std::uint8_t(HumanAIInventory::kFrag));
    const int grenades = mate.CountGrenades();
    const auto hasThrown = [&] { return mate.CountGrenades() < grenades && !mate.IsThrowing(); };
    EXPECT_TRUE(sMission->LiveUntil(hasThrown, kLongest));
    mate.mWay.mGiveWayTimer = 0.1f;
    EXPECT_TRUE(mate.UpdateGiveWay()) << "although the fuse still burns";
    EXPECT_LT(BFVector3::Distance(FollowGrenade(), kTarget), 3);
}

TEST_F(SquadMember, ComesToThePlayerWithoutAValidTarget)
{
    const SimHuman& player = *GetMate(0).mSimHuman;
    EXPECT_EQ(HumanSquadLeader::Find(player.GetObjectID())->GetSituation().position, player.GetPosition());
}

TEST_F(SquadMember, GetsOutOfAGapEnteredSideways)
{
    HumanAI& mate = TakeMate({8, 3, 0});
    mate.SetStance(kStanding);
    ASSERT_TRUE(sMission->LiveUntil([&mate] { return mate.mSimHuman->GetStance() == kStanding; }, 2));
    mate.mSimHuman->SetSideShape(true);
    mate.mSimHuman->PlaceAt({9.17f, 0.21f, 0});
    mate.mSimHuman->SetSideShape(false); // needs more room than there is
    const auto leaves = [] {
        HumanAI& loaded = GetMate(1);
        loaded.SetStance(kStanding);
        loaded.mBehaviors.PushFront(LocationBehavior::To({8, 6, 0}));
        return sMission->LiveUntil([&loaded] { return loaded.mBehaviors.IsEmpty(); }, 15) &&
               BFVector3::Distance(loaded.mFeetPosition, {8, 6, 0}) < 1 &&
               loaded.mSimHuman->mBody.mRadius == kHumanRadius;
    };
    mate.SetStance(kCrouched);
    sMission->Live(1);
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    EXPECT_TRUE(leaves());
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_TRUE(leaves()) << "after loading";
}

TEST(Hostage, DoesNotFightWhenAGuardDiesNearby)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    const auto find = [](const char* name) {
        return dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName(name));
    };
    HumanAI& hostage = *OzeAIMgr::Get()->GetHumanAIForSimHuman(find("Clerk"));
    hostage.SetAwarenessEnabled(true);
    mission.Live(1);
    SimHuman& guard = *find("Store guard");
    Kill(guard);
    EXPECT_TRUE(mission.LiveUntil([&] { return hostage.mFireTeam->IsCorpseKnown(guard.GetObjectID()); }, 5));
    EXPECT_TRUE(hostage.mFireTeam->mBehaviors.IsEmpty());
}

TEST(Guard, TakesCoverWhenSurrenderingUnderFire)
{
    TestMission mission("m01.mis");
    const auto find = [](const char* name) {
        return dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName(name));
    };
    Kill(*find("Store guard"));
    Kill(*find("Round guard"));
    HumanAI& last = *OzeAIMgr::Get()->GetHumanAIForSimHuman(find("Hall guard"));
    last.mSimHuman->RequestTeleport({19, 9, 0}, true, kBFPi);
    for (std::size_t member = 0; member < 4; ++member) { // the squad only makes noise
        GetMate(member).SetAwarenessEnabled(false);
        GetMate(member).mSimHuman->RequestTeleport({15, 7.3f + 1.1f * float(member), 0}, true, 0);
    }
    const auto isFleeing = [&last] {
        last.mMood.mSuppression = 1;
        PostToLocalSlot(kMsgShotNotice, GetMate(0).mSimHumanId, std::uint8_t(0), BFVector3{1, 0, 0}, 1.0f);
        return last.IsCurrentBehaviorType(FleeBehavior::kType);
    };
    ASSERT_TRUE(mission.LiveUntil(isFleeing, kLongest));
    last.mBehaviors.PushFront(MakeBehavior<WaitBehavior>(0.3f)); // interrupts the flight for a moment
    mission.Live(0.2f);
    EXPECT_NE(last.mSimHuman->mInventory.mWeaponSlot, Inventory::kNoSlot);
    EXPECT_TRUE(mission.LiveUntil([&last] { return last.IsSettledAtCoverPoint(); }, kLongest));
    EXPECT_EQ(last.mMood.mSurrenderState, AgentMood::kGivenUp);
    last.mMood.mCaptive = false; // as in older saved games, where such guards fought on
    const BFRef<ThrowGrenadeBehavior> grenade = ThrowGrenadeBehavior::At(GetMate(1).mPosition, 0);
    grenade->mSkipChecks = true;
    last.mBehaviors.PushFront(grenade);
    last.mSimHuman->mState.mControls.mAlertness = Alertness::kCombat;
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_EQ(find("Hall guard")->GetAgent()->mMood.mSurrenderState, AgentMood::kGivenUp);
    TestListener shots{kMsgFireRequest};
    mission.Live(10);
    EXPECT_TRUE(shots.Take().empty());
    EXPECT_EQ(find("Hall guard")->mState.mControls.mAlertness, Alertness::kGivenUp);
    const SimHuman& guard = *find("Hall guard");
    EXPECT_EQ(guard.mInventory.mWeaponSlot, Inventory::kNoSlot);
    EXPECT_EQ(OzeRulesMgr::Get()->CountActiveMembers(std::uint32_t(guard.mTeam)), 0);
    SimThrows::LaunchProjectile("flashbang.prj", guard.GetPosition(), {}, GetMate(0).mSimHumanId,
                                *guard.GetRoom());
    ASSERT_TRUE(mission.LiveUntil([&guard] { return guard.mState.mControls.mIsStunned; }, 5));
    mission.Live(0.5f);
    EXPECT_EQ(guard.mInventory.mWeaponSlot, Inventory::kNoSlot) << "must not draw the gun while stunned";
}

TEST(Guard, IsLeftAloneAfterSurrenderingByPlan)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    OzeSimulationMgr::Get()->FindControllerByName("Round guard")->LeaveWorld();
    auto& guard = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Hall guard"));
    guard.RequestTeleport({19, 9, 0}, true, kBFPi);
    HumanAI& mate = GetMate(1);
    mate.mSimHuman->RequestTeleport({15.2f, 9, 0}, true, 0);
    mate.SetAwarenessEnabled(true);
    ASSERT_TRUE(mission.LiveUntil([&mate] { return mate.mCombat->IsEngaged(); }, 5));
    guard.GetAgent()->mBehaviors.PushFront(MakeBehavior<SurrenderBehavior>());
    mission.Live(1);
    EXPECT_FALSE(mate.mCombat->IsEngaged());
    EXPECT_EQ(mate.mAwareness->GetContactCount(), 0u);
    EXPECT_FALSE(guard.IsDead());
}

TEST(Guard, SniperPostSurvivesPanicAndLoading)
{
    TestMission mission("drill.mis");
    BlindEverybody();
    const auto* const human =
        dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Sniper"));
    HumanAI& sniper = *OzeAIMgr::Get()->GetHumanAIForSimHuman(human);
    mission.Live(7);
    sniper.mCharacterClass = std::int32_t(ActorSide::Terrorist);
    PostToLocalSlot(kMsgSetAlertness, human->GetObjectID(), Alertness::kCombat);
    mission.Live(0.1f);
    sniper.mMood.mSuppression = 1;
    mission.Live(0.5f);
    EXPECT_TRUE(sniper.IsCurrentBehaviorType(SniperBehavior::kType));

    const auto getTimes = [] {
        const auto* const loaded =
            dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Sniper"));
        const HumanAI& agent = *OzeAIMgr::Get()->GetHumanAIForSimHuman(loaded);
        const auto* const post = dynamic_cast<const SniperBehavior*>(agent.mBehaviors.GetCurrent());
        return post ? std::array{post->mHideMin, post->mHideMax, post->mAimMin, post->mAimMax}
                    : std::array<float, 4>();
    };
    const std::array<float, 4> times = getTimes();
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_EQ(getTimes(), times);
}

TEST(Guard, PatrolKeepsThePaceOfItsPlanAfterAFight)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    const auto getGuard = [] {
        return dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Round guard"))
            ->GetAgent();
    };
    getGuard()->mFireTeam->mBehaviors.PushFront(
        MakeBehavior<TeamSettingBehavior>(AISetting::kPace, AgentBody::kRun));
    mission.Live(0.2f);
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    HumanAI& guard = *getGuard();
    guard.SetPace(AgentBody::kWalk); // as in cover
    guard.mCombat->Start(GetMate(0).mSimHumanId);
    mission.Live(0.2f);
    guard.mCombat->mEngaged = false;
    mission.Live(0.2f);
    EXPECT_EQ(guard.mBody.mPace, AgentBody::kRun);
}

TEST(Guard, PatrolContinuesAtEaseAfterLoading)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    const auto getGuard = [] {
        return dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Round guard"));
    };
    const auto getStep = [&](float seconds) {
        const BFVector3 start = getGuard()->GetPosition();
        mission.Live(seconds);
        return BFVector3::Distance(start, getGuard()->GetPosition());
    };
    mission.Live(10); // from now on, rests are possible
    EXPECT_TRUE(mission.LiveUntil([&getStep] { return getStep(0.5f) > 0.5f; }, 10));
    getGuard()->GetAgent()->RaiseWeapon();
    mission.Live(0.5f);
    EXPECT_TRUE(getGuard()->IsWeaponRaisedShown());
    std::stringstream saved;
    ASSERT_TRUE(OzeStateMgr::Get()->SaveGameToStream(saved));
    ASSERT_TRUE(OzeStateMgr::Get()->LoadGameFromStream(saved, 0));
    EXPECT_GT(getStep(1.5f), 0.5f);
    EXPECT_TRUE(getGuard()->IsWeaponRaisedShown()) << "an enemy may still be near";
    mission.Live(1.5f);
    EXPECT_FALSE(getGuard()->IsWeaponRaisedShown());
}

TEST(Guard, TeamClimbsALadderTogether)
{
    TestMission mission("m01.mis");
    BlindEverybody();
    std::vector<const HumanAI*> guards;
    for (const char* const name : {"Hall guard", "Store guard"}) {
        auto* const human = dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName(name));
        human->RequestTeleport({8 - 2 * float(guards.size()), 3, 0}, true, 0);
        guards.push_back(human->GetAgent());
    }
    BehaviorList& plan = guards[0]->mFireTeam->mBehaviors;
    plan.PushFront(MakeBehavior<TeamLocationBehavior>(BFVector3{11.5f, 1.2f, 2.4f}));
    EXPECT_TRUE(mission.LiveUntil([&plan] { return plan.IsEmpty(); }, 30));
    EXPECT_GT(std::min(guards[0]->mFeetPosition.z, guards[1]->mFeetPosition.z), 2);
}

// Mercenaries, a mob, a sniper, a patrol and clerks against a squad without orders.
TEST(SquadDrill, EndsWithoutAnError) // a separate suite, as suites run in parallel
{
    TestMission mission("drill.mis");
    PostToLocalSlot(kMsgToggleGodMode); // wounds would log an error: the commander has no voice here
    for (std::size_t member = 0; member < 4; ++member) { // starts the fight at once
        GetMate(member).mSimHuman->RequestTeleport({16.2f, 7.6f + 0.9f * float(member), 0}, true, 0);
    }
    const TestLog log;
    const auto isOver = [] {
        int fallen = 0;
        OzeAIMgr::Get()->VisitTeams([&fallen](const FireTeamAI& team) {
            for (const BFRef<HumanAI>& member : team.GetMembers()) {
                fallen += !member->IsAlive();
            }
        });
        return fallen >= 2;
    };
    EXPECT_TRUE(mission.LiveUntil(isOver, 30));
    mission.Live(4); // for the reactions of the others
    EXPECT_THAT(TestLog::Take(), testing::Not(testing::HasSubstr("[ERROR")));
}

} // namespace
