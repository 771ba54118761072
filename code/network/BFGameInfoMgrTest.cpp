#include "common/code/network/BFGameInfoMgr.h"

#include "code/main/TestGame.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/HostInfoReply.h"
#include "platform/os/Clock.h"
#include "platform/os/TestAwait.h"

#include <gtest/gtest.h>

namespace {

// A host on another port, which answers queries while it is awake.
class TestHost {
public:
    TestHost()
    {
        sQueries.clear();
        mNetwork.StartThread();
    }
    BFAddress GetAddress(BFAddress::Kind kind, std::uint8_t port) const
    {
        return mNetwork.GetLocalAddress(kind, port);
    }
    void Update()
    {
        mSet.UpdateReceive();
        for (const BFRef<HostInfoQuery>& query : std::exchange(sQueries, {})) {
            if (mIsAwake) {
                mSet.SendTo(*query->GetSender(), HostInfoReply(*query, mVersion, mVersion, mGame));
            }
        }
        mSet.UpdateSend();
    }

    OzeGameInfo mGame;
    BFVersion mVersion = BFNetworkMgr::Get()->GetVersion();
    bool mIsAwake = true;

private:
    static BFRef<BFTransportMessage> TakeQuery(int slot, const BFAddress* sender, BFNetStream& stream)
    {
        sQueries.push_back(BFRef<HostInfoQuery>::Take(new HostInfoQuery(slot, sender, stream)));
        return {};
    }
    static inline std::vector<BFRef<HostInfoQuery>> sQueries;
    static inline const BFGameKTPSettings kSettings;

    BFWinKTPNetworkInfo mNetwork{"127.0.0.1", 24760, kSettings};
    BFVersionResponder mSet{mNetwork, &TakeQuery, BFAddress::kHostInfoPort};
};

// Checks the layout of a reply: header, game info, and the host's own addresses.
void ExpectAnswerHasItsBytes()
{
    using namespace std::string_view_literals;
    const HostInfoQuery query(7, {1, 2, 'B'}, {1, 1, 'A'}, 9);
    BFNetStream stream;
    ASSERT_TRUE(HostInfoReply(query, {1, 2, 'B'}, {1, 1, 'A'}, OzeGameInfo()).Write(stream));
    const std::string_view bytes(reinterpret_cast<const char*>(stream.GetBytes().data()), stream.GetLength());
    constexpr std::string_view kStart = "\xEF\x03\x07\0\0\0\x01\x02\x42\x01\x01\x41\x01\x09\0\0\0"sv;
    constexpr std::string_view kAddresses = "\x04\xAE\x60\xFE\x01\x01\0\0\x7F"
                                            "\x06\xAE\x60\xFA\x01\x01\0\0\x7F"
                                            "\x06\xAE\x60\xFB\x01\x01\0\0\x7F"sv;
    EXPECT_TRUE(bytes.starts_with(kStart));
    EXPECT_TRUE(bytes.ends_with(kAddresses));
    const std::size_t length =
        std::uint8_t(bytes[kStart.size()]) + std::size_t(bytes[kStart.size() + 1]) * 256;
    EXPECT_EQ(kStart.size() + 2 + length + kAddresses.size(), bytes.size());
}

class BFGameInfoMgrTest : public testing::Test {
protected:
    void SetUp() override
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgHostInfoChanged,
                                              BFMemberCallback(this, &BFGameInfoMgrTest::Note));
        PostToLocalSlot(kMsgStartNetwork, false, std::uint16_t(24750), BFString("127.0.0.1"));
        ASSERT_TRUE(BFNetworkMgr::Get()->GetNetworkInfo());
    }
    void TearDown() override { OzeMessageMgr::Get()->UnregisterHandler(kMsgHostInfoChanged, this); }
    void Note(const BFGameMessage& message)
    {
        bool isActive = false;
        message.Get(1, isActive);
        mHeard += isActive ? "on " : "off ";
    }
    void Run(TestHost& host)
    {
        BFNetworkMgr::Get()->Update();
        host.Update();
    }
    std::string Hear(TestHost& host)
    {
        Await([&] {
            Run(host);
            return !mHeard.empty();
        });
        return std::exchange(mHeard, {});
    }
    std::string HearNothing(TestHost& host) // waits long enough for an answer
    {
        for (int i = 0; i < 150; ++i) {
            Run(host);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return std::exchange(mHeard, {});
    }

    SampleFolder mFolder;
    TestGame mGame;
    std::string mHeard;
};

TEST_F(BFGameInfoMgrTest, TracksHostsAndTheirGames)
{
    ExpectAnswerHasItsBytes();
    TestHost host;
    host.mGame.mGameName = "Brickyard";
    const BFAddress join = host.GetAddress(BFAddress::kOrdered, BFAddress::kListenPort);
    const BFAddress query = host.GetAddress(BFAddress::kUnreliable, BFAddress::kHostInfoPort);
    BFGameInfoMgr& hosts = *BFGameInfoMgr::Get();
    hosts.AddHost(join, query, BFGameInfoMgr::kFromService, {4, 5, 6});
    EXPECT_EQ(HearNothing(host), "") << "nothing is browsing yet";

    const std::uint32_t start = GetTickMs();
    hosts.StartBrowsing(false);
    hosts.AddHost(join, query, BFGameInfoMgr::kFromService, {4, 5, 6});
    EXPECT_FALSE(hosts.GetActiveHostInfo(join));
    EXPECT_EQ(Hear(host), "on ");
    ASSERT_TRUE(hosts.GetActiveHostInfo(join));
    EXPECT_STREQ(hosts.GetActiveHostInfo(join)->mGameName.GetText(), "Brickyard");
    EXPECT_LE(hosts.GetActiveHostInfo(join)->mPingTime, GetTickMs() - start);
    EXPECT_EQ(hosts.GetHostValues(join)[1], 5);

    host.mIsAwake = false;
    hosts.RefreshHosts();
    EXPECT_EQ(HearNothing(host), "");
    hosts.RefreshHosts();
    EXPECT_EQ(Hear(host), "off ");
    EXPECT_FALSE(hosts.IsHostActive(join));

    host.mIsAwake = true;
    host.mVersion.mMajor += 1; // it now requires a newer version than ours
    hosts.RefreshHosts();
    EXPECT_EQ(HearNothing(host), "");
    host.mVersion.mMajor -= 1;
    EXPECT_EQ(Hear(host), "on ") << "queries are repeated, as datagrams get lost";
}

TEST_F(BFGameInfoMgrTest, ClosedGameLeavesTheListsOfOthers)
{
    using State = BFGameStateMgr;
    const BFGameKTPSettings settings;
    BFWinKTPNetworkInfo network("127.0.0.1", 24750, settings, 1); // another copy on this machine
    network.StartThread();
    BFLanServerBrowser browser(0, network, false);
    const auto lists = [&](std::uint32_t games) {
        return Await([&] {
            BFNetworkMgr::Get()->Update();
            browser.UpdateReceive();
            browser.UpdateSend();
            return browser.GetHosts().GetCount() == games;
        });
    };
    PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, State::kHost));
    EXPECT_TRUE(lists(1));
    browser.Clear();
    EXPECT_TRUE(lists(1)) << "announcements are repeated, as broadcasts get lost";
    PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, State::kAlone));
    EXPECT_TRUE(lists(0));
}

} // namespace
