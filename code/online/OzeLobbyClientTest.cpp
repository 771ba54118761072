#include "code/online/OzeLobbyClient.h"

#include "code/main/OzeStateMgr.h"
#include "code/online/LobbyErrorTexts.h"
#include "code/online/TestLobby.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/onlineservice/client/JVConfigFile.h"
#include "common/code/onlineservice/client/JVPacketChannel.h"
#include "common/code/onlineservice/link/JVSocket.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/net/Listener.h"
#include "platform/os/TestAwait.h"

#include <optional>

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::milliseconds kNoWait(2500); // on a busy machine; any wait for the service is longer

class OzeLobbyClientTest : public testing::Test {
protected:
    OzeLobbyClientTest()
    {
        BFStrMgr::Create();
        OzeMessageMgr::Get()->RegisterHandler(kMsgLobbyEvent,
                                              BFMemberCallback(this, &OzeLobbyClientTest::Note));
        OzeMessageMgr::Get()->RegisterHandler(kMsgChatLine,
                                              BFMemberCallback(this, &OzeLobbyClientTest::Hear));
    }
    ~OzeLobbyClientTest() override
    {
        OzeMessageMgr::Get()->UnregisterHandler(kMsgLobbyEvent, this);
        OzeMessageMgr::Get()->UnregisterHandler(kMsgChatLine, this);
        BFStrMgr::Destroy();
    }
    void Note(const BFGameMessage& message)
    {
        std::uint32_t event = 0;
        bool isDone = true;
        std::int32_t error = 0;
        message.Get(0, event);
        message.Get(1, isDone);
        message.Get(2, error);
        message.Get(3, mFound);
        mEvents += std::to_string(event) + (isDone ? " ok;" : " " + std::to_string(error) + ';');
    }
    void Hear(const BFGameMessage&) { ++mLines; }
    // Updates the client until an event arrives, and measures the longest frame.
    std::string WaitForEvent(OzeLobbyClient& client)
    {
        mEvents.clear();
        Await([&] {
            const auto start = Clock::now();
            client.Update(2);
            mLongestFrame = std::max(mLongestFrame, Clock::now() - start);
            return !mEvents.empty();
        });
        return std::exchange(mEvents, {});
    }

    std::string WaitUntil(OzeLobbyClient& client, const std::string& last)
    {
        std::string events = std::exchange(mEvents, {});
        for (int i = 0; i < 50 && events.find(last) == std::string::npos; ++i) {
            events += WaitForEvent(client);
        }
        mEvents.clear();
        return events;
    }

    TestManagers mManagers;
    TestLobby mLobby;
    std::string mEvents;
    int mLines = 0;          // chat lines received
    std::int32_t mFound = 0; // games found by a search
    Clock::duration mLongestFrame{};
};

TEST(LobbyErrorTexts, DependOnTheErrorCategory)
{
    const struct {
        int category, code;
        std::uint32_t table, entry;
    } kCases[] = {
        {kLoginError, 5, 113, 8},       {kLoginError, 11, 113, 14},    {kLoginError, 2, 104, 36},
        {kLoginError, 502, 113, 19},    {kLoginError, 600, 113, 15},   {kAccountError, 1, 113, 1},
        {kAccountError, 100, 113, 103}, {kFriendsError, 14, 113, 21},  {kFriendsError, 57, 113, 31},
        {kLobbyError, 2, 113, 62},      {kLobbyError, 3, 113, 34},     {kLobbyError, 8, 113, 67},
        {kLobbyError, 27, 113, 86},     {kLobbyError, 44, 113, 97},    {kLobbyError, 66, 113, 33},
        {kClientError, 2004, 113, 7},   {kClientError, 2005, 113, 40}, {kClientError, 2012, 113, 46},
        {kClientError, 2018, 113, 50},  {kClientError, 2020, 113, 55}, {kClientError, 2025, 113, 54},
        {kClientError, 5, 113, 102},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(GetLobbyErrorTextId(c.category, c.code), TextId(c.table, c.entry))
            << c.category << ' ' << c.code;
    }
    BFString text = "as before";
    GetLobbyErrorText(kUntoldError, 1, text);
    EXPECT_STREQ(text.GetText(), "as before");
    GetLobbyErrorText(7, 12, text);
    EXPECT_STREQ(text.GetText(), "Uknown error type, internal error: (12)");
}

TEST_F(OzeLobbyClientTest, CreatesAnAccountAndSignsIn)
{
    OzeLobbyClient client("127.0.0.1", mLobby.GetPort(), false);
    EXPECT_FALSE(client.StartSignIn("Ann", "secret", true, "sekret"));
    EXPECT_EQ(mEvents, "9 2007;");
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", true, "secret"));
    EXPECT_FALSE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitForEvent(client), "9 ok;");
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", true, "secret"));
    EXPECT_EQ(WaitForEvent(client), "9 1;") << "the name is taken";
    ASSERT_TRUE(client.StartSignIn("Ann", "wrong", false));
    EXPECT_EQ(WaitForEvent(client), "8 5;");
    EXPECT_FALSE(client.IsSignedIn());
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitForEvent(client), "8 ok;");
    EXPECT_TRUE(client.IsSignedIn());
    EXPECT_EQ(WaitUntil(client, "63 ok"), "63 ok;") << "the friend list";
    EXPECT_FALSE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(std::exchange(mEvents, {}), "8 2004;");

    client.SetInMenu(true);
    mLobby.Ask("/cut?1");
    EXPECT_EQ(WaitForEvent(client), "73 ok;");
    EXPECT_FALSE(client.IsSignedIn());

    ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitUntil(client, "63 ok"), "8 ok;63 ok;");
    client.DisconnectAll();
    for (int i = 0; i < 100; ++i) {
        client.Update(2);
    }
    EXPECT_EQ(mEvents, "") << "disconnecting on purpose is no loss";
    EXPECT_LT(mLongestFrame, kNoWait);
}

// Everything that a player does online except playing.
TEST_F(OzeLobbyClientTest, CreatesFindsJoinsAndLeavesGames)
{
    OzeStateMgr::Create();
    OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    info.mGameName = "Brickyard";
    info.mIsRanked = 0;
    info.mMaxPlayers = 8;
    OzeLobbyClient client("127.0.0.1", mLobby.GetPort(), false);
    EXPECT_FALSE(client.CreateGame());
    EXPECT_EQ(mEvents, "10 2009;");
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitForEvent(client), "8 ok;");
    EXPECT_EQ(WaitForEvent(client), "63 ok;") << "the friend list";

    ASSERT_TRUE(client.CreateGame());
    EXPECT_FALSE(client.CreateGame()) << "a game is already being created";
    EXPECT_EQ(WaitUntil(client, "10 ok"), "10 2010;23 ok;24 ok;10 ok;76 ok;");
    EXPECT_TRUE(client.IsHosting());
    EXPECT_STREQ(client.GetSessionName().GetText(), "Brickyard");
    EXPECT_TRUE(client.PublishServerInfo());
    mLobby.Ask("/guest?Bob");
    EXPECT_EQ(WaitForEvent(client), "1 ok;5 ok;");
    EXPECT_EQ(client.FindRoomPlayer("bob"), 0);
    mLobby.Ask("/guest?Bob");
    EXPECT_EQ(WaitForEvent(client), "1 ok;5 ok;") << "a returning player must be admitted again";

    std::uint32_t request = 0;
    for (int i = 0; i < 20 && mFound == 0; ++i) { // published data may arrive after a search
        ASSERT_TRUE(client.SearchServers(request, -1, -1, -1, -1, -1, -1, -1, -1, -2, -2));
        EXPECT_EQ(WaitForEvent(client), "64 ok;") << "without a network, the game has no usable address";
    }
    EXPECT_GT(mFound, 0);
    ASSERT_TRUE(client.SearchServers(request, -1, -1, -1, -1, -1, -1, -1, -1, 0, -2));
    EXPECT_EQ(WaitForEvent(client), "64 ok;");
    EXPECT_EQ(mFound, 0) << "the game has no squad";

    ASSERT_TRUE(client.BeginRankedMatch(info.mGameType));
    Await([&client] { // until the match has its number
        client.Update(2);
        return client.SetGameResult("Ann", 0, 0);
    });
    for (std::uint32_t value = 1; value < 15; ++value) {
        client.SetGameResult("Ann", value, 1); // ranked, won, and 1 for every counter
        client.SetGameResult("Bob", value, value == 3 ? -1 : 1);
    }
    client.SetSessionFlag(false);
    client.SetGameResult("Ann", 14, 61); // a minute later
    client.SetSessionFlag(false);
    OzeLadderEntry entry;
    for (int i = 0; i < 20 && entry.mPlayTime == 0; ++i) { // results may arrive after a query
        ASSERT_TRUE(client.SetLadder("ZUREZUVU", 0, 3));
        ASSERT_TRUE(client.SelectPlayer("ann", 3));
        request = client.SubmitLadderQuery();
        EXPECT_EQ(WaitForEvent(client), "56 ok;");
        client.SelectRow(request, 0);
        client.ReadLadderRow(request, entry);
    }
    EXPECT_STREQ(entry.mAlias.GetText(), "Ann");
    EXPECT_EQ(entry.mRoundsWon, 1);
    EXPECT_EQ(entry.mKills, 1);
    EXPECT_EQ(entry.mPlayTime, 60);

    ASSERT_TRUE(client.LeaveRoom());
    EXPECT_EQ(WaitUntil(client, "11 ok"), "77 ok;7 ok;23 ok;51 ok;11 ok;");
    EXPECT_FALSE(client.IsHosting());

    ASSERT_TRUE(client.CreateGame());
    EXPECT_TRUE(client.LeaveRoom()) << "cancels the creation";
    EXPECT_EQ(WaitUntil(client, "11 ok"), "23 ok;24 ok;77 ok;7 ok;23 ok;51 ok;11 ok;");
    EXPECT_FALSE(client.IsHosting());

    mLobby.Ask("/refuse?lobby24=8");
    ASSERT_TRUE(client.JoinRoom(1, 1, 1, "no"));
    EXPECT_EQ(WaitUntil(client, "12 "), "23 ok;24 ok;12 8;");

    while (client.IsLeavingSessions()) {
        client.Update(2);
    }
    mEvents.clear();
    mLobby.Ask("/silent?lobby23");
    ASSERT_TRUE(client.CreateGame());
    EXPECT_TRUE(client.LeaveRoom());
    EXPECT_EQ(WaitUntil(client, "11 ok"), "11 ok;") << "a missing answer must not block leaving";
    mLobby.Ask("/forgive");

    ASSERT_TRUE(client.AddFriend("Ann", "", 0));
    EXPECT_NE(WaitUntil(client, "17 ok").find("17 ok"), std::string::npos);
    ASSERT_TRUE(client.RequestFriendList());
    EXPECT_NE(WaitUntil(client, "63 ok").find("14 ok"), std::string::npos);
    EXPECT_TRUE(client.AskFriend("Ann", kWhatDoesFriendPlay)); // Ann is this client, which answers itself
    EXPECT_NE(WaitUntil(client, "53 ok").find("53 ok"), std::string::npos);
    EXPECT_LT(mLongestFrame, kNoWait);

    mLobby.Ask("/cut?1");
    Await([&client] {
        client.Update(2);
        return !client.IsSignedIn();
    });
    client.Update(2);
    EXPECT_EQ(mEvents, "") << "a running game must go on";
    EXPECT_EQ(mLines, 1) << "a chat line must report the lost service";
    client.SetInMenu(true);
    EXPECT_EQ(WaitForEvent(client), "73 ok;");
    OzeStateMgr::Destroy();
}

TEST_F(OzeLobbyClientTest, ClosesAtOnceEvenIfTheServiceIsSilent)
{
    for (const char* silence : {"router102", "router77", "lobby21"}) {
        mLobby.Ask("/forgive");
        mLobby.Ask(std::string("/silent?") + silence);
        const auto end = [this] { // returns how long closing takes
            std::optional<OzeLobbyClient> client(std::in_place, "127.0.0.1", mLobby.GetPort(), false);
            EXPECT_TRUE(client->StartSignIn("Ann", "secret", false));
            std::this_thread::sleep_for(std::chrono::milliseconds(800)); // by now the client waits
            const auto start = Clock::now();
            client.reset();
            return Clock::now() - start;
        };
        // A busy machine may delay one attempt, but waiting for the service would delay them all.
        bool waits = true;
        for (int tries = 0; tries < 5 && waits; ++tries) {
            waits = end() >= kNoWait;
        }
        EXPECT_FALSE(waits) << silence;
    }
    EXPECT_EQ(OzeLobbyClient::Get(), nullptr);

    OzeLobbyClient nobody("127.0.0.1", 1, false);
    ASSERT_TRUE(nobody.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitForEvent(nobody), "8 2000;");
}

// Web servers may write the header in any letter case, send the page in chunks, and stay connected.
TEST_F(OzeLobbyClientTest, KnowsTheEndOfTheAddressPage)
{
    for (const std::string_view answer :
         {"HTTP/1.1 200 OK\r\ncontent-length: 44\r\n\r\n[Servers]\nRouterIP0=127.0.0.1\nRouterPort0=1\n",
          "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n"
          "5\r\n[Serv\r\n27\r\ners]\nRouterIP0=127.0.0.1\nRouterPort0=1\n\r\n0\r\n\r\n"}) {
        net::Listener pages;
        ASSERT_TRUE(pages.Open(0x0100007F));
        OzeLobbyClient client("127.0.0.1", pages.GetPort(), false);
        ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
        ASSERT_TRUE(pages.WaitFor(kLongestAwait));
        net::Socket reader = pages.Accept();
        reader.Send(std::as_bytes(std::span(answer)));
        const auto start = Clock::now();
        EXPECT_EQ(WaitForEvent(client), "8 2001;") << "no router listens there";
        EXPECT_LT(Clock::now() - start, std::chrono::seconds(8)) << answer;
    }
}

// The request comes from a port of its own. The game's port only sends the bytes that it is given.
TEST_F(OzeLobbyClientTest, DetectsTheGamesExternalPort)
{
    LoadServerConfig(mLobby.Ask("/jvinit.php"));
    std::string host;
    std::uint16_t port = 0;
    ASSERT_TRUE(GetServerAddress(kJVNatServers, 1, host, port));
    UnloadServerConfig();
    std::uint8_t request = 0;
    EXPECT_EQ(JVPacketChannelPoll(), kJVChannelMissing);
    ASSERT_TRUE(Await([&] { // a busy service may answer too late
        return JVPacketChannelCreate(host, port, port, "Ann", "ZUREZUVU", "1.0", 60) == kJVChannelDone;
    }));
    EXPECT_EQ(JVPacketChannelCreate(host, port, port, "Ann", "ZUREZUVU", "1.0", 60), kJVChannelExists);

    JVSocket game;
    std::uint16_t gamePort = 22000;
    ASSERT_TRUE(game.OpenDatagram());
    while (!game.Bind(0, gamePort)) {
        ++gamePort;
    }
    JVSocketAddress seen{};
    int sent = 0;
    const auto start = Clock::now();
    JVPacketChannelLogin(
        request,
        [&game, &sent](std::span<const std::byte> bytes, const JVSocketAddress& to) {
            if (++sent > 1) { // the first datagram gets lost
                game.SendTo(bytes, to.address, to.port);
            }
        },
        [&seen](std::uint32_t result, const JVSocketAddress* address) {
            EXPECT_EQ(result, kJVChannelDone);
            seen = address ? *address : seen;
        });
    Await([&seen] {
        JVPacketChannelPoll();
        return seen.port != 0;
    });
    EXPECT_EQ(net::Format(seen.address), "127.0.0.1");
    EXPECT_EQ(seen.port, gamePort);
    EXPECT_LT(Clock::now() - start, std::chrono::seconds(20)) << "a lost datagram must soon be repeated";
    std::make_unique<OzeLobbyClient>("127.0.0.1", mLobby.GetPort(), false).reset(); // without a sign-in
    EXPECT_EQ(JVPacketChannelPoll(), kJVChannelMissing) << "an open channel would call a destroyed client";
}

TEST_F(OzeLobbyClientTest, CancelledSignInIsSilentAndCanBeRepeated)
{
    OzeLobbyClient client("127.0.0.1", mLobby.GetPort(), false);
    mLobby.Ask("/silent?lobby21");
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
    std::this_thread::sleep_for(std::chrono::milliseconds(1000));
    client.RequestStop();
    for (int i = 0; i < 300; ++i) {
        client.Update(2);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    EXPECT_EQ(mEvents, "");
    mLobby.Ask("/forgive");
    ASSERT_TRUE(client.StartSignIn("Ann", "secret", false));
    EXPECT_EQ(WaitForEvent(client), "8 ok;");
}

} // namespace
