#include "code/main/OzeGameInfo.h"

#include "common/code/framework/TestManagers.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

std::string Write(const BFStreamable& record)
{
    std::ostringstream out;
    record.WriteBin(out);
    return out.str();
}

OzeGameInfo MakeInfo()
{
    OzeGameInfo info;
    info.mGameName = "Harbour";
    info.mGameType = OzeGameInfo::kRetrieval;
    info.SetNumberOfRounds(2);
    info.mMapList[1] = "dock.mis";
    info.SetSlotTeam(OzeGameInfo::kMercenaries, 5);
    info.mTimeLimit = 600;
    info.mFlags[OzeGameInfo::kTeamsLocked] = 1;
    return info;
}

TEST(OzeGameInfo, SurvivesItsBinaryForm)
{
    OzeGameInfo sent = MakeInfo();
    sent.mTeams[OzeGameInfo::kMercenaries].score = 7;
    const std::string bytes = Write(sent);
    // The host's description, the numbers, and the missions at the end.
    const std::size_t description = 4 + 3 + 4 + 3 + 8 + 1 + 4 + 7 + 1;
    const std::size_t numbers = 4 + 4 * 20 + 4 + 4 + 8 + 6 + 12 + 4 + 6;
    EXPECT_EQ(bytes.size(), description + numbers + 4 + 8 + 4 + 8);
    EXPECT_EQ(bytes[description], OzeGameInfo::kRetrieval);
    EXPECT_EQ(bytes[description + 4 + 2 * 20], 0x20); // slot 5 in team 2

    OzeGameInfo read; // starts with five missions
    std::istringstream in(bytes);
    read.ReadBin(in);
    EXPECT_TRUE(in);
    EXPECT_EQ(Write(read), bytes);
    EXPECT_THAT(read.mMapList, testing::ElementsAre(OzeGameInfo::kRandomMission, "dock.mis"));
}

TEST(OzeGameInfo, OnlyAssignmentCopiesTheScores)
{
    OzeGameInfo info = MakeInfo();
    info.mTeams[OzeGameInfo::kMercenaries].score = 7;
    const BFRef<BFGameInfo> clone = info.Clone();
    const auto& copy = dynamic_cast<const OzeGameInfo&>(*clone);
    EXPECT_EQ(copy.GetTeamOfSlot(5), OzeGameInfo::kMercenaries);
    EXPECT_EQ(copy.mMapList[1], "dock.mis");
    EXPECT_EQ(copy.mTeams[OzeGameInfo::kMercenaries].score, 0);
    OzeGameInfo assigned;
    assigned = info;
    EXPECT_EQ(assigned.mTeams[OzeGameInfo::kMercenaries].score, 7);

    BFGameInfo plain; // an answer from a host of another kind
    plain.mGameName = "Old";
    assigned.CopyFrom(plain);
    EXPECT_EQ(assigned.mGameName, "Old");
    EXPECT_EQ(assigned.mTimeLimit, 600);
}

TEST(OzeGameInfo, ASlotIsInOneTeamAtMost)
{
    OzeGameInfo info;
    EXPECT_EQ(info.GetTeamOfSlot(5), -1);
    EXPECT_EQ(info.GetTeamOfSlot(255), -1);
    info.SetSlotTeam(OzeGameInfo::kCorvale, 5);
    EXPECT_EQ(info.ChooseTeamForNewcomer(), OzeGameInfo::kMercenaries);
    info.SetSlotTeam(OzeGameInfo::kMercenaries, 5);
    EXPECT_EQ(info.GetTeamOfSlot(5), OzeGameInfo::kMercenaries);
    EXPECT_EQ(info.CountTeamedSlots(), 1u);
    EXPECT_EQ(info.ChooseTeamForNewcomer(), OzeGameInfo::kCorvale);
    info.SetSlotTeam(OzeGameInfo::kCorvale, 35);
    info.SetSlotTeam(OzeGameInfo::kCorvale, 34);
    info.mGameType = OzeGameInfo::kTerroristHunt;
    EXPECT_EQ(info.ChooseTeamForNewcomer(), OzeGameInfo::kCorvale);
}

TEST(OzeGameInfo, RoundsFollowTheMapList)
{
    OzeGameInfo info;
    info.mMapList[0] = "a.mis";
    info.mMapList[2] = "c.mis";
    info.SetNumberOfRounds(3);
    info.SetNumberOfRounds(4);
    EXPECT_THAT(info.mMapList, testing::ElementsAre("a.mis", OzeGameInfo::kRandomMission, "c.mis",
                                                    OzeGameInfo::kRandomMission));
    info.SetCurrentRound(2);
    EXPECT_EQ(info.mCurrentMap, "c.mis");
    info.NextRound();
    info.NextRound();
    EXPECT_EQ(info.mCurrentRound, 0);
    EXPECT_EQ(info.mCurrentMap, "a.mis");
    info.SetCurrentRound(200); // from a host with a longer list
    EXPECT_TRUE(info.mCurrentMap.IsEmpty());
}

TEST(OzeGameInfo, HostSendsTheRoundToTheOthers)
{
    TestManagers managers;
    managers.rules.SetLocalMachine(0, false);
    PostToLocalSlot(kMsgSlotJoinsTeam, std::uint8_t(4), kPlayersTeam, BFGameRulesMgr::kOthers);
    static std::uint64_t sentTo;
    sentTo = 0;
    OzeMessageMgr::Get()->SetRemoteSender([](BFGameMessage& message, BFStreamable*) {
        std::uint8_t round = 0;
        if (message.GetID() == kMsgSetRound && message.Read(round) && round == 3) {
            sentTo = message.GetDestination();
        }
    });
    OzeGameInfo info;
    info.SetCurrentRound(3);
    EXPECT_EQ(sentTo, 0b100u);
}

} // namespace
