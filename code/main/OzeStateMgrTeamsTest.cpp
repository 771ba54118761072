#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

using Info = OzeGameInfo;

class OzeStateMgrTeams : public testing::Test { // a host without players
protected:
    OzeStateMgrTeams()
        : mRules(*OzeRulesMgr::Create()), mState(*OzeStateMgr::Create()), mInfo(mState.GetGameInfo())
    {
        mRules.Initialize("Test", 0, 0, 0);
        mState.BFRunnable::Initialize();
        mState.SetState(BFGameStateMgr::MakeState(3, BFGameStateMgr::kHost));
        OzeMessageMgr::Get()->RegisterHandler(kMsgKickMachine,
                                              BFMemberCallback(this, &OzeStateMgrTeams::HandleKick));
    }
    ~OzeStateMgrTeams() override
    {
        OzeStateMgr::Destroy();
        OzeRulesMgr::Destroy();
    }
    void HandleKick(const BFGameMessage& message) { message.Read(mKicked); }

    void AddPlayers(std::uint32_t team, std::initializer_list<std::uint8_t> slots)
    {
        for (const std::uint8_t slot : slots) {
            mState.GetPlayer(slot).mIsOccupied = true;
            mInfo.SetSlotTeam(team, slot);
        }
    }
    void Request(std::uint8_t machine, std::uint8_t slot, std::uint32_t team)
    {
        mRules.SetLocalMachine(machine, false); // becomes the message's source
        const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgRequestTeam);
        mRules.SetLocalMachine(0, false);
        message->Add(slot);
        message->Add(team);
        PostToLocalSlot(*message);
    }

    TestManagers mManagers;
    OzeRulesMgr& mRules;
    OzeStateMgr& mState;
    Info& mInfo;
    std::int8_t mKicked = -1;
};

TEST_F(OzeStateMgrTeams, PlayerChangesTeamWhenThereIsRoom)
{
    AddPlayers(Info::kMercenaries, {2, 4, 6, 8, 10, 12, 14});
    AddPlayers(Info::kCorvale, {16, 18, 19, 20});
    const struct {
        const char* name;
        std::uint8_t machine, slot;
        std::uint32_t team;
        int becomes;
    } kCases[] = {
        {"two players don't fit", 9, 18, Info::kMercenaries, Info::kCorvale},
        {"not for another machine's player", 9, 16, Info::kMercenaries, Info::kCorvale},
        {"no such team", 8, 16, 4, Info::kCorvale},
        {"the eighth", 8, 16, Info::kMercenaries, Info::kMercenaries},
        {"no ninth", 10, 20, Info::kMercenaries, Info::kCorvale},
    };
    Request(8, 16, Info::kMercenaries);
    EXPECT_EQ(mInfo.GetTeamOfSlot(16), Info::kCorvale) << "while the host keeps the teams even";
    mInfo.mAutoTeams = 0;
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Request(c.machine, c.slot, c.team);
        EXPECT_EQ(mInfo.GetTeamOfSlot(c.slot), c.becomes);
    }
    mInfo.mGameType = Info::kTerroristHunt;
    Request(8, 16, Info::kMercenaries);
    EXPECT_EQ(mInfo.GetTeamOfSlot(16), Info::kCorvale);
}

TEST_F(OzeStateMgrTeams, PlayersOfOneMachineChangeTeamTogether)
{
    AddPlayers(Info::kCorvale, {0, 1});
    mState.GetPlayer(1).mDetails.mIsReady = 1;
    mState.GetPlayer(1).mDetails.mLoadout.mSlots[0].file = "other.gun";
    mState.AssignTeam(Info::kMercenaries, 0);
    EXPECT_EQ(mInfo.GetTeamOfSlot(1), Info::kMercenaries);
    EXPECT_FALSE(mState.GetPlayer(1).mDetails.mIsReady);
    EXPECT_NE(mState.GetPlayer(1).mDetails.mLoadout.mSlots[0].file, "other.gun");
}

TEST_F(OzeStateMgrTeams, SecondPlayerSharesTheFirstOnesLookAndReadyState)
{
    AddPlayers(Info::kMercenaries, {0, 1});
    GetOwnDetails().mLook.mModelSet = "e_guard_01.cms";
    SubmitOwnDetails();
    SetOwnReady(true);
    EXPECT_EQ(mState.GetPlayer(1).mDetails.mLook.mModelSet, "e_guard_01.cms");
    EXPECT_TRUE(mState.IsEverybodyReady()) << "otherwise a server waits for ever";
}

TEST_F(OzeStateMgrTeams, UnevenTeamsAreRebalanced)
{
    AddPlayers(Info::kCorvale, {0, 2, 4, 6});
    AddPlayers(Info::kMercenaries, {8, 10});
    AddPlayers(Info::kSpectators, {12});
    mState.AutoBalanceTeams();
    EXPECT_EQ(mInfo.mTeams[Info::kCorvale].slots, 0b1010101u); // 4 and 3 are even enough
    EXPECT_EQ(mInfo.GetTeamOfSlot(12), Info::kMercenaries);

    AddPlayers(Info::kCorvale, {14, 15});
    mState.AutoBalanceTeams();
    EXPECT_EQ(mInfo.mTeams[Info::kMercenaries].slots, 0b1000100010101u); // 0, 2, 4, 8 and 12
    EXPECT_EQ(mInfo.mTeams[Info::kCorvale].slots, 0b1100010001000000u);  // 6, 10 and both of machine 7

    mInfo.ClearTeams();
    for (std::uint8_t slot = 0; slot < 14; ++slot) {
        mState.GetPlayer(slot).Reset();
    }
    AddPlayers(Info::kCorvale, {2, 3, 14, 15}); // no machine with one player is left to fill the other side
    mState.AutoBalanceTeams();
    EXPECT_EQ(mInfo.mTeams[Info::kMercenaries].slots, 0b1100000000000000u);
}

TEST_F(OzeStateMgrTeams, NewcomersGetATeamBetweenMissionsOnly)
{
    AddPlayers(Info::kCorvale, {0});
    mState.AssignJoiningSlot(2);
    EXPECT_EQ(mInfo.GetTeamOfSlot(2), Info::kMercenaries);
    mState.AssignJoiningSlot(3);
    EXPECT_EQ(mInfo.GetTeamOfSlot(3), Info::kMercenaries) << "players of one machine share a team";
    mState.SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kHost));
    mState.AssignJoiningSlot(4);
    EXPECT_EQ(mInfo.GetTeamOfSlot(4), Info::kSpectators);

    mState.SetState(BFGameStateMgr::MakeState(3, BFGameStateMgr::kHost));
    mInfo.mTeams[Info::kCorvale].slots = mInfo.mTeams[Info::kMercenaries].slots = 0xFF00;
    mState.AssignJoiningSlot(6);
    EXPECT_EQ(mInfo.GetTeamOfSlot(6), -1);
    EXPECT_EQ(mKicked, 3);
}

TEST_F(OzeStateMgrTeams, MatchEndsOnceASideHasWonMostRounds)
{
    mInfo.mCurrentRound = 3;
    mInfo.mTeams[Info::kCorvale].roundsWon = 2;
    mInfo.mTeams[Info::kMercenaries].roundsWon = 2;
    mState.AdvanceMatch();
    EXPECT_EQ(mInfo.mCurrentRound, 4);
    mInfo.mTeams[Info::kCorvale].roundsWon = 3;
    mState.AdvanceMatch();
    EXPECT_EQ(mInfo.mCurrentRound, 0);
    EXPECT_EQ(mInfo.mTeams[Info::kCorvale].roundsWon, 0);
}

TEST_F(OzeStateMgrTeams, PlayersAreNumberedInTheirTeam)
{
    AddPlayers(Info::kCorvale, {0, 4});
    AddPlayers(Info::kMercenaries, {2, 6});
    mState.NumberTeamPlayers();
    EXPECT_EQ(mState.GetPlayer(4).mDetails.mTeamOrdinal, 1);
    EXPECT_EQ(mState.GetPlayer(2).mDetails.mTeamOrdinal, 0);
    EXPECT_EQ(mState.CountPlayers(), 4u);
}

} // namespace
