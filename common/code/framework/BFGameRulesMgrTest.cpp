#include "common/code/framework/BFGameRulesMgr.h"

#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

using R = BFGameRulesMgr;

void Tell(std::uint16_t id, std::uint8_t slot, std::uint8_t team, std::uint8_t kind)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->AddUChar(slot);
    message->AddUChar(team);
    message->AddUChar(kind);
    PostToLocalSlot(*message);
}

class BFGameRulesMgrTest : public testing::Test {
protected:
    TestManagers mManagers;
    R& mRules = mManagers.rules;
};

TEST_F(BFGameRulesMgrTest, AMachineStaysWhileOneOfItsPlayersDoes)
{
    Tell(kMsgSlotJoinsTeam, 4, 1, 3);
    Tell(kMsgSlotJoinsTeam, 5, 1, 3);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kMembers), 0b101u);
    EXPECT_EQ(mRules.GetSlotMask(1, R::kOthers), 0b110000u);
    EXPECT_EQ(mRules.GetSlotMask(0, R::kOthers), 0b110000u);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kLocal), 1u);
    Tell(kMsgSlotLeavesTeam, 4, 1, 3);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kOthers), 0b100u);
    Tell(kMsgSlotLeavesTeam, 5, 1, 3);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kOthers), 0u);
}

TEST_F(BFGameRulesMgrTest, AMachineThatIsGoneLeavesAllItsTeams)
{
    Tell(kMsgSlotJoinsTeam, 4, 1, 3);
    Tell(kMsgSlotJoinsTeam, 4, 5, 3);
    const BFRef<BFGameMessage> gone = BFGameMessage::Create(kMsgMachineGone);
    gone->AddChar(2);
    PostToLocalSlot(*gone);
    for (std::uint8_t team = 0; team < R::kTeams; ++team) {
        EXPECT_EQ(mRules.GetMachineMask(team, R::kMembers), 1u);
        EXPECT_EQ(mRules.GetSlotMask(team, R::kMembers) & ~1u, 0u);
    }
}

TEST_F(BFGameRulesMgrTest, TheAuthorityFallsBackToTheHost)
{
    mRules.SetTeamAuthority(2, 1);
    EXPECT_EQ(mRules.GetAuthority(1), 2);
    Tell(kMsgSlotJoinsTeam, 4, 1, 2);
    Tell(kMsgSlotLeavesTeam, 4, 1, 2);
    EXPECT_EQ(mRules.GetAuthority(1), 0);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kAuthority), 1u);
}

TEST_F(BFGameRulesMgrTest, ImpossibleSlotsAndTeamsAreRefused)
{
    Tell(kMsgSlotJoinsTeam, 36, 1, 3);
    Tell(kMsgSlotJoinsTeam, 4, 6, 3);
    Tell(kMsgSlotLeavesTeam, 4, 1, 4);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kMembers), 1u);
}

TEST_F(BFGameRulesMgrTest, AClientIsItsOwnMemberOfTheWholeGame)
{
    mRules.SetLocalMachine(3, true);
    EXPECT_EQ(GetLocalMachine(), 3);
    EXPECT_EQ(mRules.GetMachineMask(0, R::kLocal), 0b1000u);
    EXPECT_EQ(mRules.GetSlotMask(0, R::kLocal), 0b11000000u);
    EXPECT_EQ(mRules.GetMachineMask(1, R::kLocal), 0u);
}

} // namespace
