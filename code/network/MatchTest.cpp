// A match with real programs: a server without a picture, and two players who meet there. The test starts
// itself once more for each of them.
#include "code/data/MissionData.h"
#include "code/main/MainLoop.h"
#include "code/main/TestGame.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/ui/OzeUIMgr.h"
#include "platform/os/System.h"

#include <csignal>
#include <fstream>
#include <map>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr const char* kRole = "BRIMWALL_MATCH_ROLE";       // "server" or a player's name
constexpr const char* kAddress = "BRIMWALL_MATCH_ADDRESS"; // the server's; players have the next ones
constexpr const char* kNotes = "BRIMWALL_MATCH_NOTES";     // the folder for what they have seen

std::string GetAddress(int program) // of this run alone
{
    const int run = int(getpid());
    return "127." + std::to_string(run / 250 % 250 + 1) + '.' + std::to_string(run % 250 + 1) + '.' +
           std::to_string(program + 2);
}

void WriteOptions(const std::string& address, const std::string& name)
{
    BFBaseOptions options(false);
    options.mMultiplayer.mLANIPAddress = address;
    options.mMultiplayer.mPlayerName = name;
    options.mMultiplayer.mGameName = "Test";
    options.mGraphics.mDisplayWidth = 320;
    options.mGraphics.mDisplayHeight = 240;
    options.Save("data/options.xml");
}

class Player {
public:
    Player(const std::string& name, const std::string& server)
        : mName(name), mGame({"-client", server.c_str()}), mState(*OzeStateMgr::Get())
    {
        OzeUIMgr::Get()->SetWorldDrawer([] { // nobody looks, which saves most of the time
            SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
            if (camera && OzeSimulationMgr::Get()->IsWorldReady() && BFGameStateMgr::Get()->IsGameType7()) {
                camera->Update();
            }
        });
        for (const std::uint16_t id : {kMsgRoundWon, kMsgConnectionLost}) {
            OzeMessageMgr::Get()->RegisterHandler(id, BFMemberCallback(this, &Player::Note), 200);
        }
    }
    ~Player() { OzeMessageMgr::Get()->UnregisterObject(this); }

    void Play()
    {
        WaitFor("the ready room",
                [this] { return mState.IsValidPlayerSlot(GetOwnSlot()) && mState.CountPlayers() == 2; });
        mState.SetReadyFlag(GetOwnSlot(), true);
        WaitFor("the round", [this] { return mState.IsGameType7() && FindHuman(true) && FindHuman(false); });
        const bool walks = mName == "walker";
        constexpr int kForward = 0x11;
        mGame.input.Key(kForward, walks);
        Wait(3s);
        mGame.input.Key(kForward, false);
        Wait(2s); // he stands
        const SimHuman* const walker = FindHuman(walks);
        Tell("place", walker ? walker->GetPosition() : BFVector3());
        Wait(2s); // both have looked
        if (!walks) {
            BFConsole::Get().SetAccessLevel(1);
            BFConsole::Get().Execute(false, "suicide");
        }
        WaitFor("the winner", [this] { return mValues.contains(kMsgRoundWon); });
        const auto& teams = mState.GetGameInfo().mTeams;
        Tell("round", {float(mValues[kMsgRoundWon]), float(teams[1].score), float(teams[2].score)});
        WaitFor("the end", [this] { return mValues.contains(kMsgConnectionLost); });
        Tell("reason", {float(mValues[kMsgConnectionLost]), 0, 0});
        Wait(100ms); // back in the menus
        EXPECT_TRUE(mState.IsGameType3());
    }

private:
    static std::uint8_t GetOwnSlot() { return std::uint8_t(2 * GetLocalMachine()); }
    SimHuman* FindHuman(bool isOwn) const
    {
        for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
            if (mState.IsValidPlayerSlot(slot) && (slot == GetOwnSlot()) == isOwn) {
                return SimQueries::GetSimHumanFromID(mState.GetSlotObjectId(slot));
            }
        }
        return nullptr;
    }
    void Note(const BFGameMessage& message)
    {
        std::int32_t number = 0;
        std::int16_t reason = 0;
        mValues[message.GetID()] = message.Get(0, number) ? number : message.Get(0, reason) ? reason : -1;
    }
    void Tell(const char* what, const BFVector3& value)
    {
        std::ofstream(std::string(getenv(kNotes)) + '/' + mName + '.' + what)
            << value.x << ' ' << value.y << ' ' << value.z << '\n';
    }
    void Wait(Clock::duration time)
    {
        for (const auto end = Clock::now() + time; Clock::now() < end;) {
            mGame.game.Update();
        }
    }
    template <class Test> void WaitFor(const char* what, const Test& isReached)
    {
        const auto end = Clock::now() + 130s;
        while (!isReached()) {
            if (Clock::now() > end) {
                ADD_FAILURE() << mName << " never saw " << what;
                std::_Exit(1);
            }
            mGame.game.Update();
        }
    }

    std::string mName;
    TestGame mGame;
    OzeStateMgr& mState;
    std::map<std::uint16_t, std::int32_t> mValues;
};

TEST(MatchProgram, DISABLED_Plays) // one of the three, started by the test below
{
    const std::string role = getenv(kRole), server = getenv(kAddress);
    const SampleFolder folder;
    const MissionData data;
    if (role != "server") {
        WriteOptions(server.substr(0, server.size() - 1) + (role == "walker" ? '3' : '4'), role);
        Player(role, server).Play();
        return;
    }
    WriteOptions(server, role);
    TestGame game({"-server", "-mission", "mp01.mis"});
    OzeStateMgr::Get()->GetGameInfo().mAllowRespawns = 0;
    RunMainLoop(game.game);
}

class Match : public testing::Test {
protected:
    pid_t Start(const char* role)
    {
        setenv(kRole, role, 1);
        setenv(kAddress, GetAddress(0).c_str(), 1);
        setenv(kNotes, mFolder.c_str(), 1);
        const std::string program = GetProgramPath();
        const char* const arguments[] = {program.c_str(), "--gtest_filter=MatchProgram.*",
                                         "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr};
        pid_t child = -1;
        EXPECT_EQ(
            posix_spawn(&child, program.c_str(), nullptr, nullptr, const_cast<char**>(arguments), environ),
            0);
        return child;
    }
    static int WaitFor(pid_t child)
    {
        int status = -1;
        waitpid(child, &status, 0);
        return status;
    }
    BFVector3 Read(const char* file) const
    {
        BFVector3 value{-1, -1, -1};
        std::ifstream(mFolder + '/' + file) >> value.x >> value.y >> value.z;
        return value;
    }
    bool IsThere(const char* file) const { return std::ifstream(mFolder + '/' + file).good(); }

    std::string mFolder = std::filesystem::temp_directory_path() / ("match" + std::to_string(getpid()));
};

TEST_F(Match, TwoPlayersMeetOnAServer)
{
    std::filesystem::create_directory(mFolder);
    const pid_t server = Start("server");
    std::this_thread::sleep_for(5s); // players try for longer, but not for ever
    const pid_t players[] = {Start("walker"), Start("watcher")};
    const auto end = Clock::now() + 150s;
    while (!(IsThere("walker.round") && IsThere("watcher.round")) && Clock::now() < end) {
        std::this_thread::sleep_for(100ms);
    }
    kill(server, SIGTERM);
    EXPECT_EQ(WaitFor(server), 0);
    for (const pid_t player : players) {
        EXPECT_EQ(WaitFor(player), 0);
    }
    EXPECT_LT(BFVector3::Distance(Read("walker.place"), Read("watcher.place")), 0.3f);
    EXPECT_GT(Read("walker.round").x, 0);
    EXPECT_EQ(Read("walker.round"), Read("watcher.round"));
    constexpr float kHostLeft = 6;
    EXPECT_EQ(Read("walker.reason").x, kHostLeft);
    std::filesystem::remove_all(mFolder);
}

} // namespace
