#include "code/main/TestGame.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/online/TestLobby.h"
#include "common/code/network/BFNetworkMgr.h"
#include "platform/os/TestAwait.h"
#include "platform/os/TestFolder.h"

#include <cstring>

namespace {

constexpr std::uint16_t kPort = 24770;

// A complete game that is online.
class OzeLobbyHolderTest : public testing::Test {
protected:
    OzeLobbyHolderTest()
    {
        TestFolder::Write("data/onlineservice.ini",
                          "[Service]\nHost=127.0.0.1\nPort=" + std::to_string(mLobby.GetPort()) + '\n');
        OzeMessageMgr::Get()->RegisterHandler(kMsgLobbyEvent,
                                              BFMemberCallback(this, &OzeLobbyHolderTest::Note));
        PostToLocalSlot(kMsgStartNetwork, true, kPort, BFString("127.0.0.1"));
    }
    ~OzeLobbyHolderTest() override { OzeMessageMgr::Get()->UnregisterHandler(kMsgLobbyEvent, this); }

    void Note(const BFGameMessage& message)
    {
        std::uint32_t event = 0;
        bool isDone = true;
        message.Get(0, event);
        message.Get(1, isDone);
        mEvents += std::to_string(event) + (isDone ? " ok;" : " no;");
        std::span<const std::uint8_t> bytes;
        if (event == kLobbyHostFound && message.Get(2, mHost) && message.Get(3, bytes) &&
            bytes.size() == sizeof(mLocation)) {
            std::memcpy(&mLocation, bytes.data(), sizeof(mLocation));
        }
    }
    template <class Test> bool WaitFor(const Test& isReached)
    {
        return Await([&isReached] {
            BFNetworkMgr::Get()->Update();
            return isReached();
        });
    }
    bool Hears(const char* event)
    {
        return WaitFor([this, event] { return mEvents.find(event) != std::string::npos; });
    }

    SampleFolder mFolder;
    TestLobby mLobby;
    TestGame mGame;
    std::string mEvents;
    BFString mHost;
    LobbyLocation mLocation;
};

TEST_F(OzeLobbyHolderTest, HostedGameIsListedAndAdmitsSearchers)
{
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    ASSERT_TRUE(client);
    ASSERT_TRUE(client->StartSignIn("Ann", "secret", false));
    ASSERT_TRUE(Hears("8 ok")) << mEvents;
    ASSERT_TRUE(client->CreateGame());
    ASSERT_TRUE(Hears("10 ok")) << mEvents;
    ASSERT_TRUE(client->PublishServerInfo());

    const auto search = [this, client] {
        mEvents.clear();
        std::uint32_t request = 0;
        client->SearchServers(request, -1, -1, -1, -1, -1, -1, -1, -1, OzeLobbyClient::kWithOrWithoutSquad,
                              OzeLobbyClient::kWithOrWithoutSquad);
    };
    search();
    ASSERT_TRUE(WaitFor([this, search] { // the game may not be listed yet at the first search
        const bool isFound = mEvents.find("55 ok") != std::string::npos;
        if (!isFound && mEvents.find("64 ") != std::string::npos) {
            search();
        }
        return isFound;
    })) << mEvents;
    EXPECT_STREQ(mHost.GetText(), "Ann") << "messages are addressed by this name";
    EXPECT_EQ(mLocation.address, 0x7F000001);
    EXPECT_EQ(mLocation.port, kPort);
    EXPECT_EQ(mLocation.innerPort, kPort);
    EXPECT_GT(mLocation.room, 0);

    // The search has told the host the searcher's address.
    BFKTPMultiplexer& transport = BFNetworkMgr::Get()->GetNetworkInfo()->GetMultiplexer();
    EXPECT_TRUE(WaitFor([&transport] {
        const std::scoped_lock lock(transport.GetLock());
        return transport.FindChannel({BFAddress::kRaw, kPort, BFAddress::kNoPort, 0x7F000001}) != nullptr;
    }));
}

TEST_F(OzeLobbyHolderTest, ResultsArriveEvenIfTheHostQuits)
{
    const auto signIn = [this](const char* name) {
        mEvents.clear();
        return OzeLobbyClient::Get()->StartSignIn(name, "secret", false) && Hears("8 ok");
    };
    ASSERT_TRUE(signIn("Ann") && OzeLobbyClient::Get()->CreateGame() && Hears("10 ok")) << mEvents;
    ASSERT_TRUE(OzeLobbyClient::Get()->BeginRankedMatch(0));
    ASSERT_TRUE(WaitFor([] { return OzeLobbyClient::Get()->SetGameResult("Ann", 1, 1); }));
    for (std::uint32_t value = 2; value < 15; ++value) {
        OzeLobbyClient::Get()->SetGameResult("Ann", value, 1);
    }
    OzeLobbyHolder& lobby = OzeNetworkMgr::Get()->GetLobby();
    lobby.SubmitResults();
    mLobby.Ask("/forgive"); // by the time it answers, it has read the results
    mLobby.Ask("/cut?2");
    lobby.Close();

    lobby.Open();
    ASSERT_TRUE(signIn("Bob")) << mEvents;
    OzeLobbyClient& client = *OzeLobbyClient::Get();
    ASSERT_TRUE(client.SetLadder("ZUREZUVU", 0, 3) && client.SelectPlayer("Ann", 3));
    const std::uint32_t request = client.SubmitLadderQuery();
    ASSERT_TRUE(Hears("56 ok")) << mEvents;
    OzeLadderEntry entry;
    client.SelectRow(request, 0);
    client.ReadLadderRow(request, entry);
    EXPECT_EQ(entry.mKills, 1);
}

} // namespace
