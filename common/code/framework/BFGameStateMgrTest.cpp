#include "common/code/framework/BFGameStateMgr.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/TestManagers.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using S = BFGameStateMgr;

class TestState : public S {
public:
    void PauseGame() override { mIsGamePaused = true; }
    void ResumeGame() override { mIsGamePaused = false; }
    std::int32_t GetLocalPlayerObjectID(std::uint8_t) const override { return -1; }
    void ReadBin(std::istream& in) override { in >> mGame; }
    void WriteBin(std::ostream& out) const override
    {
        out << mGame;
        out.setstate(mGame.empty() ? std::ios::failbit : std::ios::goodbit);
    }

    std::string mGame = "one";

protected:
    int InitPaths() override
    {
        mPaths = std::make_unique<BFPaths>();
        mPaths->Initialize();
        return 0;
    }
    int InitOptions() override { return 0; }
    int InitPlayers() override { return 0; }
};

class BFGameStateMgrTest : public testing::Test {
protected:
    BFGameStateMgrTest() { mState.Initialize("Test", {}); }
    static void SetGameState(std::uint32_t state) { PostToLocalSlot(kMsgSetGameState, state); }

    TestFolder mFolder;
    TestManagers mManagers;
    TestState mState;
};

TEST_F(BFGameStateMgrTest, StateChangesBetweenItsTwoMessages)
{
    struct Listener {
        void Handle(const BFGameMessage& message)
        {
            std::uint32_t state = 0, oldState = 0;
            message.GetUInt(0, state);
            message.GetUInt(1, oldState);
            heard.push_back({message.GetID(), state, oldState, S::Get()->GetStateValue()});
        }
        std::vector<std::array<std::uint32_t, 4>> heard;
    } listener;
    for (const std::uint16_t id : {kMsgGameStateChanging, kMsgGameStateChanged}) {
        OzeMessageMgr::Get()->RegisterHandler(id, BFMemberCallback(&listener, &Listener::Handle));
    }
    SetGameState(0x03020000);
    SetGameState(0x03020000);
    using Notice = std::array<std::uint32_t, 4>;
    EXPECT_THAT(listener.heard, ElementsAre(Notice{kMsgGameStateChanging, 0x03020000, 1, 1},
                                            Notice{kMsgGameStateChanged, 0x03020000, 1, 0x03020000}));
}

TEST_F(BFGameStateMgrTest, NewGameTypeClearsPushedStates)
{
    SetGameState(0x03010000);
    mState.PushState();
    SetGameState(0x0302FFFF);
    EXPECT_THAT(mState.GetPushedStates(), ElementsAre(0x03010000));
    SetGameState(0x0402FFFF);
    EXPECT_TRUE(mState.GetPushedStates().IsEmpty());
}

TEST_F(BFGameStateMgrTest, ClientAdoptsOnlyTheRequestedStateParts)
{
    const struct {
        const char* name;
        std::uint8_t machine;
        bool type, detail1, detail0;
        std::uint32_t state;
    } kCases[] = {
        {"the host decides itself", 0, true, true, true, 0x01030000},
        {"nothing", 2, false, false, false, 0x01030000},
        {"all but the mode", 2, true, true, true, 0x07031122},
        {"one detail", 2, false, true, false, 0x01031100},
    };
    for (const auto& c : kCases) {
        mManagers.rules.SetLocalMachine(c.machine, false);
        mState.SetState(0x01030000);
        PostToLocalSlot(kMsgRequestGameState, 0x07021122u, c.type, true, c.detail1, c.detail0);
        EXPECT_EQ(mState.GetStateValue(), c.state) << c.name;
    }
}

TEST_F(BFGameStateMgrTest, PauseTogglesOnKeyPressOnly)
{
    for (const auto& [pressed, paused] :
         {std::pair(false, false), {true, true}, {false, true}, {true, false}}) {
        PostToLocalSlot(kMsgTogglePause, pressed);
        EXPECT_EQ(mState.IsGamePaused(), paused);
    }
}

TEST_F(BFGameStateMgrTest, LongCommandLineIsTruncated)
{
    EXPECT_EQ(mState.Initialize("Test", std::string(300, 'x')), 0);
    EXPECT_EQ(mState.GetCommandLine(), std::string(254, 'x'));
}

TEST_F(BFGameStateMgrTest, RecordedReplayCanBePlayed)
{
    TestFolder::Write("data/mission/a.txt");
    BFFileSystem::Get().BuildRoots("data/");
    TestListener listener{kMsgReplayRecordingStarted, kMsgStopReplayRecording, kMsgReplayPlaybackStarted};

    PostToLocalSlot(kMsgRequestReplayRecording, false);
    EXPECT_EQ(mState.GetJournalOutputStream(), nullptr);
    PostToLocalSlot(kMsgRequestReplayRecording, true);
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgReplayRecordingStarted));
    PostToLocalSlot(kMsgRequestReplayRecording, true);
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgStopReplayRecording));
    *mState.GetJournalOutputStream() << " recorded";
    mState.CloseJournalOutputStream();
    EXPECT_EQ(TestFolder::Read("data/save/replay/defaultReplay.rpf"), "one recorded");

    BFClockMgr& game = *BFClockMgr::Get(); // any manager will do
    game.Hold();
    mState.SetGameMgr(&game);
    mState.mGame = "two";
    mState.SetFlags(S::kPlayReplay, true);
    mState.Update();
    mState.Update(); // must not play it again
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgReplayPlaybackStarted));
    EXPECT_EQ(mState.mGame, "one");
    EXPECT_TRUE(mState.IsGamePaused());
    EXPECT_TRUE(game.IsRunning() && !game.IsHeld());
    std::string recorded;
    *mState.GetJournalInputStream() >> recorded;
    EXPECT_EQ(recorded, "recorded");
}

TEST_F(BFGameStateMgrTest, NothingIsRecordedWithoutARunningGame)
{
    TestFolder::Write("data/save/replay/defaultReplay.rpf", "before");
    TestListener listener{kMsgReplayRecordingStarted};
    mState.mGame.clear();
    PostToLocalSlot(kMsgStartReplayRecording);
    EXPECT_TRUE(listener.Take().empty());
    EXPECT_EQ(TestFolder::Read("data/save/replay/defaultReplay.rpf"), "before");
}

TEST_F(BFGameStateMgrTest, DamagedReplayIsNotPlayed)
{
    TestFolder::Write("data/save/replay/defaultReplay.rpf");
    BFFileSystem::Get().BuildRoots("data/");
    TestListener listener{kMsgReplayPlaybackStarted, kMsgResetMission, kMsgMissionLoadFailed};
    PostToLocalSlot(kMsgStartReplayPlayback);
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgResetMission, kMsgMissionLoadFailed));
    EXPECT_EQ(mState.GetJournalInputStream(), nullptr);
    EXPECT_FALSE(mState.IsGamePaused());
}

} // namespace
