#include "code/data/MissionData.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/TestGame.h"
#include "code/network/OzeNetworkMgr.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/GamePort.h"

#include <gmock/gmock.h>

namespace {

void Tell(std::uint16_t id, std::uint8_t slot)
{
    PostToLocalSlot(id, slot, std::uint8_t(kPlayerTableTeam), std::uint8_t(BFGameRulesMgr::kMembers),
                    "Player " + std::to_string(slot), 0, -1, "", false);
}

TEST(DedicatedServer, EveryKindOfMatchCanBegin)
{
    const struct {
        const char* mission;
        int places;
        float limit;
    } kCases[] = {{"mp01.mis", 16, 300}, {"m01.mis", 4, 0}, {"m01_th_rev.mis", 4, 0}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.mission);
        const SampleFolder folder;
        const MissionData data;
        const TestGame game({"-server", "-mission", c.mission});
        const OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
        EXPECT_EQ(info.mMaxPlayers, c.places);
        EXPECT_EQ(info.mTimeLimit, c.limit);
        OzeRulesMgr::Get()->RunRemoteCommand({"password", "open"});
        OzeRulesMgr::Get()->RunRemoteCommand({"nextmap", c.mission});
        EXPECT_THAT(BFConsole::Get().GetLine(0), testing::StartsWith("Next round"));
        for (const std::uint8_t slot : std::initializer_list<std::uint8_t>{2, 4, 6}) {
            Tell(kMsgSlotJoinsTeam, slot);
        }
        Tell(kMsgSlotLeavesTeam, 4); // the only player of the second team in a team match
        EXPECT_EQ(OzeRulesMgr::Get()->GetStartCondition(), OzeRulesMgr::kMayStart);
    }
}

TEST(DedicatedServer, DoesNotStartWithAnUnknownMission)
{
    const SampleFolder folder;
    const MissionData data;
    const TestGame game({"-server", "-mission", "mp1.mis"});
    EXPECT_FALSE(OzeNetworkMgr::Get()->GetNetworkInfo());
}

TEST(DedicatedServer, MatchIsResetOnceAllPlayersHaveLeft)
{
    const SampleFolder folder;
    const MissionData data;
    const TestGame game({"-server"});
    std::int32_t& won = OzeStateMgr::Get()->GetGameInfo().mTeams[OzeGameInfo::kCorvale].roundsWon;
    Tell(kMsgSlotJoinsTeam, 2);
    Tell(kMsgSlotJoinsTeam, 4);
    won = 1;
    Tell(kMsgSlotLeavesTeam, 4);
    EXPECT_EQ(won, 1);
    Tell(kMsgSlotLeavesTeam, 2);
    EXPECT_EQ(won, 0);
}

TEST(DedicatedServer, SecondServerOnAMachineIsReachable)
{
    const SampleFolder folder;
    const BFGameKTPSettings settings;
    const BFWinKTPNetworkInfo first(nullptr, kGamePort, settings);
    const TestGame game({"-server"});
    const BFWinKTPNetworkInfo* const own = OzeNetworkMgr::Get()->GetNetworkInfo();
    ASSERT_TRUE(own);
    EXPECT_TRUE(own->GetLocalAddress(BFAddress::kRaw).SameHost(first.GetLocalAddress(BFAddress::kRaw)));
}

TEST(DedicatedServer, WhispersReachSenderAndAddressee)
{
    const SampleFolder folder;
    const TestGame game({"-server"});
    for (const std::uint8_t slot : std::initializer_list<std::uint8_t>{2, 4, 6}) {
        PostToLocalSlot(kMsgSlotJoinsTeam, slot, std::uint8_t(kTalkTeam),
                        std::uint8_t(BFGameRulesMgr::kOthers), "", 0, -1, "", false);
    }
    std::uint64_t machines = 0;
    OzeMessageMgr::Get()->SetRemoteSender(
        [&machines](BFGameMessage& message, BFStreamable*) { machines = message.GetDestination(); });
    PostToLocalSlot(kMsgChatLine, 0xFFFFFFFF, "hello", std::uint8_t(2), std::uint8_t(6),
                    std::uint8_t(OzeNetworkMgr::kToPlayer));
    EXPECT_EQ(machines, 0b1010u);
}

struct Newcomers : BFNetworkMgr {
    using BFNetworkMgr::OnUserJoined;
};

TEST(DedicatedServer, TellsTheMissionToPlayersWhoJoinAsItStarts)
{
    const SampleFolder folder;
    const MissionData data;
    const TestGame game({"-server", "-mission", "m01.mis"});
    OzeStateMgr::Get()->LaunchMatch();
    std::vector<std::uint16_t> told;
    OzeMessageMgr::Get()->SetRemoteSender(
        [&told](BFGameMessage& message, BFStreamable*) { told.push_back(message.GetID()); });
    (OzeNetworkMgr::Get()->*&Newcomers::OnUserJoined)(1, BFNamedRecord());
    EXPECT_THAT(told, testing::IsSupersetOf(
                          {kMsgSetMissionName, kMsgLockMission, kMsgAddObjective, kMsgSetSkillLevel}));
}

} // namespace
