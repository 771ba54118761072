#include "code/main/GameTrackerLog.h"
#include "code/main/TestGameData.h"

#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/TestClock.h"
#include "platform/os/Files.h"

#include <gmock/gmock.h>

namespace {

using Info = OzeGameInfo;
using S = PlayerStatistics;

// A host's match with one player on each side, in slots 2 and 4.
class OzeRulesMgrRound : public testing::Test {
protected:
    OzeRulesMgrRound()
    {
        mGame.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost));
        Join(2, Info::kCorvale);
        Join(4, Info::kMercenaries);
        mInfo.mTimeLimit = 0;
    }
    void Join(std::uint8_t slot, std::uint32_t team)
    {
        mGame.state.GetPlayer(slot).mIsOccupied = true;
        mGame.state.GetPlayer(slot).mObjectID = 100 + slot;
        mInfo.SetSlotTeam(team, slot);
    }
    bool IsOverAt(float time)
    {
        mInfo.mGameTime = time;
        mRules.Update();
        return !mEnd.Take().empty();
    }

    TestGameData mGame;
    OzeRulesMgr& mRules = mGame.rules;
    Info& mInfo = mGame.state.GetGameInfo();
    TestListener mEnd{kMsgRoundEvent};
};

TEST_F(OzeRulesMgrRound, EndsWhenItIsDecided)
{
    const struct {
        const char* name;
        std::int32_t type;
        bool respawns;
        void (*decide)(OzeStateMgr& state);
        float waits; // below 0: the round goes on
        int winner = 0;
    } kCases[] = {
        {"nothing has happened", Info::kTeamAdversarial, false, [](OzeStateMgr&) {}, -1},
        {"the last one of a side is out", Info::kTeamAdversarial, false,
         [](OzeStateMgr& state) { state.GetPlayer(4).mDetails.mIsOut = 1; }, 4, Info::kCorvale},
        {"with respawns nobody is out", Info::kTeamAdversarial, true,
         [](OzeStateMgr& state) { state.GetPlayer(4).mDetails.mIsOut = 1; }, -1},
        {"enough kills", Info::kTeamAdversarial, true,
         [](OzeStateMgr& state) { state.SetStatistic(4, S::kKills, 3); }, 4, Info::kMercenaries},
        {"enough flags", Info::kRetrieval, true,
         [](OzeStateMgr& state) { state.SetStatistic(2, S::kLastScore, 3); }, 4, Info::kCorvale},
        {"one is best of all", Info::kFreeForAll, true,
         [](OzeStateMgr& state) { state.SetStatistic(4, S::kKills, 3); }, 4, Info::kMercenaries},
        {"the time is up", Info::kTeamAdversarial, true,
         [](OzeStateMgr& state) {
             state.GetGameInfo().mTimeLimit = 50;
             state.SetStatistic(2, S::kKills, 1);
         },
         0, Info::kCorvale},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        PostToLocalSlot(kMsgResetMission, false, false);
        mInfo.mGameType = c.type;
        mInfo.mAllowRespawns = c.respawns;
        mInfo.mScoreLimit = 3;
        mInfo.mTimeLimit = 0;
        EXPECT_FALSE(IsOverAt(1));
        c.decide(mGame.state);
        const std::int32_t won = mInfo.mTeams[std::size_t(c.winner)].roundsWon;
        EXPECT_EQ(IsOverAt(50), c.waits == 0);
        EXPECT_EQ(IsOverAt(54), c.waits > 0); // and only once
        EXPECT_FALSE(IsOverAt(60));
        EXPECT_EQ(mInfo.mTeams[std::size_t(c.winner)].roundsWon - won, c.winner != 0);
    }
}

TEST_F(OzeRulesMgrRound, WarnsOnceWhenTimeIsRunningOut)
{
    TestListener warnings{kMsgRoundTimeWarning};
    mInfo.mTimeLimit = 300;
    for (const float time : {289.0f, 290.5f, 291.0f}) {
        IsOverAt(time);
    }
    EXPECT_EQ(warnings.Take().size(), 1u);
}

TEST_F(OzeRulesMgrRound, AccuracyBreaksATie)
{
    mGame.state.SetStatistic(2, S::kShots, 10);
    mGame.state.SetStatistic(2, S::kHits, 4);
    mGame.state.SetStatistic(4, S::kShots, 8);
    mGame.state.SetStatistic(4, S::kHits, 4);
    EXPECT_EQ(mRules.DecideWinner(), Info::kMercenaries);
    mGame.state.AddStatistic(2, S::kLastScore, 1);
    EXPECT_EQ(mRules.DecideWinner(), Info::kCorvale);
}

TEST_F(OzeRulesMgrRound, AbandonedCoOpMissionIsNotWon)
{
    mInfo.mGameType = Info::kCoOpMission;
    EXPECT_EQ(mRules.DecideWinner(), Info::kMercenaries);
    mRules.SetMissionOutcome(Info::kCorvale);
    EXPECT_EQ(mRules.DecideWinner(), Info::kCorvale);
}

TEST_F(OzeRulesMgrRound, StartsOnlyWithEnoughPlayers)
{
    using R = OzeRulesMgr;
    const struct {
        std::int32_t type;
        bool isRanked;
        int ours, theirs;
        R::StartCondition expected;
    } kCases[] = {
        {Info::kTeamAdversarial, false, 1, 1, R::kMayStart}, {Info::kRivalry, false, 2, 0, R::kEmptyTeam},
        {Info::kRivalry, true, 1, 1, R::kTooFewPlayers},     {Info::kRivalry, true, 2, 3, R::kUnevenTeams},
        {Info::kRivalry, true, 2, 2, R::kMayStart},          {Info::kFreeForAll, false, 0, 0, R::kNoPlayers},
        {Info::kCoOpMission, false, 0, 2, R::kNobodyPlays},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.expected);
        mInfo.ClearTeams();
        mInfo.mGameType = c.type;
        mInfo.mIsRanked = c.isRanked;
        for (int i = 0; i < c.ours + c.theirs; ++i) {
            mInfo.SetSlotTeam(i < c.ours ? Info::kCorvale : Info::kMercenaries, std::uint8_t(2 * i));
        }
        EXPECT_EQ(mRules.GetStartCondition(), c.expected);
    }
}

TEST_F(OzeRulesMgrRound, TruncatedStateIsNotRestored)
{
    OzeGameConstants::Create("Test");
    mGame.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone));
    PostToLocalSlot(kMsgAddCompany, "Guards", 0u, false);
    PostToLocalSlot(kMsgAddObjective, 7);
    PostToLocalSlot(kMsgCompleteObjective, 7);
    std::stringstream bytes;
    mRules.WriteBin(bytes);
    const std::string whole = bytes.str();
    PostToLocalSlot(kMsgResetMission, false, false);
    PostToLocalSlot(kMsgRemoveObjective, 7);
    mRules.ReadBin(bytes);
    EXPECT_EQ(mRules.GetCompanyCount(), 1u);
    EXPECT_EQ(mRules.GetObjectiveState(7), OzeRulesMgr::kCompleted);
    TestListener restored{kMsgRestoreRulesState};
    std::istringstream cut(whole.substr(0, whole.size() / 2));
    mRules.ReadBin(cut);
    EXPECT_TRUE(restored.Take().empty());
}

TEST_F(OzeRulesMgrRound, AwardsGoToTheBestPlayersUntilTheyLeave)
{
    TestListener told{kMsgAwardAHolder, kMsgAwardBHolder, kMsgAwardCHolder};
    mGame.state.SetStatistic(2, S::kHitStreak, 2);
    mGame.state.SetStatistic(4, S::kTimeAlive, 130000);
    mGame.state.SetStatistic(2, S::kDeaths, 1);
    mGame.state.Update();
    EXPECT_EQ(mGame.state.GetAwardHolder(OzeStateMgr::kSteadyHand), 2);
    EXPECT_EQ(mGame.state.GetAwardHolder(OzeStateMgr::kLongestLife), 4);
    EXPECT_EQ(told.Take().size(), 2u);
    mGame.state.GetPlayer(2).Reset(); // the player has left
    mGame.state.Update();
    EXPECT_EQ(mGame.state.GetAwardHolder(OzeStateMgr::kSteadyHand), kNoPlayerSlot);
    EXPECT_EQ(told.Take().size(), 1u);
}

TEST_F(OzeRulesMgrRound, LogHasOnlyHostedMatches)
{
    mGame.state.GetOptions()->mMultiplayer.mEnableGameLogging = true;
    mInfo.mGameName = "The Yard, all day"; // names a server without a player of its own
    GameTrackerLog::OpenGameTrackerLog("Test");
    GameTrackerLog::LogCapture(2, "CAPTURED FLAG");
    mGame.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kClient));
    GameTrackerLog::LogCapture(4, "CAPTURED BOMB");
    const std::vector<std::string> files = ListFolder("data/save/logs/", "*.*");
    ASSERT_EQ(files.size(), 1u);
    const std::string log = LoadFile("data/save/logs/" + files[0]);
    EXPECT_THAT(log, testing::HasSubstr("Server = The Yard, all day\n"));
    EXPECT_THAT(log, testing::HasSubstr("CAPTURED FLAG"));
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("CAPTURED BOMB")));
}

TEST_F(OzeRulesMgrRound, RemoteCommandsNeedThePassword)
{
    const auto run = [this](std::initializer_list<const char*> words) {
        mRules.RunRemoteCommand({words.begin(), words.end()});
        return BFConsole::Get().GetLine(0) ? std::string(BFConsole::Get().GetLine(0)) : std::string();
    };
    const TestClock clock;
    mGame.Start();
    EXPECT_THAT(run({"endround"}), testing::StartsWith("Incorrect Password"));
    EXPECT_THAT(run({"password"}), testing::StartsWith("Error"));
    run({"password", "open"});
    EXPECT_THAT(run({"endround"}), testing::StartsWith("Incorrect Password"))
        << "must wait after a wrong one";
    TestClock::Wait(1000);
    EXPECT_THAT(run({"PLAYERS"}), testing::StartsWith("Error: Unknown remote command: 'PLAYERS'"));
    EXPECT_THAT(run({"kick", "0"}), testing::StartsWith("Error: Player 0"));
    EXPECT_THAT(run({"kick", "40"}), testing::StartsWith("Error: Invalid Player ID"));
    EXPECT_THAT(run({"nextmap", "nowhere"}), testing::Not(testing::StartsWith("Next round")));
    EXPECT_THAT(run({"nextmap", "MP01.mis"}), testing::StartsWith("Next round will play on map MP01.mis"));
    EXPECT_EQ(mInfo.mMapList[1], "mp01.mis");
    mEnd.Take();
    run({"endround"});
    EXPECT_EQ(mEnd.Take().size(), 1u);
    mGame.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, BFGameStateMgr::kHost));
    EXPECT_THAT(run({"nextmap", "the", "yard"}), testing::StartsWith("Next round will play on map the yard"));
    EXPECT_EQ(mInfo.mMapList[0], "mp01.mis") << "the round that the ready room waits for";
}

} // namespace
