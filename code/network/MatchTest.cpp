// A match with real programs: a server without a picture, and players who meet there over a bad line. The
// test starts itself once more for each of them.
#include "code/data/MissionData.h"
#include "code/main/MainLoop.h"
#include "code/main/TestGame.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/network/GamePort.h"
#include "common/code/ui/OzeUIMgr.h"
#include "platform/net/Socket.h"
#include "platform/os/System.h"

#include <csignal>
#include <fstream>
#include <map>
#include <random>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr const char* kRole = "BRIMWALL_MATCH_ROLE";       // "server" or a player's name
constexpr const char* kAddress = "BRIMWALL_MATCH_ADDRESS"; // its own
constexpr const char* kServer = "BRIMWALL_MATCH_SERVER";   // where a player finds the server
constexpr const char* kNotes = "BRIMWALL_MATCH_NOTES";     // the folder for what they have seen

std::string GetAddress(int number) // of this run alone
{
    const int run = int(getpid());
    return "127." + std::to_string(run / 250 % 250 + 1) + '.' + std::to_string(run % 250 + 1) + '.' +
           std::to_string(number + 2);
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
        const bool isLate = mName == "late";
        if (!isLate) {
            StartRound(2);
            PlayFirstRound();
        }
        StartRound(3);
        Tell("second", {float(CountHumans()), float(mState.GetGameInfo().mCurrentRound), 0});
        WaitFor("the end", [this] { return mValues.contains(kMsgConnectionLost); });
        Tell("reason", {float(mValues[kMsgConnectionLost]), 0, 0});
        Wait(100ms); // back in the menus
        EXPECT_TRUE(mState.IsGameType3());
    }

private:
    void Update()
    {
        mGame.game.Update();
        std::this_thread::sleep_for(10ms); // the others need the machine, too
    }
    void StartRound(std::size_t players)
    {
        WaitFor("the ready room", [this, players] {
            const int team = mState.GetGameInfo().GetTeamOfSlot(GetOwnSlot()); // none for who waits
            return mState.IsGameType3() && team > 0 && mState.CountPlayers() == players;
        });
        WaitFor("the round", [this, players] {
            if (mState.IsGameType3() && !mState.GetPlayer(GetOwnSlot()).mDetails.mIsReady) {
                mState.SetReadyFlag(GetOwnSlot(), true); // again when he has got another team
            }
            return mState.IsGameType7() && CountHumans() == players;
        });
    }
    void PlayFirstRound()
    {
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
    }

    std::size_t CountHumans() const
    {
        std::size_t count = 0;
        for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
            count += SimQueries::GetSimHumanFromID(mState.GetSlotObjectId(slot)) ? 1 : 0;
        }
        return count;
    }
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
            Update();
        }
    }
    template <class Test> void WaitFor(const char* what, const Test& isReached)
    {
        const auto end = Clock::now() + 200s;
        while (!isReached()) {
            if (Clock::now() > end) {
                ADD_FAILURE() << mName << " never saw " << what;
                std::_Exit(1);
            }
            Update();
        }
    }

    std::string mName;
    TestGame mGame;
    OzeStateMgr& mState;
    std::map<std::uint16_t, std::int32_t> mValues;
};

TEST(MatchProgram, DISABLED_Plays) // one of them, started by the test below
{
    const std::string role = getenv(kRole);
    const SampleFolder folder;
    const MissionData data;
    WriteOptions(getenv(kAddress), role);
    if (role != "server") {
        Player(role, getenv(kServer)).Play();
        return;
    }
    TestGame game({"-server", "-mission", "mp01.mis"});
    OzeStateMgr::Get()->GetGameInfo().mAllowRespawns = 0;
    RunMainLoop(game.game);
}

// Passes on what a player and the server send each other, but loses one datagram in ten.
class BadLine {
public:
    BadLine(const std::string& own, const std::string& server, const std::string& player)
    {
        std::uint32_t address = 0;
        net::Parse(own, address);
        net::Parse(server, mServer);
        net::Parse(player, mPlayer);
        EXPECT_TRUE(mSocket.Open(false) && mSocket.SetNonBlocking(true) && mSocket.Bind(address, kPort));
        mThread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }

private:
    static constexpr std::uint16_t kPort = kGamePort;

    void Run(const std::stop_token& stop)
    {
        std::mt19937 random(1);
        std::array<std::byte, 2048> datagram;
        while (!stop.stop_requested()) {
            std::uint32_t sender = 0;
            std::uint16_t port = 0;
            const unsigned found = mSocket.WaitFor(net::Readable, 50);
            if (!(found & net::Readable)) {
                mSocket.TakeRefused(sender, port); // by a program that has ended
                continue;
            }
            const int size = mSocket.ReceiveFrom(datagram, sender, port);
            if (size > 0 && random() % 10 != 0) {
                mSocket.SendTo(std::span(datagram).first(std::size_t(size)),
                               sender == mServer ? mPlayer : mServer, kPort);
            }
        }
    }

    net::Socket mSocket;
    std::uint32_t mServer = 0, mPlayer = 0;
    std::jthread mThread; // last: it uses the others
};

class Match : public testing::Test {
protected:
    pid_t Start(const char* role, int number)
    {
        if (number > 0) {
            constexpr int kLines = 10; // the addresses from here on
            const std::string line = GetAddress(kLines + number);
            mLines.push_back(std::make_unique<BadLine>(line, GetAddress(0), GetAddress(number)));
            setenv(kServer, line.c_str(), 1);
        }
        setenv(kRole, role, 1);
        setenv(kAddress, GetAddress(number).c_str(), 1);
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
    void WaitForFiles(std::initializer_list<const char*> files) const
    {
        const auto isThere = [this](const char* file) { return std::ifstream(mFolder + '/' + file).good(); };
        const auto end = Clock::now() + 200s;
        while (!std::ranges::all_of(files, isThere) && Clock::now() < end) {
            std::this_thread::sleep_for(100ms);
        }
    }

    std::vector<std::unique_ptr<BadLine>> mLines;

    std::string mFolder = std::filesystem::temp_directory_path() / ("match" + std::to_string(getpid()));
};

TEST_F(Match, PlayersMeetOnAServer)
{
    std::filesystem::create_directory(mFolder);
    const pid_t server = Start("server", 0);
    std::this_thread::sleep_for(5s); // players try for longer, but not for ever
    std::vector<pid_t> players = {Start("walker", 1), Start("watcher", 2)};
    WaitForFiles({"walker.place", "watcher.place"});
    players.push_back(Start("late", 3)); // he plays from the next round on
    WaitForFiles({"walker.second", "watcher.second", "late.second"});
    kill(server, SIGTERM);
    EXPECT_EQ(WaitFor(server), 0);
    for (const pid_t player : players) {
        EXPECT_EQ(WaitFor(player), 0);
    }
    EXPECT_LT(BFVector3::Distance(Read("walker.place"), Read("watcher.place")), 0.3f);
    EXPECT_GT(Read("walker.round").x, 0);
    EXPECT_EQ(Read("walker.round"), Read("watcher.round"));
    EXPECT_EQ(Read("late.second"), BFVector3(3, 1, 0)); // three people, the second round
    constexpr float kHostLeft = 6;
    EXPECT_EQ(Read("walker.reason").x, kHostLeft);
    std::filesystem::remove_all(mFolder);
}

} // namespace
