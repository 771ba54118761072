#include "code/main/OzeStateMgr.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/TestManagers.h"
#include "platform/os/Clock.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using S = OzeStateMgr;
using Bytes = std::initializer_list<std::uint8_t>;

class OzeStateMgrTest : public testing::Test {
protected:
    OzeStateMgrTest() : mState(*S::Create())
    {
        mState.Initialize("Test", {});
        mLog.Take();
    }
    ~OzeStateMgrTest() override
    {
        S::Destroy();
        SetTickSource(nullptr);
    }
    OzePlayerDetails& GetDetails(std::uint8_t slot) { return mState.GetPlayer(slot).mDetails; }

    BFRef<BFGameMessage> CreateFrom(std::uint8_t machine, std::uint16_t id)
    {
        const std::uint8_t local = GetLocalMachine();
        mManagers.rules.SetLocalMachine(machine, false); // becomes the source
        const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
        mManagers.rules.SetLocalMachine(local, false);
        return message;
    }
    template <class T> void Submit(std::uint8_t machine, std::uint16_t id, std::uint8_t slot, const T& object)
    {
        const BFRef<BFGameMessage> message = CreateFrom(machine, id);
        message->Add(slot);
        message->Add(BFRef<T>::Take(new T(object)));
        PostToLocalSlot(*message);
    }

    TestFolder mFolder;
    TestLog mLog;
    TestManagers mManagers;
    S& mState;
};

TEST_F(OzeStateMgrTest, TheCommandLineSetsFlagsAndValues)
{
    const struct {
        const char* line;
        std::uint32_t flags;
        const char* mission;
        int squadSize;
        bool isDemo = false;
    } kCases[] = {
        {"-MISSION \"Old town\" -exportXML nonsense -client host:1",
         S::kMissionNamed | S::kExportXML | S::kJoinServer, "old town", 4},
        {"-exit -mission", S::kBuildCaches | S::kUnattended, "", 4},
        {"-corvaleteamsize 9", 0, "", 4},
        {"-corvaleteamsize 3", 0, "", 3},
        {"-corvaleteamsize many -reportErrors", S::kReportErrors, "", 1},
        {"-autoserve -splitscreen", S::kAutoServe | S::kSplitScreen, "", 4},
        {"-autoserve -splitscreen", S::kSplitScreen, "", 4, true},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.line);
        S::Destroy();
        S& state = *S::Create();
        state.mIsDemo = c.isDemo;
        EXPECT_EQ(state.Initialize("Test", c.line), 0);
        for (std::uint32_t flag = 1; flag != 0; flag <<= 1) {
            EXPECT_EQ(state.TestFlags(flag), (c.flags & flag) != 0) << flag;
        }
        EXPECT_EQ(state.mMissionName, c.mission);
        EXPECT_EQ(state.mSquadSize, c.squadSize);
    }
}

TEST_F(OzeStateMgrTest, MissingValueStopsCommandLineParsing)
{
    mState.Initialize("Test", "-password secret -client");
    EXPECT_TRUE(mManagers.rules.CheckTeamPassword(0, "secret"));
    const std::string log = mLog.Take();
    EXPECT_THAT(log, HasSubstr("Could not parse command-line; boy are we in trouble!"));
    EXPECT_THAT(log, testing::Not(HasSubstr("secret")));
}

TEST_F(OzeStateMgrTest, StartCountsAsTheFirstUntilOptionsAreSaved)
{
    std::filesystem::create_directory("data");
    BFFileSystem::Get().BuildRoots("data/"); // forgets the files of other tests
    const auto isFirst = [this] {
        mState.Initialize("Test", {});
        return mState.mWereOptionsReset;
    };
    EXPECT_TRUE(isFirst());
    EXPECT_TRUE(isFirst()); // as if the previous start had failed
    mState.SaveOptions();
    EXPECT_FALSE(isFirst());
}

TEST_F(OzeStateMgrTest, AResetKeepsThePlayers)
{
    for (const bool keep : {true, false}) {
        mState.mKeep = keep;
        mState.mMissionKind = 3;
        mState.mIsRunToggled = true;
        mState.GetPlayer(3).mIsOccupied = true;
        mState.GetPlayer(3).mObjectID = 7;
        GetDetails(3).mName = "Ann";
        GetDetails(3).mIsOut = true;
        GetDetails(3).mStatistics.mCounters[2] = 9;
        PostToLocalSlot(kMsgResetMission);
        EXPECT_EQ(mState.mMissionKind, keep ? 3u : 0u);
        EXPECT_EQ(mState.mIsRunToggled, keep);
        EXPECT_TRUE(mState.IsValidPlayerSlot(3));
        EXPECT_EQ(mState.GetSlotObjectId(3), -1);
        EXPECT_EQ(GetDetails(3).mName, "Ann");
        EXPECT_FALSE(GetDetails(3).mIsOut);
        EXPECT_EQ(GetDetails(3).mStatistics.mCounters[2], 0);
    }
}

TEST_F(OzeStateMgrTest, PlayersCanOnlyGetReadyInTheReadyRoom)
{
    mState.GetPlayer(0).mIsOccupied = true;
    for (const std::uint8_t type : {S::kTypeLoading, S::kTypeFrontEnd}) {
        mState.SetState(S::MakeState(type, S::kHost));
        PostToLocalSlot(kMsgSetPlayerReady, std::uint8_t(0), true);
        EXPECT_EQ(GetDetails(0).mIsReady, type == S::kTypeFrontEnd);
    }
}

TEST_F(OzeStateMgrTest, HostMakesNamesUnique)
{
    mState.SetState(S::MakeState(3, S::kHost));
    OzePlayerDetails details;
    details.mTeamOrdinal = details.mStatistics.mCounters[2] = 9; // only the host sets these
    details.mIsReady = true;                                     // has a message of its own
    for (const std::uint8_t slot : Bytes{4, 6, 8}) {
        mState.GetPlayer(slot).mIsOccupied = true;
        details.mDisplayName = slot == 4 ? "Ann" : "ANN";
        Submit(GetMachineOfSlot(slot), kMsgSubmitPlayerDetails, slot, details);
    }
    EXPECT_EQ(GetDetails(4).mDisplayName, "Ann");
    EXPECT_EQ(GetDetails(6).mDisplayName, "ANN6");
    EXPECT_EQ(GetDetails(8).mName, "ANN8");
    EXPECT_EQ(GetDetails(8).mTeamOrdinal, -1);
    EXPECT_EQ(GetDetails(8).mStatistics.mCounters[2], 0);
    EXPECT_FALSE(GetDetails(8).mIsReady);

    const struct {
        const char *display, *name, *becomes;
    } kCases[] = {
        {"Bob", "Bob", "Bob/Bob"},
        {"Bob", "Ann", "Bob8/Bob8"}, // chat shows the second one
        {"A nn`", "", "A nn`8/A nn`8"},
        {"", " ", "Player/Player"}, // blank names are replaced
        {"Eve\nAnn", "Eve", "Player/Player"},
    };
    for (const auto& c : kCases) {
        details.mDisplayName = c.display;
        details.mName = c.name;
        Submit(4, kMsgSubmitPlayerDetails, 8, details);
        EXPECT_EQ(GetDetails(8).mDisplayName + "/" + GetDetails(8).mName, c.becomes);
    }
    details.mDisplayName = details.mName = std::string(500, 'x');
    Submit(4, kMsgSubmitPlayerDetails, 8, details);
    EXPECT_EQ(GetDetails(8).mName.View(), std::string(32, 'x'));
}

TEST_F(OzeStateMgrTest, OnlyOwnersAndTheHostChangeAPlayersData)
{
    mState.SetState(S::MakeState(3, S::kHost));
    Loadout loadout;
    loadout.mSelectedItem = 3;
    const struct {
        const char* name;
        std::uint8_t machine;
        std::uint16_t id;
        std::uint8_t slot;
        bool isTaken;
    } kCases[] = {
        {"its owner", 3, kMsgSubmitLoadout, 7, true},
        {"the host", 0, kMsgSubmitLoadout, 7, true},
        {"another player", 4, kMsgSubmitLoadout, 7, false},
        {"an announcement by the host", 0, kMsgPlayerLoadout, 7, true},
        {"an announcement by its owner", 3, kMsgPlayerLoadout, 7, false},
    };
    for (const auto& c : kCases) {
        GetDetails(c.slot).ResetLoadout();
        Submit(c.machine, c.id, c.slot, loadout);
        EXPECT_EQ(GetDetails(c.slot).mLoadout.mSelectedItem == 3, c.isTaken) << c.name;
        EXPECT_EQ(mLog.Take().empty(), c.isTaken) << c.name;
    }
    Submit(0, kMsgSubmitLoadout, kPlayerSlotCount, loadout); // no such slot
    EXPECT_THAT(mLog.Take(), HasSubstr("Refused message 2177 from machine 0"));
    Submit(0, kMsgSubmitLoadout, 7, OzePlayerLook()); // not a loadout
    EXPECT_THAT(mLog.Take(), HasSubstr("Refused message 2177 from machine 0"));
}

TEST_F(OzeStateMgrTest, OnlyTheServerNamesPlayersAndMissions)
{
    for (const std::uint8_t machine : Bytes{2, 0}) {
        const BFRef<BFGameMessage> message = CreateFrom(machine, kMsgSetPlayerName);
        message->Add(std::int8_t(0));
        message->Add("Ann");
        message->Add(1u);
        PostToLocalSlot(*message);
        EXPECT_EQ(GetDetails(1).mName, machine == 0 ? "Ann" : "");
    }
    EXPECT_THAT(mLog.Take(), HasSubstr("Only server should send this"));

    TestListener listener{kMsgLockMission};
    mState.SetActiveMission("town.mis");
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgLockMission));
    mManagers.rules.SetLocalMachine(2, false);
    mState.SetActiveMission("town.mis");
    EXPECT_TRUE(listener.Take().empty());
    EXPECT_THAT(mLog.Take(), HasSubstr("Only server can set the active mission!"));
}

TEST_F(OzeStateMgrTest, ClientsFollowTheHostsGameInfo)
{
    OzeGameInfo info;
    info.mTeams[1].score = 12;
    for (const std::uint8_t mode : {S::kHost, S::kClient}) {
        mState.SetState(S::MakeState(3, mode));
        const BFRef<BFGameMessage> message = CreateFrom(0, kMsgGameInfo);
        message->Add(BFRef<OzeGameInfo>(&info));
        PostToLocalSlot(*message);
        EXPECT_EQ(mState.GetGameInfo().mTeams[1].score, mode == S::kClient ? 12 : 0);
    }
}

TEST_F(OzeStateMgrTest, GameTimeRunsWhilePlayingAndWaiting)
{
    static std::uint32_t now = 0;
    SetTickSource([] { return now; });
    BFClockMgr& clock = *BFClockMgr::Get();
    clock.Notify(0);
    const auto playFor = [&](std::uint8_t type) {
        mState.SetState(S::MakeState(type, S::kHost));
        for (int frame = 0; frame < 11; ++frame) {
            now += 100;
            clock.Update();
            mState.Update();
        }
        return mState.GetGameInfo().mGameTime;
    };
    EXPECT_NEAR(playFor(7), 1, 0.11);
    EXPECT_EQ(playFor(9), 0);
    PostToLocalSlot(kMsgSlotJoinsTeam, std::uint8_t(0), kWaitingTeam, BFGameRulesMgr::kOthers);
    mState.GetGameInfo().mGameTime = 60; // as received from the host
    EXPECT_NEAR(playFor(3), 61, 0.11);
}

TEST_F(OzeStateMgrTest, StalledHostDoesNotSetClocksBackDuringARound)
{
    static std::uint32_t now = 0;
    SetTickSource([] { return now; });
    BFClockMgr& clock = *BFClockMgr::Get();
    clock.Initialize();
    clock.GetSystemTimer().SetFrameTime(8);
    std::ostringstream ofHost;
    clock.WriteBin(ofHost);
    now += 100;
    clock.Update();
    const auto receiveIn = [&](std::uint8_t type) {
        mState.SetState(S::MakeState(type, S::kClient));
        std::istringstream in(ofHost.str());
        clock.ReadBin(in);
        return clock.GetTime();
    };
    EXPECT_GT(receiveIn(S::kTypePlaying), 0);
    EXPECT_FLOAT_EQ(clock.GetSystemTimer().GetFrameTime(), 0.1f);
    EXPECT_EQ(receiveIn(S::kTypeLoading), 0);
}

TEST_F(OzeStateMgrTest, TheHostStartsARoundBetweenMissions)
{
    TestListener listener{kMsgRoundStarting, kMsgStartMasterSynch};
    for (const std::uint32_t state : {S::MakeState(3, S::kClient), S::MakeState(7, S::kHost)}) {
        mState.SetState(state);
        mState.StartRound();
        EXPECT_TRUE(listener.Take().empty());
    }
    mState.SetState(S::MakeState(3, S::kHost));
    mState.StartRound();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgRoundStarting, kMsgStartMasterSynch));
    EXPECT_TRUE(mState.mIsRoundStarting);
}

TEST_F(OzeStateMgrTest, NextPlayerToWatchIsStillInTheRound)
{
    for (const std::uint8_t slot : Bytes{1, 4, 9, 12, 20}) {
        mState.GetPlayer(slot).mIsOccupied = true;
    }
    GetDetails(9).mIsOut = true;
    mState.GetGameInfo().mTeams[OzeGameInfo::kSpectators].slots = 1 << 12;
    const struct {
        std::uint8_t start;
        bool forward;
        std::uint8_t skipped, next;
    } kCases[] = {{4, true, 0, 20}, {20, true, 0, 1}, {1, false, 0, 20}, {1, false, 20, 4}, {20, true, 1, 4}};
    for (const auto& c : kCases) {
        EXPECT_EQ(mState.GetNextValidPlayerSlot(c.start, c.forward, c.skipped), c.next) << int(c.start);
    }
}

TEST(OzeServerFilter, EveryChoiceMustMatch)
{
    const OzeGameInfo info;
    OzeServerFilter filter;
    EXPECT_TRUE(filter.Matches(info));
    filter.mAllowRespawns = 1;
    filter.mTimeLimit = 300;
    EXPECT_TRUE(filter.Matches(info));
    filter.mIsRanked = 1;
    EXPECT_FALSE(filter.Matches(info));
}

} // namespace
