#include "code/script/OzeScriptMgr.h"

#include "code/data/MissionFile.h"
#include "code/data/PathSteps.h"
#include "code/data/UserProfile.h"
#include "code/main/TestGameData.h"
#include "code/script/TestScript.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/TestClock.h"

namespace {

using M = OzeScriptMgr;
using State = BFGameStateMgr;

class OzeScriptMgrTest : public testing::Test {
protected:
    ~OzeScriptMgrTest() override
    {
        M::Destroy();
        BFGameObjectMgr::Destroy();
    }
    int WaitForEnd() // returns the duration in seconds
    {
        mData.state.SetState(State::MakeState(State::kTypePlaying, State::kAlone));
        int tenths = 0;
        for (; tenths < 300 && mData.state.IsGameType7(); ++tenths) {
            TestClock::Wait(100);
            mScripts.Update();
        }
        return tenths / 10;
    }

    TestGameData mData;
    TestClock mClock;
    M& mScripts = *M::Create();
};

TEST_F(OzeScriptMgrTest, ScriptEndsTheMission)
{
    const struct {
        const char* name;
        const char* first;
        M::Outcome outcome;
        int seconds; // including 6 in which the player can still move
    } kCases[] = {
        {"nobody lives", "call EnableGroup 9 true", M::kFailed, 7},
        {"a timer runs out", "call EnableGroup 3 false", M::kComplete, 8},
        {"the timer was stopped", "call EnableGroup 3 false \n call StopTimer 7", M::kUndecided, 30},
        {"black without a screen", "call EnableGroup 3 false \n call StopTimer 7 \n call Fade 3 4 1 1 0",
         M::kComplete, 10},
        {"a flight without a camera, begun again after a second",
         "call EnableGroup 3 false \n call StopTimer 7 \n call PlayCameraPath 5 \n call StartTimer 9 1",
         M::kComplete, 10},
    };
    auto path = std::make_unique<CameraPathStep>();
    path->mCameraPoints.SetSize(4); // one second between points
    auto plan = std::make_unique<SetupFilePlanEntry>();
    plan->mScriptId = 5;
    plan->AppendStep(std::move(path));
    mData.Start().GetActiveMission().mLists.AddObject(std::move(plan));
    mData.state.SetFlags(State::kServer, true);
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        ASSERT_TRUE(LoadTestScript(AssembleTestScript(
            "block 1 MissionStarted once ; a comment \n call StartTimer 7 2 \n" + std::string(c.first) +
            "\n end \n"
            "block 2 TimerExpired 7 \n call DeclareMissionComplete \n end \n"
            "block 2 FadedToBlack \n call DeclareMissionComplete \n end \n"
            "block 2 CameraPathComplete 5 \n call DeclareMissionComplete \n end \n"
            "block 2 TimerExpired 9 \n call PlayCameraPath 5 \n end \n"
            "block 2 TimerExpired 8 \n call DeclareMissionFailed \n end \n"
            "block 3 Tick \n query CountLivingPlayers \n query Equal 0 \n call Require \n"
            "call DeclareMissionFailed \n end")));
        EXPECT_EQ(mScripts.GetMissionOutcome(), M::kUndecided);
        EXPECT_EQ(WaitForEnd(), c.seconds);
        EXPECT_EQ(mScripts.GetMissionOutcome(), c.outcome);
        mScripts.Notify(0);
        EXPECT_EQ(mScripts.GetMissionOutcome(), c.outcome); // kept for the debriefing
    }
}

TEST_F(OzeScriptMgrTest, CampaignWinIsSavedAtOnce)
{
    const struct {
        const char* name;
        std::uint8_t mode;
        bool isCampaign;
        M::Outcome outcome;
        bool isKept;
        const char* next = "not set"; // the map that follows
    } kCases[] = {
        {"it was lost", State::kAlone, true, M::kFailed, false},
        {"of a hunt", State::kAlone, false, M::kComplete, false},
        {"with others, after a campaign", State::kHost, true, M::kComplete, false},
        {"on the first of two maps", State::kAlone, true, M::kComplete, false, "m01.mis"},
        {"before the debriefing", State::kAlone, true, M::kComplete, true},
    };
    mData.Start();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        mScripts.LoadScriptFromText({}); // resets the outcome, as for another mission
        mData.state.SetState(State::MakeState(State::kTypePlaying, c.mode));
        mData.rules.mChoice.mIsCampaign = c.isCampaign;
        OzeDataMgr::Get()->GetActiveMission().mMissionTransition = c.next;
        mScripts.DeclareOutcome(c.outcome);
        UserProfile file;
        EXPECT_TRUE(file.Load("data/save/brimwall.pro"));
        EXPECT_EQ(file.IsMissionCompleted(0), c.isKept);
    }
}

TEST_F(OzeScriptMgrTest, NoPlayerIsOutWhileRespawnsAreAllowed)
{
    const struct {
        std::uint8_t mode, respawns;
        M::Outcome outcome;
    } kCases[] = {{State::kAlone, true, M::kFailed},
                  {State::kHost, false, M::kFailed},
                  {State::kHost, true, M::kUndecided}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(testing::Message() << int(c.mode) << int(c.respawns));
        ASSERT_TRUE(
            LoadTestScript(AssembleTestScript("block 1 Tick \n query AreAllPlayersOut \n call Require \n"
                                              "call DeclareMissionFailed \n end")));
        mData.state.SetState(State::MakeState(State::kTypePlaying, c.mode));
        mData.state.GetGameInfo().mAllowRespawns = c.respawns;
        TestClock::Wait(2000);
        mScripts.Update();
        EXPECT_EQ(mScripts.GetMissionOutcome(), c.outcome);
    }
}

TEST_F(OzeScriptMgrTest, BlockCanDisableALaterOneWithTheSameTrigger)
{
    ASSERT_TRUE(LoadTestScript(AssembleTestScript("block 1 Tick \n call EnableGroup 2 false \n end \n"
                                                  "block 2 Tick \n call DeclareMissionFailed \n end")));
    WaitForEnd();
    EXPECT_EQ(mScripts.GetMissionOutcome(), M::kUndecided);
}

TEST_F(OzeScriptMgrTest, ContinuesInALoadedGame)
{
    ASSERT_TRUE(
        LoadTestScript(AssembleTestScript("block 1 MissionStarted once \n call StartTimer 7 5 \n end \n"
                                          "block 1 TimerExpired 7 \n call DeclareMissionComplete \n end")));
    mData.state.SetState(State::MakeState(State::kTypePlaying, State::kAlone));
    for (int tenths = 0; tenths < 20; ++tenths) {
        TestClock::Wait(100);
        mScripts.Update();
    }
    std::ostringstream out;
    mScripts.WriteBin(out);
    const std::string saved = out.str();
    for (std::size_t length = 0; length < saved.size(); ++length) {
        std::istringstream cut(saved.substr(0, length));
        mScripts.ReadBin(cut);
        EXPECT_TRUE(cut.fail()) << length;
    }
    std::istringstream in(saved);
    mScripts.ReadBin(in);
    EXPECT_EQ(in.peek(), std::istringstream::traits_type::eof());
    EXPECT_EQ(WaitForEnd(), 9); // the timer's last 3 seconds, then 6 more
    EXPECT_EQ(mScripts.GetMissionOutcome(), M::kComplete);
}

TEST_F(OzeScriptMgrTest, DamagedScriptIsRejectedOnLoading)
{
    const std::string good = AssembleTestScript("block 1 Tick \n query Equal 1 2 \n call Require \n end");
    EXPECT_TRUE(LoadTestScript(good));
    for (std::size_t length = 0; length < good.size(); ++length) {
        EXPECT_FALSE(LoadTestScript(good.substr(0, length))) << length;
    }
    EXPECT_FALSE(LoadTestScript(good + '\0'));

    using Op = ScriptOp;
    const std::pair<const char*, std::vector<Op>> kCases[] = {
        {"argument missing", {{Op::kCallResponse, 1}}},
        {"of another type", {{Op::kPushInt, 0, 1}, {Op::kCallResponse, 1}}},
        {"value left over", {{Op::kPushInt, 0, 1}}},
        {"unknown response", {{Op::kCallResponse, 999}}},
        {"unknown op", {{Op::Code(7)}}},
        {"number that is none", {{Op::kPushInt, 0, 1}, {Op::kPushFloat, 0, NAN}, {Op::kCallResponse, 3}}},
        {"stack too small", std::vector<Op>(33, {Op::kPushBool, 0, true})},
    };
    for (const auto& [name, ops] : kCases) {
        ScriptFile script;
        script.mBlocks.push_back(std::make_unique<ScriptBlock>());
        script.mBlocks[0]->trigger = 2;
        script.mBlocks[0]->ops = ops;
        std::stringstream bytes;
        script.WriteBin(bytes);
        EXPECT_FALSE(script.ReadBin(bytes)) << name;
    }
}

TEST(ScriptAssembler, ReportsTheFaultyLine)
{
    const std::pair<const char*, const char*> kCases[] = {
        {"block 1 Never \n end", "line 1: block 1 Never "},
        {"block 1 Tick \n call Nothing \n end", "line 2:  call Nothing "},
        {"block 1 Tick \n call StopTimer 1 2 \n end", "line 2:  call StopTimer 1 2 "},
        {"block 1 Tick \n call StopTimer one \n end",
         "an argument is missing, left over or of the wrong type"},
        {"block 1 Tick", "the last block has no end"},
    };
    for (const auto& [text, expected] : kCases) {
        std::istringstream source(text);
        ScriptFile script;
        std::string error;
        EXPECT_FALSE(AssembleScript(source, script, error));
        EXPECT_EQ(error, expected);
    }
}

} // namespace
