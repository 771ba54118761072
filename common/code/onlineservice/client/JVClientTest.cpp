#include "common/code/onlineservice/client/JVClient.h"

#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/client/TestServer.h"
#include "platform/os/TestAwait.h"

#include <sstream>

namespace {

// Logs the events that it receives.
class Player final : public JVClient {
public:
    void PumpAll()
    {
        PumpRouter(5, 5);
        PumpLobby(5, 5);
        PumpFriends(5, 5);
        PumpServerSearch(5, 5);
        PumpLadder(5, 5);
        PumpRemoteAlgorithm(5, 5);
        PumpClan(5, 5);
    }
    std::string TakeLog()
    {
        const std::string text = mLog.str();
        mLog.str("");
        return text;
    }
    template <class... T> void Log(const char* event, const T&... values)
    {
        mLog << event;
        ((mLog << ' ' << values), ...);
        mLog << '\n';
    }

    void OnLogin(JVReplyKind kind, int error) override { Log("login", kind, error); }
    void OnJoinWaitModule(JVReplyKind kind, std::string_view host, int port, int error) override
    {
        Log("wait module", kind, host, port, error);
    }
    void OnPlayerInfo(JVReplyKind, std::string_view name, std::string_view, std::string_view,
                      std::string_view, std::string_view, std::string_view nickname, std::string_view,
                      int error) override
    {
        Log("player", name, nickname, error);
    }
    void OnSystemPage(int number, std::string_view text) override { Log("page", number, text); }
    void OnRouterDisconnected() override { Log("router lost"); }
    void OnAddFriend(JVReplyKind kind, int error, std::string_view name) override
    {
        Log("friend added", kind, error, name);
    }
    void OnAddIgnoreFriend(std::int32_t result, std::string_view name) override
    {
        Log("ignored", std::uint32_t(result), name);
    }
    void OnDelIgnoreFriend(std::int32_t result, std::string_view name) override
    {
        Log("not ignored", std::uint32_t(result), name);
    }
    void OnUpdateFriend(std::string_view name, int number1, std::string_view, int, int,
                        std::string_view text5) override
    {
        Log("friend", name, number1, '[' + std::string(text5) + ']');
    }
    void OnPeerMsg(std::string_view sender, std::span<const std::byte> data) override
    {
        Log("message", sender, data.size());
    }
    void OnSearchRows(int, std::int32_t result, std::span<const JVSearchCell> row, bool isLast) override
    {
        Log("found", std::uint32_t(result), row.empty() ? "" : row[1].name + '=' + row[1].value, isLast);
    }
    void OnLobbyLogin(JVReplyKind kind, int error) override { Log("lobby", kind, error); }
    void OnGroupRecordShort(const JVGroupRecord& group) override
    {
        Log("group", group.name, group.id, group.server);
    }
    void OnLobbyReply12(JVReplyKind kind, int error, std::string_view name, int group, int server) override
    {
        Log("opened", kind, error, name, group, server);
    }
    void OnLobbyReply24(JVReplyKind kind, int error, std::string_view, int group, int server) override
    {
        Log("joined", kind, error, group, server);
    }
    void OnLobbyPlayer(const JVLobbyPlayer& player) override
    {
        Log("member", player.name, player.groups[0], player.server, player.isNew);
    }
    void OnLobbyGroupClosed(int group, int server) override { Log("group closed", group, server); }
    void OnLobbyServerClosed(int server) override { Log("server closed", server); }
    void OnLobbyClosed() override { Log("lobby closed"); }
    void OnLadderQueryResult(JVReplyKind kind, int error, std::uint32_t request) override
    {
        Log("ladder", kind, error, request);
    }
    void OnClanLogin(JVReplyKind kind, int error, const JVClanRecord1896& clan) override
    {
        Log("clan", kind, error, clan.clan, clan.name);
    }

private:
    std::ostringstream mLog;
};

class JVClientSession : public testing::Test {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(mRouter.During([this] { return mPlayer.ConnectRouter("127.0.0.1", mRouter.GetPort()); }));
        ASSERT_TRUE(mPlayer.Login("Ann", "secret", "GAME", true));
        ASSERT_EQ(WaitFor("login"), "login 38 0\n");
    }
    // Returns everything that is logged until this event.
    std::string WaitFor(const std::string& event)
    {
        std::string log;
        Await([&] {
            mRouter.Update();
            for (TestServer* server : mServers) {
                server->Update();
            }
            mPlayer.PumpAll();
            log += mPlayer.TakeLog();
            return log.find(event) != std::string::npos;
        });
        return log;
    }

    void AnswerAsRouter(JVLink& link, int type, const JVMessageTree& tree)
    {
        if (type == kJVLogin) {
            std::string password;
            EXPECT_TRUE(tree.GetText(password, 1));
            EXPECT_EQ(password, "secret");
            SendDone(link, type, {});
        } else if (mOnRouter) {
            mOnRouter(link, type, tree);
        }
    }

    TestServer mRouter{
        [this](JVLink& link, int type, const JVMessageTree& tree) { AnswerAsRouter(link, type, tree); }};
    TestServer::Answer mOnRouter;
    std::vector<TestServer*> mServers;
    Player mPlayer;
};

TEST_F(JVClientSession, ReportsRouterMessagesUnlessDamaged)
{
    const JVMessageTree kAnn = JVList("Ann");
    const struct {
        int type;
        JVMessageTree tree;
        const char* told;
    } kCases[] = {
        {39, JVList(JVByte(102), JVList(JVWord(5))), "login 39 5\n"},
        {39, JVList(JVByte(102), JVList("5")), ""},
        {38, JVList(JVByte(93), JVList("host", JVWord(80))), "wait module 38 host 80 0\n"},
        {38, JVList(JVByte(93), JVList("host")), ""},
        {38, JVList(JVByte(19), JVList("A", "Ann", "", "", "", "", "")), "player Ann A 0\n"},
        {38, JVList(JVByte(19), JVList("longer than it may be", "Ann", "", "", "", "", "")), ""},
        {39, JVList(JVByte(19), JVList(JVWord(2))), "player   2\n"},
        {181, JVList(JVWord(1), "hello"), "page 1 hello\n"},
        {38, JVList(JVByte(181), JVList()), ""},
        {38, JVList(JVByte(75), "Bob"), "friend added 38 0 Bob\n"},
        {38, JVList(JVByte(75)), ""},
        {39, JVList(JVByte(79), JVList(JVWord(14), kAnn)), "ignored 2183488026 Ann\n"},
        {39, JVList(JVByte(80), JVList(JVWord(14), kAnn)), "not ignored 2183479301 Ann\n"},
        {38, JVList(JVByte(79), kAnn), "ignored 35979264 Ann\n"},
        {74, JVList("Bob", JVWord(3), "", JVWord(0), JVWord(0)), "friend Bob 3 []\n"},
        {90, JVList("Bob", JVList(JVWord(4), JVWord(0))), "message Bob 4\n"},
        {90, JVList("Bob", JVList(JVWord(10), JVWord(0))), ""},
        {200, JVList("nobody knows"), ""},
    };
    ASSERT_TRUE(mPlayer.ConnectFriends(31, 0));
    int number = 1000;
    for (const auto& c : kCases) {
        SendTyped(mRouter.GetLink(), c.type, c.tree);
        SendTyped(mRouter.GetLink(), kJVSystemPage, JVList(JVWord(++number), "end"));
        const std::string end = "page " + std::to_string(number) + " end\n";
        std::string log = WaitFor(end);
        log.erase(log.find(end), end.size());
        EXPECT_EQ(log, c.told) << c.type;
    }
    mRouter.HangUp();
    EXPECT_EQ(WaitFor("lost"), "router lost\n");
    EXPECT_FALSE(mPlayer.RequestPlayerInfo("Ann"));
    EXPECT_FALSE(mPlayer.PumpRouter(5, 5));
    EXPECT_EQ(mPlayer.TakeLog(), "");
}

TEST_F(JVClientSession, FloodIsReportedOneMessageAtATime)
{
    constexpr int kPages = 1000;
    for (int i = 1; i <= kPages; ++i) {
        SendTyped(mRouter.GetLink(), kJVSystemPage, JVList(JVWord(i), ""));
    }
    mRouter.Update();
    int told = 0;
    EXPECT_TRUE(Await([&] {
        mPlayer.PumpRouter(0, 0); // no time at all
        if (const std::string log = mPlayer.TakeLog(); !log.empty()) {
            EXPECT_EQ(log, "page " + std::to_string(++told) + " \n");
        }
        return told == 3;
    }));
}

TEST_F(JVClientSession, ReportsFoundGamesRowByRow)
{
    const auto answer = [](int query, int status, const JVMessageTree& rows) {
        return JVList(JVByte(252), JVList(query, JVList(status, rows)));
    };
    const JVBytes kName = JVByte('N'), kPort = JVByte('P');
    int asked = 0;
    mOnRouter = [&](JVLink& link, int type, const JVMessageTree&) {
        if (type == kJVSearchServers) {
            ++asked;
            SendTyped(link, 38, answer(7, 2, JVList(JVList(kName, kPort)))); // for a search without columns
            SendTyped(link, 38, answer(1, 0, JVList(JVList(kName, kPort))));
            SendTyped(link, 38, answer(1, 1, JVList(JVList(JVByte('a'), JVByte('1')))));
            SendTyped(
                link, 38,
                answer(1, 2, JVList(JVList(JVByte('b'), JVByte('2')), JVList(JVByte('c'), JVByte('3')))));
            SendTyped(link, 38, answer(1, 2, JVList(JVList(JVByte('d'), JVByte('4')))));
            SendTyped(link, 39, JVList(JVByte(252), JVList(1, JVList(9))));
        }
    };
    int query = 0;
    const int kOne = 1;
    const JVSearchCriterion kCriteria[] = {{"OPEN_SLOTS", 2, {&kOne, 1}}};
    EXPECT_FALSE(mPlayer.SearchServers(50, "DISTANCE", false, kCriteria, query));
    EXPECT_FALSE(mPlayer.StartServerSearch("GAME", "a name of sixteen"));
    ASSERT_TRUE(mPlayer.StartServerSearch("GAME", "Ann"));
    ASSERT_TRUE(mPlayer.SearchServers(50, "DISTANCE", false, kCriteria, query));
    EXPECT_EQ(query, 1);
    EXPECT_EQ(WaitFor("found 9"), "found 0 P=1 0\nfound 0 P=2 0\nfound 0 P=3 1\nfound 9  1\n");
    EXPECT_EQ(asked, 1);
}

// Opens a game and joins one, on a server named by the router. Then that server disconnects.
TEST_F(JVClientSession, QueuesRequestsUntilTheLobbyServerIsConnected)
{
    std::string asked;
    TestServer lobby([&](JVLink& link, int type, const JVMessageTree& tree) {
        std::int16_t code = 0;
        tree.GetShort(code, 0);
        asked += std::to_string(type == kJVLobbyServerLogin ? type : code) + ' ';
        if (type == kJVLobbyServerLogin) {
            SendTyped(link, 209, JVList(38, JVList(210, JVList(5))));
        } else if (code == 12) {
            SendTyped(link, 209, JVList(38, JVList(12, JVList(77, "Yard", 5))));
            SendTyped(link, 209, JVList(50, JVList("Bob", 0, 77, "", "", JVByte(0))));
        } else {
            SendTyped(link, 209, JVList(39, JVList(24, JVList(8, 77))));
        }
    });
    mServers = {&lobby};
    mOnRouter = [&](JVLink& link, int, const JVMessageTree& tree) {
        std::int16_t code = 0;
        tree.GetShort(code, 0);
        asked += "router " + std::to_string(code) + ' ';
        if (code == 21) {
            SendTyped(link, 209, JVList(38, JVList(21, JVList())));
            SendTyped(link, 209,
                      JVList(54, JVList(0, "Room", 1, 5, 0, 0, 0, "", "", "GAME", JVBytes(), 0, 16, 2)));
        } else if (code == 3) {
            SendTyped(link, 209, JVList(38, JVList(3, JVList(5, "127.0.0.1", lobby.GetPort()))));
        }
    };
    EXPECT_FALSE(mPlayer.LobbyRequest8(1, 5));
    ASSERT_TRUE(mPlayer.LobbyLogin("GAME", 1, 0));
    EXPECT_EQ(WaitFor("group"), "lobby 38 0\ngroup Room 1 5\n");
    EXPECT_TRUE(mPlayer.LobbyRequest12(1, 5, "Yard", "pw", 0, 16, 0, {}, {}, "GAME", "", ""));
    EXPECT_TRUE(mPlayer.LobbyRequest24(77, 5, "no", false, "", 0));
    EXPECT_EQ(WaitFor("joined"), "opened 38 0 Yard 77 5\nmember Bob 77 5 1\njoined 39 8 77 5\n");
    EXPECT_EQ(asked, "router 21 router 3 210 12 24 ");
    EXPECT_TRUE(mPlayer.LobbyRequest8(1, 9)); // its server is unknown
    lobby.HangUp();
    EXPECT_EQ(WaitFor("lobby closed"),
              "group closed 1 5\ngroup closed 77 5\nserver closed 5\nlobby closed\n");
    EXPECT_FALSE(mPlayer.LobbyRequest8(1, 5));
}

// The router names a service's proxy, which in turn names the server.
TEST_F(JVClientSession, ReachesServicesThroughAProxy)
{
    TestServer service([&](JVLink& link, int type, const JVMessageTree& tree) {
        if (type == kJVLoginWaitModule) {
            SendDone(link, type, {});
            return;
        }
        std::int16_t code = 0;
        std::int32_t request = 0;
        tree.GetShort(code, 0);
        tree.GetNumber(request, 1);
        const JVMessageTree kTable = JVList(1, JVList(42, 0, JVList(JVList("ALIAS", ""), JVList("SCORE", "")),
                                                      JVList(JVList("Ann", 12), JVList("Bob", "many"))));
        const JVMessageTree kValues = JVList(1, JVList(JVList(150, 250)));
        const JVMessageTree kClan = JVList(0, JVList(JVList(7, 0, 0, 0, 92, 0, "Bricks", "BRK", "0")));
        SendTyped(link, 204,
                  JVList(code, request,
                         JVList(38, code == 1281   ? kTable
                                    : code == 1537 ? kValues
                                                   : kClan)));
    });
    TestServer proxy([&](JVLink& link, int type, const JVMessageTree&) {
        SendDone(link, type,
                 type == kJVLogin ? JVMessageTree() : JVList("ticket", "127.0.0.1", service.GetPort()));
    });
    mServers = {&service, &proxy};
    bool hasServer = false;
    mOnRouter = [&](JVLink& link, int, const JVMessageTree& tree) {
        std::int16_t code = 0;
        std::string name;
        const JVMessageTree* fields = nullptr;
        if (!tree.GetShort(code, 0) || !tree.GetList(fields, 1)) {
            return; // the result of the login
        }
        fields->GetText(name, 0);
        if (code == 2) {
            SendTyped(link, 204, JVList(38, JVList(2, JVList(3))));
        } else if (hasServer) {
            SendTyped(
                link, 204,
                JVList(38, JVList(1, JVList(name, 0, 0, JVList(JVList(3, "127.0.0.1", proxy.GetPort()))))));
        } else {
            SendTyped(link, 204, JVList(39, JVList(1, JVList(8, name, 0, 0))));
        }
    };
    EXPECT_FALSE(mPlayer.SelectRanks(1, 10));
    ASSERT_TRUE(mPlayer.SetLadder("ladder", 0, 0));
    EXPECT_FALSE(mPlayer.SelectRanks(1, 0));
    EXPECT_TRUE(mPlayer.SelectRanks(1, 10));
    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 1u);
    EXPECT_EQ(WaitFor("ladder"), "ladder 39 55 1\n") << "no server provides it";

    hasServer = true;
    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 2u);
    EXPECT_EQ(WaitFor("ladder"), "ladder 38 0 42\n");
    std::uint32_t rows = 0;
    std::string alias;
    int score = 0;
    EXPECT_TRUE(mPlayer.GetRowCount(42, rows));
    EXPECT_EQ(rows, 2u);
    EXPECT_FALSE(mPlayer.GetIntField(42, "SCORE", score)) << "no row is selected";
    EXPECT_TRUE(mPlayer.SelectRow(42, 0));
    EXPECT_TRUE(mPlayer.GetIntField(42, "SCORE", score));
    EXPECT_EQ(score, 12);
    EXPECT_TRUE(mPlayer.NextRow(42));
    EXPECT_FALSE(mPlayer.GetIntField(42, "SCORE", score));
    EXPECT_TRUE(mPlayer.GetTextField(42, "ALIAS", alias));
    EXPECT_EQ(alias, "Bob");
    EXPECT_TRUE(mPlayer.ReleaseResult(42));
    EXPECT_FALSE(mPlayer.SelectRow(42, 0));

    EXPECT_EQ(mPlayer.StartRemoteAlgorithm("GAME"), kRemoteAlgorithmOk);
    const auto log = [this](std::uint32_t request, std::uint32_t result, std::span<const int> values) {
        mPlayer.Log("computed", request, result == kRemoteAlgorithmOk, values.size());
    };
    std::uint32_t request = 0;
    EXPECT_EQ(mPlayer.RequestRemoteAlgorithm(1, {}, log, request), kRemoteAlgorithmOk);
    EXPECT_EQ(WaitFor("computed"), "computed 1 1 2\n");
    EXPECT_TRUE(mPlayer.StartClan("GAME", "GAME"));
    EXPECT_EQ(WaitFor("clan"), "clan 38 0 7 Bricks\n");

    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 3u);
    EXPECT_EQ(mPlayer.RequestRemoteAlgorithm(1, {}, log, request), kRemoteAlgorithmOk);
    mServers.clear(); // the server no longer answers
    service.HangUp();
    const std::string lost = WaitFor("computed");
    EXPECT_NE(lost.find("ladder 39 55 3\n"), std::string::npos) << lost;
    EXPECT_NE(lost.find("computed 2 0 0\n"), std::string::npos) << lost;
    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 4u) << "must connect again";
}

TEST_F(JVClientSession, RequestsWorkAgainAfterLostAnswers)
{
    TestServer lobby([](JVLink& link, int type, const JVMessageTree&) {
        SendTyped(link, 209,
                  type == kJVLobbyServerLogin ? JVList(38, JVList(210, JVList(5)))
                                              : JVList(39, JVList(24, JVList(8, 77))));
    });
    mServers = {&lobby};
    int losses = 2;
    mOnRouter = [&](JVLink& link, int type, const JVMessageTree& tree) {
        std::int16_t code = 0;
        tree.GetShort(code, 0);
        if (code == 21) {
            SendTyped(link, 209,
                      JVList(54, JVList(0, "Room", 1, 5, 0, 0, 0, "", "", "GAME", JVBytes(), 0, 16, 2)));
        } else if (losses > 0) {
            --losses;
        } else if (type == kJVServiceMessage) {
            SendTyped(link, 204, JVList(39, JVList(1, JVList(8, "ladderquery", 0, 0))));
        } else {
            SendTyped(link, 209, JVList(38, JVList(3, JVList(5, "127.0.0.1", lobby.GetPort()))));
        }
    };
    ASSERT_TRUE(mPlayer.LobbyLogin("GAME", 1, 0));
    EXPECT_EQ(WaitFor("group"), "group Room 1 5\n");
    ASSERT_TRUE(mPlayer.SetLadder("ladder", 0, 0));
    const double usual = std::exchange(gJVLongestAnswer, 2);
    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 1u);
    EXPECT_TRUE(mPlayer.LobbyRequest24(77, 5, "", false, "", 0));
    std::string lost = WaitFor("ladder");
    if (lost.find("joined") == std::string::npos) {
        lost += WaitFor("joined");
    }
    EXPECT_NE(lost.find("ladder 39 55 1\n"), std::string::npos) << lost;
    EXPECT_NE(lost.find("joined 39 16 77 5\n"), std::string::npos) << lost;
    gJVLongestAnswer = usual;
    EXPECT_EQ(mPlayer.SubmitLadderQuery(), 2u);
    EXPECT_EQ(WaitFor("ladder"), "ladder 39 55 2\n");
    EXPECT_TRUE(mPlayer.LobbyRequest24(77, 5, "", false, "", 0));
    EXPECT_EQ(WaitFor("joined"), "joined 39 8 77 5\n");
}

} // namespace
