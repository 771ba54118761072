#include "code/ai/OzeAIMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/TestCharacters.h"

namespace {

class SimPlayersTest : public testing::Test {
protected:
    SimPlayersTest()
    {
        OzeGameConstants::Create("Test");
        OzeAIMgr::Create()->Initialize();
        PostToLocalSlot(kMsgAddCompany, "Corvale", 0u, true, std::int32_t(1));
        PostToLocalSlot(kMsgAddPlatoon, "Corvale", 0u, 0u, std::int32_t(1));
        PostToLocalSlot(kMsgAddFireTeam, "Corvale", 0u, 0u, 0u, "");
        OzeAIMgr::Get()->AddCompany(0, "Corvale");
        OzeAIMgr::Get()->AddPlatoon(0, 0, "Corvale");
        OzeAIMgr::Get()->AddFireTeam(0, 0, 0, "Corvale");
        OzeStateMgr& state = *OzeStateMgr::Get();
        state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kHost));
        state.GetGameInfo().mTimeLimit = 0;
        for (const std::uint8_t slot : {kFirst, kSecond, kEnemy}) {
            state.GetPlayer(slot).mIsOccupied = true;
            state.GetGameInfo().SetSlotTeam(
                slot == kEnemy ? OzeGameInfo::kMercenaries : OzeGameInfo::kCorvale, slot);
        }
    }
    ~SimPlayersTest() override
    {
        OzeSimulationMgr::Get()->Notify(0);
        OzeAIMgr::Destroy();
    }
    static SimHuman* ComeBack(std::uint8_t slot)
    {
        PostToLocalSlot(kMsgRequestRespawn, slot, 0u, 0u, 0u, BFVector3{5, 9, 0}, 1.0f);
        return SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetSlotObjectId(slot));
    }

    static constexpr std::uint8_t kFirst = 2, kSecond = 4, kEnemy = 6;
    TestThings mThings;
    const TestCharacters mCharacters;
};

TEST_F(SimPlayersTest, RespawnReusesTheOldBody)
{
    SimHuman* const human = ComeBack(kFirst);
    ASSERT_TRUE(human);
    EXPECT_TRUE(human->IsInWorld());
    EXPECT_TRUE(human->mInventory.GetSelectedWeapon());
    PostToLocalSlot(kMsgPlayerHumanDied, human->GetObjectID());
    EXPECT_FALSE(human->IsInWorld());
    EXPECT_EQ(OzeStateMgr::Get()->GetSlotObjectId(kFirst), -1);
    OzeStateMgr::Get()->GetPlayer(kFirst).mDetails.mIsOut = true;
    EXPECT_EQ(ComeBack(kFirst), human);
    EXPECT_TRUE(human->IsInWorld());
    EXPECT_FALSE(OzeStateMgr::Get()->GetPlayer(kFirst).mDetails.mIsOut);
    EXPECT_FALSE(ComeBack(10)) << "the slot is empty";
}

TEST_F(SimPlayersTest, RespawnSynchronizesTheClockFirst)
{
    std::vector<std::uint16_t> told; // messages to the player's machine, whose clock may be behind
    OzeMessageMgr::Get()->SetRemoteSender(
        [&told](BFGameMessage& message, BFStreamable*) { told.push_back(message.GetID()); });
    ASSERT_TRUE(ComeBack(kFirst));
    OzeMessageMgr::Get()->SetRemoteSender({});
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.front(), kMsgClockState);
}

TEST_F(SimPlayersTest, HumanOfALeavingPlayerDies)
{
    const SimHuman* const human = ComeBack(kFirst);
    ASSERT_TRUE(human);
    PostToLocalSlot(kMsgSlotLeavesTeam, kFirst, kPlayersTeam, BFGameRulesMgr::kMembers);
    EXPECT_TRUE(human->IsDead());
}

TEST_F(SimPlayersTest, HumanWithoutModelsStaysOutOfTheWorld)
{
    BFCharacterDataMgr::ClearSkeletons();
    const SimHuman* const human = ComeBack(kFirst);
    ASSERT_TRUE(human);
    EXPECT_FALSE(human->IsInWorld());
    EXPECT_NE(TestLog::Take().find("Could not initialize models for actor file"), std::string::npos);
}

TEST_F(SimPlayersTest, SpectatorsWatchOnlyTheirOwnSide)
{
    struct Listener {
        void Note(const BFGameMessage& message) { message.Get(1, target); }
        std::uint8_t target = kNoPlayerSlot;
    } listener;
    OzeMessageMgr::Get()->RegisterHandler(kMsgSpectateSlot, BFMemberCallback(&listener, &Listener::Note));
    EXPECT_TRUE(OzeSimulationMgr::SpectateNextPlayer(kFirst, kFirst, true));
    EXPECT_EQ(listener.target, kSecond);
    EXPECT_FALSE(OzeSimulationMgr::SpectateNextPlayer(kFirst, kSecond, true)) << "the side has two players";
    EXPECT_FALSE(OzeSimulationMgr::SpectateNextPlayer(kEnemy, kEnemy, false));
    OzeMessageMgr::Get()->UnregisterHandler(kMsgSpectateSlot, &listener);
}

TEST_F(SimPlayersTest, ObserveKeysCycleThroughOtherHumans)
{
    const std::int32_t first = ComeBack(kFirst)->GetObjectID(), second = ComeBack(kSecond)->GetObjectID();
    const struct {
        const char* name;
        std::uint16_t id;
        bool isPressed;
        std::int32_t observed;
    } kCases[] = {
        {"a key counts when it is let go", kMsgObserveNextHuman, true, -1},
        {"from nobody to the first", kMsgObserveNextHuman, false, first},
        {"on", kMsgObserveNextHuman, false, second},
        {"round", kMsgObserveNextHuman, false, first},
        {"and back", kMsgObservePreviousHuman, false, second},
    };
    for (const auto& c : kCases) {
        PostToLocalSlot(c.id, c.isPressed);
        EXPECT_EQ(OzeSimulationMgr::Get()->GetObservedHuman(), c.observed) << c.name;
    }
}

} // namespace
