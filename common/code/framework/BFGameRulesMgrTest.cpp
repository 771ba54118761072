/*
 * Drives the rules manager with posted messages and direct calls, then compares its masks with bit
 * patterns worked out by hand. Every test gets its own managers and so starts with the host alone
 * in all teams. The checks directly follow the posts, so they need the messages to be handled by
 * the time the post returns.
 */
#include "common/code/framework/BFGameRulesMgr.h"

#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

using R = BFGameRulesMgr;

void Tell(std::uint16_t id, std::uint8_t slot, std::uint8_t team, std::uint8_t kind)
{
    PostToLocalSlot(id, slot, team, kind);
}

class BFGameRulesMgrTest : public testing::Test {
protected:
    TestManagers mManagers;
    // Must be declared after mManagers, because members are initialized in order and this one
    // refers into it.
    R& mRules = mManagers.rules;
};

TEST_F(BFGameRulesMgrTest, MachineLeavesATeamWithItsLastPlayer)
{
    Tell(kMsgSlotJoinsTeam, 4, kPlayersTeam, R::kOthers);
    Tell(kMsgSlotJoinsTeam, 5, kPlayersTeam, R::kOthers);
    // Slots 4 and 5 both belong to machine 2, so its bit 2 joins the host's bit 0.
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kMembers), 0b101u);
    EXPECT_EQ(mRules.GetSlotMask(kPlayersTeam, R::kOthers), 0b110000u);
    EXPECT_EQ(mRules.GetSlotMask(kWholeGameTeam, R::kOthers), 0b110000u);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kLocal), 1u);
    Tell(kMsgSlotLeavesTeam, 4, kPlayersTeam, R::kOthers);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kOthers), 0b100u);
    Tell(kMsgSlotLeavesTeam, 5, kPlayersTeam, R::kOthers);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kOthers), 0u);
}

TEST_F(BFGameRulesMgrTest, DisconnectedMachineLeavesAllTeams)
{
    Tell(kMsgSlotJoinsTeam, 4, kPlayersTeam, R::kOthers);
    Tell(kMsgSlotJoinsTeam, 4, kWaitingTeam, R::kOthers);
    // The handler reads a signed byte, hence the cast.
    PostToLocalSlot(kMsgMachineGone, std::int8_t(2));
    for (std::uint8_t team = 0; team < kRulesTeamCount; ++team) {
        EXPECT_EQ(mRules.GetMachineMask(team, R::kMembers), 1u);
        EXPECT_EQ(mRules.GetSlotMask(team, R::kMembers) & ~1u, 0u);
    }
}

TEST_F(BFGameRulesMgrTest, AuthorityFallsBackToTheHost)
{
    mRules.SetTeamAuthority(2, kPlayersTeam);
    EXPECT_EQ(mRules.GetAuthority(kPlayersTeam), 2);
    Tell(kMsgSlotJoinsTeam, 4, kPlayersTeam, R::kAuthority);
    Tell(kMsgSlotLeavesTeam, 4, kPlayersTeam, R::kAuthority);
    EXPECT_EQ(mRules.GetAuthority(kPlayersTeam), 0);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kAuthority), 1u);
    // The host already is the authority here, so its member bit is cleared and must be set again
    // within the call.
    mRules.SetTeamAuthority(0, kPlayersTeam); // as after a replay
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kMembers), 1u);
}

TEST_F(BFGameRulesMgrTest, InvalidSlotsAndTeamsAreRefused)
{
    // These three messages each have one value just past its range: slot 36, team 6 and kind 4.
    Tell(kMsgSlotJoinsTeam, kPlayerSlotCount, kPlayersTeam, R::kOthers);
    Tell(kMsgSlotJoinsTeam, 4, kRulesTeamCount, R::kOthers);
    Tell(kMsgSlotLeavesTeam, 4, kPlayersTeam, 4);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kMembers), 1u);
}

TEST_F(BFGameRulesMgrTest, ClientIsALocalMemberOfTheWholeGameOnly)
{
    mRules.SetLocalMachine(3, true);
    EXPECT_EQ(GetLocalMachine(), 3);
    EXPECT_EQ(mRules.GetMachineMask(kWholeGameTeam, R::kLocal), 0b1000u);
    EXPECT_EQ(mRules.GetSlotMask(kWholeGameTeam, R::kLocal), 0b11000000u);
    EXPECT_EQ(mRules.GetMachineMask(kPlayersTeam, R::kLocal), 0u);
}

} // namespace
