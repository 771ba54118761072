// Plays a match between real processes: a dedicated server, and players who join it over a lossy line. The
// test starts itself again for each of them.
#include "code/data/MissionData.h"
#include "code/data/UserProfile.h"
#include "code/main/MainLoop.h"
#include "code/main/OzeRulesMgr.h"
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
constexpr const char* kAddress = "BRIMWALL_MATCH_ADDRESS"; // this process's own address
constexpr const char* kServer = "BRIMWALL_MATCH_SERVER";   // where a player finds the server
constexpr const char* kNotes = "BRIMWALL_MATCH_NOTES";     // the folder for the notes below

std::string GetAddress(int number) // unique to this run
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

// Each process writes what it has seen to files, and waits for the files of the others.
std::string GetNotePath(const std::string& name)
{
    return std::string(getenv(kNotes)) + '/' + name;
}

void Note(const std::string& name, const BFVector3& value = {})
{
    std::ofstream(GetNotePath(name)) << value.x << ' ' << value.y << ' ' << value.z << '\n';
}

bool HasNote(const std::string& name)
{
    return std::ifstream(GetNotePath(name)).good();
}

BFVector3 ReadNote(const std::string& name)
{
    BFVector3 value{-1, -1, -1};
    std::ifstream(GetNotePath(name)) >> value.x >> value.y >> value.z;
    return value;
}

constexpr auto kLongest = 500s; // for each step, on a very busy machine
constexpr float kNear = 0.3f;   // how closely other machines must agree on a player's position

class Player {
public:
    Player(const std::string& name, const std::string& server)
        : mName(name), mGame({"-client", server.c_str()}), mState(*OzeStateMgr::Get())
    {
        OzeUIMgr::Get()->SetWorldDrawer([] { // skips drawing, which would take most of the time
            SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
            if (camera && OzeSimulationMgr::Get()->IsWorldReady() && BFGameStateMgr::Get()->IsGameType7()) {
                camera->Update();
            }
        });
        for (const std::uint16_t id : {kMsgRoundWon, kMsgConnectionLost, kMsgSendChatLine}) {
            OzeMessageMgr::Get()->RegisterHandler(id, BFMemberCallback(this, &Player::Hear), 200);
        }
    }
    ~Player() { OzeMessageMgr::Get()->UnregisterObject(this); }

    void Play()
    {
        const bool isLate = mName == "late";
        if (isLate) { // joins during the first round and plays the second
            WaitFor("the server's difficulty",
                    [] { return OzeRulesMgr::Get()->mDifficultyLevel == UserProfile::kChallenge; });
            Note("late.waits");
        } else {
            StartRound(2);
            PlayFirstRound();
        }
        StartRound(3);
        Tell("second", {float(CountHumans()), float(mState.GetGameInfo().mCurrentRound), 0});
        WaitFor("the end", [this] { return mValues.contains(kMsgConnectionLost); });
        Tell("reason", {float(mValues[kMsgConnectionLost]), 0, 0});
        WaitFor("the menus", [this] { return mState.IsGameType3(); });
    }

private:
    void Update()
    {
        mGame.game.Update();
        std::this_thread::sleep_for(10ms); // leaves the CPU to the other processes
    }
    void StartRound(std::size_t players)
    {
        WaitFor("the ready room", [this, players] {
            const int team = mState.GetGameInfo().GetTeamOfSlot(GetOwnSlot()); // none for waiting players
            return mState.IsGameType3() && team > 0 && mState.CountPlayers() == players;
        });
        WaitFor("the round", [this, players] {
            if (mState.IsGameType3() && !mState.GetPlayer(GetOwnSlot()).mDetails.mIsReady) {
                mState.SetReadyFlag(GetOwnSlot(), true); // a change of team clears the flag
            }
            return mState.IsGameType7() && CountHumans() == players;
        });
    }
    void PlayFirstRound()
    {
        if (mName == "walker") {
            Walk();
            WaitFor("a word", [this] { return mValues.contains(kMsgSendChatLine); });
        } else {
            Watch();
        }
        WaitFor("the winner", [this] { return mValues.contains(kMsgRoundWon); });
        const auto& teams = mState.GetGameInfo().mTeams;
        Tell("round", {float(mValues[kMsgRoundWon]), float(teams[1].score), float(teams[2].score)});
    }

    void Walk()
    {
        constexpr std::array kKeys = {0x11, 0x1F}; // forward, and back if the way is blocked
        constexpr float kFar = 1.5f, kStill = 0.01f;
        BFVector3 place = GetPlace(true);
        int frames = 0, key = kKeys[0];
        WaitFor("his way", [&, start = place] {
            constexpr int kAgain = 30, kTurn = 210; // frames: the first key press may have come too early
            if (frames % kAgain == 0) {
                mGame.input.Key(key, false);
                key = kKeys[std::size_t(frames / kTurn) % kKeys.size()];
            } else if (frames % kAgain == 1) {
                mGame.input.Key(key, true);
            }
            ++frames;
            return BFVector3::Distance(GetPlace(true), start) > kFar;
        });
        mGame.input.Key(key, false);
        frames = 0; // now counts frames without movement
        WaitFor("his rest", [&] {
            const BFVector3 last = std::exchange(place, GetPlace(true));
            frames = BFVector3::Distance(place, last) < kStill ? frames + 1 : 0;
            return frames > 20;
        });
        Tell("place", place);
    }
    void Watch()
    {
        WaitFor("the walker", [this] {
            return HasNote("walker.place") &&
                   BFVector3::Distance(GetPlace(false), ReadNote("walker.place")) < kNear;
        });
        Tell("place", GetPlace(false));
        PostMessageToTeamMask2(kWholeGameTeam, kMsgSendChatLine, BFString("Hello"), GetOwnSlot());
        WaitFor("the late one", [] { return HasNote("late.waits"); });
        BFConsole::Get().SetAccessLevel(1);
        BFConsole::Get().Execute(false, "suicide");
    }

    std::size_t CountHumans() const
    {
        std::size_t count = 0;
        for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
            count += SimQueries::GetSimHumanFromID(mState.GetSlotObjectId(slot)) ? 1 : 0;
        }
        return count;
    }
    BFVector3 GetPlace(bool isOwn) const // position of this player or the other
    {
        for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
            if (mState.IsValidPlayerSlot(slot) && (slot == GetOwnSlot()) == isOwn) {
                const SimHuman* const human = SimQueries::GetSimHumanFromID(mState.GetSlotObjectId(slot));
                return human ? human->GetPosition() : BFVector3();
            }
        }
        return {};
    }
    void Hear(const BFGameMessage& message)
    {
        std::int32_t number = 0;
        std::int16_t reason = 0;
        mValues[message.GetID()] = message.Get(0, number) ? number : message.Get(0, reason) ? reason : -1;
    }
    void Tell(const char* what, const BFVector3& value) const { Note(mName + '.' + what, value); }
    template <class Test> void WaitFor(const char* what, const Test& isReached)
    {
        const auto end = Clock::now() + kLongest;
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

TEST(MatchProgram, DISABLED_Plays) // one of the processes, started by the test below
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
    OzeStateMgr::Get()->GetGameInfo().mCoOpSetting = UserProfile::kChallenge;
    EXPECT_TRUE(OzeStateMgr::Get()->IsServer());
    Note("server.waits");
    RunMainLoop(game.game);
}

// Relays the datagrams between a player and the server, but loses one in ten.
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
                mSocket.TakeRefused(sender, port); // refused by a process that has ended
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
    std::jthread mThread; // last, as it uses the other members
};

class Match : public testing::Test {
protected:
    Match()
    {
        std::filesystem::create_directory(mFolder);
        setenv(kNotes, mFolder.c_str(), 1);
    }
    ~Match() override { std::filesystem::remove_all(mFolder); }

    pid_t Start(const char* role, int number)
    {
        if (number > 0) {
            constexpr int kLines = 10; // offset of the lines' addresses
            const std::string line = GetAddress(kLines + number);
            mLines.push_back(std::make_unique<BadLine>(line, GetAddress(0), GetAddress(number)));
            setenv(kServer, line.c_str(), 1);
        }
        setenv(kRole, role, 1);
        setenv(kAddress, GetAddress(number).c_str(), 1);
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
    static void WaitForNotes(std::initializer_list<const char*> notes)
    {
        const auto end = Clock::now() + kLongest;
        while (!std::ranges::all_of(notes, HasNote) && Clock::now() < end) {
            std::this_thread::sleep_for(100ms);
        }
    }

    std::vector<std::unique_ptr<BadLine>> mLines;

    std::string mFolder = std::filesystem::temp_directory_path() / ("match" + std::to_string(getpid()));
};

TEST_F(Match, PlayersOnALossyLineSeeTheSameMatch)
{
    const pid_t server = Start("server", 0);
    WaitForNotes({"server.waits"});
    std::vector<pid_t> players = {Start("walker", 1), Start("watcher", 2)};
    WaitForNotes({"walker.place", "watcher.place"});
    players.push_back(Start("late", 3));
    WaitForNotes({"walker.second", "watcher.second", "late.second"});
    kill(server, SIGTERM);
    EXPECT_EQ(WaitFor(server), 0);
    for (const pid_t player : players) {
        EXPECT_EQ(WaitFor(player), 0);
    }
    EXPECT_LT(BFVector3::Distance(ReadNote("walker.place"), ReadNote("watcher.place")), kNear);
    EXPECT_GT(ReadNote("walker.round").x, 0);
    EXPECT_EQ(ReadNote("walker.round"), ReadNote("watcher.round"));
    EXPECT_EQ(ReadNote("late.second"), BFVector3(3, 1, 0)); // three players, second round
    constexpr float kHostLeft = 6;
    EXPECT_EQ(ReadNote("walker.reason").x, kHostLeft);
}

} // namespace
