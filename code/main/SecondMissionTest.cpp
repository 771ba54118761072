// Checks that a mission begins as in a newly started program, whatever was played before. Compares what a
// saved game would contain and what the screen shows. In between, keys are pressed at random.
// BRIMWALL_SECOND_MISSION="seed seconds rounds mission" runs this for longer.
#include "code/ai/OzeAIMgr.h"
#include "code/data/MissionData.h"
#include "code/data/MissionFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/network/TestMachine.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/OzeUIMgr.h"

#include <chrono>
#include <map>
#include <random>
#include <sstream>
#include <thread>

namespace {

using Facts = std::map<std::string, std::string>;

template <class T> std::string GetSaved(const T& thing)
{
    std::ostringstream out;
    thing.WriteBin(out);
    return out.str();
}

void ReadScreen(BFComponent& component, const std::string& path, Facts& facts)
{
    if (!component.IsVisible()) {
        return;
    }
    const auto* const label = dynamic_cast<const BFTextComponent*>(&component);
    facts["on the screen: " + path] = label ? label->GetText().GetText() : "";
    BFContainer* const container = component.AsContainer();
    for (std::uint32_t i = 0; container && i < container->GetChildCount(); ++i) {
        if (BFComponent* const child = container->GetChild(i)) {
            ReadScreen(*child, path + '.' + std::to_string(i), facts);
        }
    }
}

Facts ReadAll()
{
    Facts facts = {{"AI", GetSaved(*OzeAIMgr::Get())},
                   {"rules", GetSaved(*OzeRulesMgr::Get())},
                   {"script", GetSaved(*OzeScriptMgr::Get())},
                   {"effects", GetSaved(*OzeEffectsMgr::Get())},
                   {"match", GetSaved(OzeStateMgr::Get()->GetGameInfo())}};
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        facts[std::to_string(object->GetObjectID()) + ' ' + object->GetName()] = GetSaved(*object);
    }
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    facts["planes"] = std::to_string(display.GetNearPlane()) + ' ' + std::to_string(display.GetFarPlane());
    ReadScreen(*ShellRoot::Get(), "root", facts);
    return facts;
}

void Compare(const Facts& first, const Facts& now)
{
    for (const auto& [name, value] : first) {
        const auto found = now.find(name);
        if (found == now.end()) {
            ADD_FAILURE() << name << " is missing";
        } else if (found->second != value) {
            const auto place = std::ranges::mismatch(value, found->second).in1 - value.begin();
            const auto show = [place](const std::string& text) {
                return testing::PrintToString(text.substr(std::size_t(std::max(place - 24L, 0L)), 48));
            };
            ADD_FAILURE() << name << " differs at " << place << ":\n"
                          << show(value) << "\nis now\n"
                          << show(found->second);
        }
    }
    for (const auto& [name, value] : now) {
        EXPECT_TRUE(first.contains(name)) << name << " is new";
    }
}

struct SmallPicture {
    SmallPicture() { Machine::WriteOptions(); }
};

class SecondMission : public testing::Test {
public:
    SecondMission()
    {
        const char* const wish = getenv("BRIMWALL_SECOND_MISSION");
        std::istringstream(wish ? wish : "") >> mSeed >> mSeconds >> mRounds >> mMission;
        mChance.seed(mSeed);
        OzeUIMgr::Get()->SetWorldDrawer([] {});
        Live(1);
    }

    void Live(float seconds)
    {
        for (int frames = int(seconds * 1000 / TestFrames::kFrame); frames >= 0; --frames) {
            BFRandom::GetShared().Seed(++mFrame); // sounds and menus draw numbers, too
            TestFrames::Pass();
            mGame.game.Update();
        }
    }
    void LiveUntilPlaying()
    {
        constexpr int kLongest = 1000;
        for (int frames = 0; !mState.IsGameType7() && frames < kLongest; ++frames) {
            Live(0);
        }
        ASSERT_TRUE(mState.IsGameType7());
    }
    void Begin()
    {
        mFrame = 0;
        BFRandom::GetShared().Seed(0);
        OzeSimulationMgr::Get()->GetRandom().Seed(0);
        OzeRulesMgr::Get()->mChoice = {.mMission = mMission.c_str()};
        mState.SetActiveMission(mMission.c_str());
        OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(
            OzeDataMgr::Get()->GetActiveMission().mCorvaleTeam);
        LaunchMission();
        LiveUntilPlaying();
        EXPECT_LT(BFClockMgr::Get()->GetTime(), 1) << "the time spent in the menus must not count";
        Live(0.2f); // until all stand on the ground
    }
    void PressKeys()
    {
        constexpr int kEscape = 0x01;
        constexpr int kKeys[] = {kEscape, 0x02, 0x03, 0x04, 0x05, 0x10, 0x11, 0x12, 0x13, 0x14, 0x1D,
                                 0x1E,    0x1F, 0x20, 0x21, 0x22, 0x2A, 0x2D, 0x2F, 0x30, 0x39}; // scan codes
        constexpr int kWay = 400; // range of mouse movements
        std::map<int, bool> held;
        const auto press = [&](int key) {
            const bool isDown = held[key] = !held[key];
            key < 0 ? mGame.input.Button(-key, isDown) : mGame.input.Key(key, isDown);
        };
        for (int i = 0; i < int(mSeconds * 10); ++i) {
            const std::size_t pick = mChance() % (std::size(kKeys) + 2);
            press(pick < std::size(kKeys)    ? kKeys[pick]
                  : pick == std::size(kKeys) ? -SDL_BUTTON_LEFT
                                             : -SDL_BUTTON_RIGHT);
            mGame.input.Move(int(mChance() % kWay) - kWay / 2, int(mChance() % kWay / 4) - kWay / 8);
            Live(0.1f);
        }
        for (const auto& [key, isDown] : held) {
            if (isDown) {
                press(key);
            }
        }
        Live(0);
        const BFContainer* const menu = ShellRoot::Get()->GetInGameScreen();
        for (int i = 0; menu->IsVisible() && i < 5; ++i) { // it pauses the game, and a question may cover it
            press(kEscape);
            press(kEscape);
            Live(0);
        }
    }
    void Leave()
    {
        PostToLocalSlot(kMsgReturnToShell, std::uint16_t(ShellRoot::kMainMenu));
        Live(1);
    }

    void LiveUntilEnded()
    {
        constexpr int kLongFrame = 200, kLongest = 100000; // ms, including the music
        for (int time = 0; mState.IsGameType7() && time < kLongest; time += kLongFrame) {
            TestFrames::Pass(kLongFrame);
            mGame.game.Update();
        }
        EXPECT_FALSE(mState.IsGameType7());
    }
    void End(OzeScriptMgr::Outcome outcome)
    {
        OzeScriptMgr::Get()->DeclareOutcome(outcome);
        LiveUntilEnded();
    }
    void Load(const char* file = "game.sav")
    {
        ASSERT_TRUE(mState.LoadGame(file));
        mState.EnterLoadedGame();
        LiveUntilPlaying();
    }
    void LoseLoaded()
    {
        if (!mState.SaveGame("Game", "game.sav")) { // the player has already been shot
            return;
        }
        PressKeys();
        ASSERT_NO_FATAL_FAILURE(Load());
        PressKeys();
        End(OzeScriptMgr::kFailed);
    }
    void ReplayWin()
    {
        PostToLocalSlot(kMsgStartReplayRecording);
        PressKeys();
        End(OzeScriptMgr::kComplete);
        const OzeScriptMgr::Outcome outcome = OzeScriptMgr::Get()->GetMissionOutcome(); // perhaps a defeat
        const bool isSameGame = mState.GetJournalOutputStream(); // false after a restart
        PostToLocalSlot(kMsgStopReplayRecording);
        Leave();
        PostToLocalSlot(kMsgStartReplayPlayback);
        LiveUntilEnded();
        EXPECT_TRUE(!isSameGame || OzeScriptMgr::Get()->GetMissionOutcome() == outcome);
    }
    void PlayMatch()
    {
        Leave();
        OzeGameInfo& game = mState.GetGameInfo();
        game.Reset();
        game.mGameType = OzeGameInfo::kFreeForAll;
        game.mAutoAssist = game.mAllowRespawns = 1;
        game.mMapList[0] = "mp01ffa.mis";
        game.SetNumberOfRounds(1);
        game.SetCurrentRound(0);
        const BFMultiplayerOptions& network = mState.GetOptions()->mMultiplayer;
        PostToLocalSlot(kMsgStartNetwork, false, std::uint16_t(network.mLANPortNumber),
                        network.mLANIPAddress);
        mState.HostGame();
        constexpr int kPatience = 1000; // the machine joins itself over the network, in real time
        for (int i = 0; i < kPatience && !mState.IsValidPlayerSlot(GetOwnSlot()); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            Live(0);
        }
        ASSERT_TRUE(mState.IsValidPlayerSlot(GetOwnSlot()));
        mState.LaunchMatch();
        LiveUntilPlaying();
        PressKeys();
    }

    std::uint32_t mSeed = 1, mRounds = 1, mFrame = 0;
    float mSeconds = 0.5f;
    std::string mMission = "m01.mis";
    std::mt19937 mChance;

    SampleFolder mFolder;
    MissionData mData;
    SmallPicture mPicture;
    TestFrames mFrames;
    TestGame mGame;
    OzeStateMgr& mState = *OzeStateMgr::Get();
};

TEST_F(SecondMission, BeginsLikeTheFirst)
{
    constexpr std::pair<const char*, void (SecondMission::*)()> kBefore[] = {
        {"a loaded game that was lost", &SecondMission::LoseLoaded},
        {"the replay of a win", &SecondMission::ReplayWin},
        {"a match", &SecondMission::PlayMatch}};
    Begin();
    const Facts first = ReadAll();
    Live(mSeconds);
    const Facts later = ReadAll();
    for (std::uint32_t round = 0; round < mRounds; ++round) {
        const auto& [name, play] = kBefore[(mSeed + round) % std::size(kBefore)];
        SCOPED_TRACE(name + (", round " + std::to_string(round)));
        (this->*play)();
        Leave();
        Begin();
        Compare(first, ReadAll());
        Live(mSeconds);
        Compare(later, ReadAll());
    }
}

TEST_F(SecondMission, AutosaveIsTakenBeforeTheScriptStarts)
{
    mMission = "m01.mis"; // begins with a hint
    TestListener hints({kMsgShowHint});
    Begin();
    EXPECT_FALSE(hints.Take().empty());
    ASSERT_NO_FATAL_FAILURE(Load(OzeGameConstants::kAutoSave));
    Live(0.1f);
    EXPECT_FALSE(hints.Take().empty());
}

TEST_F(SecondMission, GasStillDazesInALoadedGame)
{
    Begin();
    const std::int32_t id = mState.GetLocalPlayerObjectID();
    const SimHuman& player = *SimQueries::GetSimHumanFromID(id);
    SendMessageToTeamMask1(kPlayersTeam, kMsgGasExposure, id, std::int32_t(-1), player.GetPosition(),
                           std::uint8_t(HumanHarm::kDazingGas), 1.0f, 2.0f, 3.0f, 10.0f);
    Live(1);
    ASSERT_TRUE(mState.SaveGame("Game", "game.sav"));
    Leave();
    ASSERT_NO_FATAL_FAILURE(Load());
    Live(0.1f);
    EXPECT_GT(SimQueries::GetSimHumanFromID(id)->mHarm.mDaze, 0);
}

TEST_F(SecondMission, ReplayCoversOneGameAndEnds)
{
    Begin();
    ASSERT_TRUE(mState.SaveGame("Game", "game.sav"));
    PostToLocalSlot(kMsgStartReplayRecording);
    Live(0.5f);
    ASSERT_NO_FATAL_FAILURE(Load());
    EXPECT_FALSE(mState.GetJournalOutputStream());
    PostToLocalSlot(kMsgStartReplayPlayback);
    Live(0.1f);
    PostToLocalSlot(kMsgStartReplayPlayback); // again
    EXPECT_FALSE(mState.SaveGame("Replay", "replay.sav"));
    LiveUntilEnded();
}

TEST_F(SecondMission, ReplayShowsThePlayersViewUntilAGameIsLoaded)
{
    constexpr int kShift = 0x2A, kV = 0x2F, kW = 0x11;
    const auto look = [this] {
        const SimHuman& player = *SimQueries::GetSimHumanFromID(mState.GetLocalPlayerObjectID());
        return std::pair(player.mVision.mMode, player.mState.mControls.mKeys);
    };
    const auto press = [this](bool isDown) {
        for (const int key : {kShift, kV, kW}) {
            mGame.input.Key(key, isDown);
        }
        Live(0.5f);
    };
    Begin();
    BFClockMgr& clock = *BFClockMgr::Get();
    clock.GetGameTimer().SetScale(100);
    TestFrames::Pass(700'000); // a replay must also work after many hours
    clock.Update();
    clock.GetGameTimer().SetScale(1);
    Live(0);
    ASSERT_TRUE(mState.SaveGame("Game", "game.sav"));
    PostToLocalSlot(kMsgStartReplayRecording);
    press(true);
    const float time = clock.GetTime();
    const auto seen = look();
    press(false);
    PostToLocalSlot(kMsgStartReplayPlayback);
    while (clock.GetTime() < time) {
        Live(0);
    }
    EXPECT_EQ(look(), seen);
    ASSERT_NO_FATAL_FAILURE(Load());
    EXPECT_FALSE(mState.GetJournalInputStream());
}

} // namespace
