#include "common/code/network/BFGEClientSet.h"
#include "common/code/network/BFGEServerSet.h"
#include "common/code/network/transport/TestNetwork.h"

#include <gtest/gtest.h>

namespace {

constexpr std::string_view kPassword = "drill";

struct Machine final : ConnectRules {
    explicit Machine(const TestNetwork& network) : mNetwork(network) {}

    float GetTime() const override { return float(mNetwork.mTime - 1000000) / 1000; }
    std::uint32_t GetGameID() const override { return mGameID; }
    BFVersion GetVersion() const override { return mVersion; }
    BFVersion GetRequiredVersion() const override { return mRequired; }
    BFNamedRecord GetUser() const override
    {
        BFNamedRecord user;
        user.mName = "Ada";
        user.mHasSecondPlayer = mPlayers > 1;
        return user;
    }
    bool IsAddressAllowed(const BFAddress&) const override { return mIsOpen; }
    bool IsAddressBanned(const BFAddress&) const override { return mIsBanned; }
    bool HasRoomFor(int players) const override { return players <= mRoom; }
    bool IsSecondPlayerAllowed() const override { return false; }
    bool IsPasswordNeeded() const override { return mNeedsPassword; }
    bool IsPassword(std::string_view text) const override { return text == kPassword; }
    void OnUserJoined(int machine, const BFNamedRecord& user) override
    {
        mLog += std::to_string(machine) + " " + std::string(user.mName.View()) + " in ";
    }
    void OnUserLeft(int machine) override { mLog += std::to_string(machine) + " out "; }
    void OnMachineAssigned(int machine) override { mLog += "am " + std::to_string(machine) + " "; }
    void OnPasswordWanted() override { mIsAsked = true; }
    void NotifyConnectFailed(DisconnectReason reason) override { mLog += "failed " + Print(reason); }
    void NotifyConnectionLost(DisconnectReason reason) override { mLog += "lost " + Print(reason); }
    static std::string Print(DisconnectReason reason) { return std::to_string(int(reason)); }

    const TestNetwork& mNetwork;
    std::uint32_t mGameID = 7;
    BFVersion mVersion{1, 2, 'B'}, mRequired{1, 1, 'A'};
    int mPlayers = 1, mRoom = 2;
    bool mIsOpen = true, mIsBanned = false, mNeedsPassword = false, mIsAsked = false;
    std::string mLog;
};

struct Join {
    const char* name;
    void (*prepare)(Machine& host, Machine& client);
    const char* entry; // sent with the password, if the client is asked for one
    const char* text;
    const char* atClient; // the expected log on each side
    const char* atHost;
};

constexpr Join kJoins[] = {
    {"plain", [](Machine&, Machine&) {}, "0", "", "am 1 ", "1 Ada in "},
    {"another game", [](Machine&, Machine& c) { c.mGameID = 8; }, "0", "", "failed 2", ""},
    {"client too old", [](Machine& h, Machine&) { h.mRequired = {1, 2, 'C'}; }, "0", "", "failed 2", ""},
    {"host too old", [](Machine&, Machine& c) { c.mRequired = {1, 3, 'A'}; }, "0", "", "failed 3", ""},
    {"full", [](Machine& h, Machine&) { h.mRoom = 0; }, "0", "", "failed 12", ""},
    {"banned", [](Machine& h, Machine&) { h.mIsBanned = true; }, "0", "", "failed 13", ""},
    {"two at a screen", [](Machine&, Machine& c) { c.mPlayers = 2; }, "0", "", "failed -1", ""},
    {"unwanted address", [](Machine& h, Machine&) { h.mIsOpen = false; }, "0", "", "failed 1", ""},
    {"password", [](Machine& h, Machine&) { h.mNeedsPassword = true; }, "0", "drill", "am 1 ", "1 Ada in "},
    {"wrong password", [](Machine& h, Machine&) { h.mNeedsPassword = true; }, "0", "drift", "failed 4", ""},
    {"right password in the wrong place", [](Machine& h, Machine&) { h.mNeedsPassword = true; }, "1", "drill",
     "failed 4", ""},
};

class Game {
public:
    Game()
        : mHostRules(mNetwork), mClientRules(mNetwork), mHost(mNetwork.Add(), mHostRules),
          mClient(mNetwork.Add(), mClientRules)
    {
        mNetwork.mLine = {.loss = 0.1, .doubled = 0.05, .delay = 30};
    }
    void Run(unsigned milliseconds)
    {
        mNetwork.Run(milliseconds, [this] {
            for (BFGENetSet* const set : mSets) {
                set->Receive();
                set->TransmitNetworkIO();
            }
        });
    }
    void Connect()
    {
        mHost.Start();
        Connect(mClient);
    }
    static void Connect(BFGEClientSet& client)
    {
        const BFAddress host(BFAddress::kOrdered, TestNetwork::kPort, BFAddress::kListenPort,
                             TestNetwork::GetRaw(1).GetIPv4());
        ASSERT_TRUE(client.Connect(host));
    }

    TestNetwork mNetwork;
    Machine mHostRules, mClientRules;
    BFGEServerSet mHost;
    BFGEClientSet mClient;
    std::vector<BFGENetSet*> mSets = {&mHost, &mClient};
};

TEST(BFGENetSet, BothSidesLearnWhetherJoiningSucceeds)
{
    for (const Join& join : kJoins) {
        SCOPED_TRACE(join.name);
        Game game;
        join.prepare(game.mHostRules, game.mClientRules);
        game.Connect();
        game.Run(3000);
        if (game.mClientRules.mIsAsked) {
            game.mClient.SendPassword(std::atoi(join.entry), join.text);
        }
        game.Run(9000);
        EXPECT_EQ(game.mClientRules.mLog, join.atClient);
        EXPECT_EQ(game.mHostRules.mLog, join.atHost);
    }
}

TEST(BFGENetSet, JoiningFailsWithoutAHost)
{
    Game game;
    Game::Connect(game.mClient);
    game.Run(9000);
    EXPECT_EQ(game.mClientRules.mLog, "failed 0");
}

TEST(BFGENetSet, DisconnectsReportTheirReason)
{
    struct {
        const char* name;
        void (*leave)(Game& game);
        const char *atClient, *atHost;
    } const kCases[] = {
        {"kicked", [](Game& g) { g.mHost.Disconnect(1, DisconnectReason::kKicked); }, "lost 14", "1 out "},
        {"host closes", [](Game& g) { g.mHost.Close(); }, "lost 6", ""},
        {"client closes", [](Game& g) { g.mClient.Close(); }, "", "1 out "},
        {"line cut", [](Game& g) { g.mNetwork.mLine.loss = 1; }, "lost 1", "1 out "},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Game game;
        game.Connect();
        game.Run(3000);
        game.mClientRules.mLog.clear();
        game.mHostRules.mLog.clear();
        c.leave(game);
        for (int i = 0; i < 100; ++i) {
            game.mHost.GetEndpoint().UpdateSend(); // as the network manager does for a closed set
            game.Run(1000);
        }
        EXPECT_EQ(game.mClientRules.mLog, c.atClient);
        EXPECT_EQ(game.mHostRules.mLog, c.atHost);
    }
}

TEST(BFGENetSet, WrongPasswordDelaysTheNextAttempt)
{
    Game game;
    game.mNetwork.mLine = {};
    game.mHostRules.mNeedsPassword = true;
    game.Connect();
    game.Run(1000);
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(std::exchange(game.mClientRules.mIsAsked, false));
        game.mClient.SendPassword(0, "drift");
        game.Run(1000);
        EXPECT_EQ(std::exchange(game.mClientRules.mLog, {}), "failed 4");
        game.Connect();
        game.Run(3000);
        EXPECT_FALSE(game.mClientRules.mIsAsked) << "the client must wait";
        game.Run(3000);
    }
    game.mClient.SendPassword(0, kPassword);
    game.Run(1000);
    EXPECT_EQ(game.mClientRules.mLog, "am 1 ");
}

TEST(BFGENetSet, WrongPasswordsDelayOthersAtTheSameAddress)
{
    Game game;
    game.mNetwork.mLine = {};
    game.mHostRules.mNeedsPassword = true;
    game.Connect();
    struct Neighbour {
        Neighbour(Game& match, std::uint16_t port)
            : rules(match.mNetwork), client(match.mNetwork.AddAt(TestNetwork::GetRaw(2, port)), rules)
        {
            match.mSets.push_back(&client);
            match.Connect(client);
        }
        Machine rules;
        BFGEClientSet client;
    } wrong(game, TestNetwork::kPort + 1), right(game, TestNetwork::kPort + 2);
    game.Run(1000);
    game.mClient.SendPassword(0, "drift");
    game.Run(1000);
    wrong.client.SendPassword(0, "drift");
    right.client.SendPassword(0, kPassword);
    const struct {
        unsigned seconds;
        const char *wrong, *right; // expected logs at that time
    } kSteps[] = {{3, "", ""}, {2, "failed 4", ""}, {3, "failed 4", ""}, {2, "failed 4", "am 3 "}};
    for (const auto& step : kSteps) {
        game.Run(step.seconds * 1000);
        EXPECT_EQ(wrong.rules.mLog, step.wrong);
        EXPECT_EQ(right.rules.mLog, step.right);
    }
}

TEST(BFGENetSet, LastPlaceGoesToTheFirstToFinishJoining)
{
    Game game;
    game.mHostRules.mNeedsPassword = true;
    game.Connect();
    game.Run(3000);
    game.mHostRules.mRoom = 0; // filled while the password is typed
    game.mClient.SendPassword(0, kPassword);
    game.Run(9000);
    EXPECT_EQ(game.mClientRules.mLog, "am 1 lost 12");
    EXPECT_EQ(game.mHostRules.mLog, "");
}

TEST(BFGENetSet, FullHostStillAnswers)
{
    Game game;
    Machine others(game.mNetwork);
    std::vector<std::unique_ptr<BFGEClientSet>> clients;
    game.mHost.Start();
    for (int i = 0; i < HostEndpoint::kMostClients; ++i) {
        clients.push_back(std::make_unique<BFGEClientSet>(game.mNetwork.Add(), others));
        game.mSets.push_back(clients.back().get());
        Game::Connect(*clients.back());
    }
    game.Run(9000);
    ASSERT_TRUE(game.mHost.IsConnected(HostEndpoint::kMostClients));
    Game::Connect(game.mClient);
    game.Run(9000);
    EXPECT_EQ(game.mClientRules.mLog, "failed 12");
}

TEST(BFGENetSet, EarlyClientWaitsForItsAnnouncement)
{
    Game game;
    game.mHostRules.mIsOpen = false;
    game.Connect();
    game.Run(5000);
    EXPECT_EQ(game.mHostRules.mLog + game.mClientRules.mLog, "");
    game.mHostRules.mIsOpen = true;
    game.Run(3000);
    EXPECT_EQ(game.mClientRules.mLog, "am 1 ");
    EXPECT_EQ(game.mHostRules.mLog, "1 Ada in ");
}

TEST(BFGENetSet, UnfinishedJoiningTimesOut)
{
    Game game;
    game.mHostRules.mNeedsPassword = true;
    game.Connect();
    game.Run(80000);
    EXPECT_EQ(game.mHost.GetConnectionState(1), kUserConnectState_PendingPassword);
    game.Run(20000);
    EXPECT_EQ(game.mHost.GetConnectionState(1), kUserConnectState_Unconnected);
    EXPECT_EQ(game.mClientRules.mLog, "failed 0");
}

} // namespace
