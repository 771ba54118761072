#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/TestPeople.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/TestMission.h"
#include "code/simulation/DamageInfo.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimProjectile.h"
#include "common/code/core/BFIntersect.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <memory>

namespace {

constexpr float kLongest = 12;
constexpr BFVector3 kTarget = {12.3f, 4, 0}; // seen from the other corner of the yard

FireTeamAI& GetSquad()
{
    return *OzeAIMgr::Get()->GetLocalFireTeam();
}

class GrenadeOrder : public testing::Test {
protected:
    static void SetUpTestSuite() // all tests share one mission, as starting the game is slow
    {
        sMission = std::make_unique<TestMission>("m01.mis");
        BlindEverybody();
        EXPECT_TRUE(OzeStateMgr::Get()->SaveGame("Start", "start.sav"));
        std::filesystem::remove_all("data/audio"); // each load would decode all recordings again
        SampleFolder::Scan();
    }
    static void TearDownTestSuite() { sMission = nullptr; }

    GrenadeOrder()
    {
        Load("start.sav");
        for (const std::size_t member : {0u, 1u, 2u, 3u}) {
            SimHuman& human = *GetSquad().GetMember(member)->mSimHuman;
            human.RequestTeleport({3 + float(member) * 1.2f, 10, 0}, true, 0);
            for (const std::size_t slot : {2u, 3u}) {
                if (Item* const item = human.mInventory.Get(slot)) {
                    item->Refill(human);
                }
            }
        }
        sMission->Live(1);
    }

    static void Load(const char* file)
    {
        OzeStateMgr& state = *OzeStateMgr::Get();
        ASSERT_TRUE(state.LoadGame(file));
        state.EnterLoadedGame();
        PostToLocalSlot(kMsgLoadGameFromBuffer); // usually sent by the loading screen
        sMission->Live(0.1f);
    }
    static void Order(HumanAIInventory::ItemKind kind = HumanAIInventory::kFrag)
    {
        PostToLocalSlot(kMsgOrderGrenade, kTarget, std::uint8_t(kind));
    }
    static bool IsUnderWay() { return GetSquad().mBehaviors.IsCurrentType(GrenadeOrderBehavior::kType); }
    static HumanAI* FindThrower() // null while nobody is sent
    {
        const auto& members = GetSquad().GetMembers();
        const auto thrower = std::ranges::find_if(members, [](const BFRef<HumanAI>& member) {
            return member->HasBehaviorType(ThrowGrenadeBehavior::kType);
        });
        return thrower == members.end() ? nullptr : thrower->Get();
    }
    static const SimProjectile* FindGrenade()
    {
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
            if (grenade && grenade->IsInWorld()) {
                return grenade;
            }
        }
        return nullptr;
    }
    static int CountGrenades()
    {
        int count = 0;
        for (const BFRef<HumanAI>& member : GetSquad().GetMembers()) {
            count += member->IsPlayer() ? 0 : member->CountGrenades();
        }
        return count;
    }

    static inline std::unique_ptr<TestMission> sMission;
};

TEST_F(GrenadeOrder, IsCarriedOutOnceInALoadedGame)
{
    const struct {
        const char* name;
        bool (*isThen)();
    } cases[] = {{"on his way", [] { return FindThrower() != nullptr; }},
                 {"with the grenade in his hand",
                  [] { return FindThrower()->IsMotionActive(HumanMotionSlot::kUseItem); }},
                 {"while it flies", [] { return FindGrenade() != nullptr; }}};
    for (const auto& [name, isThen] : cases) {
        SCOPED_TRACE(name);
        Load("start.sav");
        const int before = CountGrenades();
        Order();
        sMission->Live(0.1f);
        ASSERT_TRUE(sMission->LiveUntil(isThen, kLongest));
        ASSERT_TRUE(OzeStateMgr::Get()->SaveGame("Order", "order.sav"));
        Load("order.sav");
        EXPECT_TRUE(IsUnderWay());
        EXPECT_TRUE(sMission->LiveUntil([] { return !IsUnderWay(); }, kLongest));
        EXPECT_EQ(CountGrenades(), before - 1);
        EXPECT_EQ(OzeAIMgr::Get()->mCurrentOrder, OzeAIMgr::kNoOrder);
        EXPECT_FALSE(GetSquad().mFormationSuspended);
    }
}

TEST_F(GrenadeOrder, IsCarriedOutOnceWithTheLastOfItsKind)
{
    const SimHuman& mate = *GetSquad().GetMember(1)->mSimHuman;
    Inventory::SendMessageAdd(mate.GetObjectID(), 3, *OzeDataMgr::Get()->GetDataFile("flashbang.prj"),
                              ProjectileItem::kClassID, 0);
    for (const std::size_t slot : {2u, 3u}) { // a frag grenade and the flashbang
        dynamic_cast<ProjectileItem&>(*mate.mInventory.Get(slot)).SetUses(1);
    }
    const int before = CountGrenades();
    Order(HumanAIInventory::kFlash);
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    EXPECT_TRUE(sMission->LiveUntil([] { return !IsUnderWay(); }, kLongest));
    EXPECT_EQ(CountGrenades(), before - 1);
}

TEST_F(GrenadeOrder, AnotherMemberThrowsIfTheThrowerDies)
{
    Order();
    ASSERT_TRUE(sMission->LiveUntil([] { return FindThrower() != nullptr; }, 1));
    SimHuman& first = *FindThrower()->mSimHuman;
    DamageInfo shot;
    shot.mKind = kFatalDamage;
    first.ApplyDamage(shot);
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    EXPECT_NE(FindGrenade()->GetThrower(), first.GetObjectID());
}

TEST_F(GrenadeOrder, ThrowerStaysNearTheOrderingPlayer)
{
    SimHuman &first = *GetSquad().GetMember(0)->mSimHuman, &second = *GetSquad().GetMember(1)->mSimHuman;
    second.mState.mLife.mIsLedByAI = false;
    first.RequestTeleport({2, 2, 0}, true, 0);
    sMission->Live(0.1f);
    PostToLocalSlot(kMsgOrderGrenade, kTarget, std::uint8_t(HumanAIInventory::kFrag), second.GetObjectID());
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    EXPECT_LT(BFVector3::Distance(FindThrower()->mFeetPosition, second.GetFeetPosition()), 5);
}

TEST_F(GrenadeOrder, ThrowerMayComeFromTheHall)
{
    const auto& objects = OzeSimulationMgr::Get()->GetSimObjects();
    const auto isDoor = [](const BFRef<OzeSimController>& object) {
        return dynamic_cast<SimDoor*>(object.Get()) != nullptr;
    };
    PostMessageToTeamMask0(kPlayersTeam, kMsgOperateDoor,
                           (*std::ranges::find_if(objects, isDoor))->GetObjectID(),
                           GetSquad().GetMember(0)->mSimHumanId, std::uint8_t(1));
    for (const std::size_t mate : {1u, 2u, 3u}) {
        GetSquad().GetMember(mate)->mSimHuman->RequestTeleport({20.5f, 6 + float(mate) * 1.2f, 0}, true, 0);
    }
    sMission->Live(1);
    Order();
    EXPECT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
}

TEST_F(GrenadeOrder, GoesOffBeforeTheSquadComesToTheDoor)
{
    GetSquad().GetMember(0)->mSimHuman->RequestTeleport({5, 9, 0}, true, 0);
    sMission->Live(0.5f);
    PostToLocalSlot(kMsgOrderGrenade, BFVector3{12.5f, 8.5f, 0}, std::uint8_t(HumanAIInventory::kFrag));
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    EXPECT_TRUE(GetSquad().mBehaviors.ContainsType(ClearRoomBehavior::kType));
    EXPECT_TRUE(sMission->LiveUntil([] { return !FindGrenade(); }, kLongest));
    for (const BFRef<HumanAI>& member : GetSquad().GetMembers()) {
        EXPECT_TRUE(member->IsAlive()) << member->mSimHuman->GetName();
    }
}

TEST_F(GrenadeOrder, FightingMemberRunsFromTheBlast)
{
    Order();
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    HumanAI& mate = *GetSquad().GetMember(FindThrower() == GetSquad().GetMember(1) ? 2 : 1);
    const auto* const guard = OzeSimulationMgr::Get()->FindControllerByName("Hall guard");
    mate.mSimHuman->RequestTeleport({13.2f, 4.6f, 0}, true, 0); // where the grenade lands
    mate.mCombat->Start(guard->GetObjectID());
    ASSERT_TRUE(sMission->LiveUntil([] { return !FindGrenade(); }, kLongest));
    EXPECT_FALSE(mate.mCombat->IsEngaged()) << "would walk backwards";
    EXPECT_FALSE(mate.mSimHuman->IsDead() || mate.mSimHuman->IsWounded());
}

TEST_F(GrenadeOrder, KeepsTheThrowerOutOfThePlayersLineOfFire)
{
    const HumanAI& player = *GetSquad().GetFirstPlayerMember();
    const BFVector3 way = kTarget - player.mFeetPosition;
    player.mSimHuman->RequestTeleport(player.mFeetPosition, true, YawOf(way));
    for (const std::size_t mate : {1u, 2u, 3u}) { // in front of the player's gun, which fires over them
        GetSquad().GetMember(mate)->mSimHuman->RequestTeleport(
            player.mFeetPosition + way.GetNormalized() * float(mate) * 1.3f, true, 0);
    }
    PostToLocalSlot(kMsgLookPitch, player.mSimHumanId, 1.0f);
    PostToLocalSlot(kMsgFireWeapon, player.mSimHumanId, true);
    sMission->Live(0.5f);
    Order();
    ASSERT_TRUE(sMission->LiveUntil([] { return FindGrenade() != nullptr; }, kLongest));
    const BFVector3 from = player.mFeetPosition, thrower = FindThrower()->mFeetPosition;
    EXPECT_GT(BFVector3::Distance(ClosestPointOnSegment({from, kTarget}, thrower), thrower), 0.6f);
    PostToLocalSlot(kMsgFireWeapon, player.mSimHumanId, false);
}

} // namespace
