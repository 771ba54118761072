#include "common/code/network/transport/BFServiceMessages.h"

#include "common/code/network/transport/BFKTPDatagramWriter.h"
#include "common/code/network/transport/BFLanServerAnnouncer.h"
#include "common/code/network/transport/BFLanServerBrowser.h"
#include "common/code/network/transport/BFPingResponder.h"
#include "common/code/network/transport/BFVersionResponder.h"
#include "common/code/network/transport/TestNetwork.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

std::uint32_t gRequests = 0;

class TestRequest final : public BFMessageClass<TestRequest, BFVersionRequestMessage> {
public:
    using BFMessageClass::BFMessageClass;
    void Handle(BFNetSet&) override { gRequests += mFlag && mVersion.mLetter == 'b' ? mSecondValue : 0; }
};

void Exchange(TestNetwork& network, std::initializer_list<BFNetSet*> sets)
{
    network.Run(400, [&] {
        for (BFNetSet* set : sets) {
            set->UpdateReceive();
            set->UpdateSend();
        }
    });
}

TEST(BFLanServerBrowser, ListsAnnouncedGames)
{
    TestNetwork network;
    BFLanServerBrowser all(0, network.Add(), true), some(7, network.Add(), true);
    BFLanServerAnnouncer seven(7, "seven", network.Add()), eight(8, "eight", network.Add());
    EXPECT_FALSE(BFLanServerAnnouncer(0, "none", network.Add()).IsRunning());
    const std::initializer_list<BFNetSet*> kSets = {&all, &some, &seven, &eight};
    Exchange(network, kSets);
    EXPECT_EQ(all.GetHosts().GetCount(), 2u);
    ASSERT_EQ(some.GetHosts().GetCount(), 1u);
    EXPECT_TRUE(some.TakeChanged());
    EXPECT_FALSE(some.TakeChanged());
    const BFLanServerInfo& info = some.GetHosts().Begin()->second;
    EXPECT_EQ(info.mName, "seven");
    EXPECT_EQ(info.mPingAddress.GetLogicalPort(), BFAddress::kHostInfoPort);
    EXPECT_EQ(info.mListenAddress.GetLogicalPort(), BFAddress::kListenPort);
    EXPECT_EQ(info.mSecondaryAddress.GetLogicalPort(), BFAddress::kSecondaryPort);

    some.Clear();
    some.Query();
    seven.Stop();
    Exchange(network, kSets);
    EXPECT_EQ(all.GetHosts().GetCount(), 1u);
    EXPECT_TRUE(some.GetHosts().IsEmpty());
}

// Each machine that receives a query also pings the one that sent it.
TEST(BFLanServerBrowser, FindsAGameAmongManyMachines)
{
    TestNetwork network;
    BFLanServerAnnouncer game(7, "game", network.Add());
    BFLanServerBrowser browser(7, network.Add(), true);
    std::vector<std::uint8_t> ping(BFKTPPacketHeader::kSize + BFKTPPingPacketElement().Size());
    BFKTPDatagramWriter datagram(ping);
    datagram.Add(BFKTPPingPacketElement());
    datagram.Finish();
    network.Run(400, [&] {
        for (BFNetSet* set : std::initializer_list<BFNetSet*>{&game, &browser}) {
            set->UpdateReceive();
            set->UpdateSend();
        }
        for (int machine = 101; machine <= 140; ++machine) {
            network.Deliver(TestNetwork::GetRaw(machine), TestNetwork::GetRaw(2), ping);
        }
    });
    EXPECT_EQ(browser.GetHosts().GetCount(), 1u);
}

TEST(BFPingResponder, AnswersPings)
{
    TestNetwork network;
    const auto none = [](std::uint32_t) { return BFRef<BFTransportMessage>(); };
    const auto reply = [](std::uint32_t clock) {
        auto request = BFRef<TestRequest>::Take(new TestRequest);
        request->mFlag = true;
        request->mVersion = {4, 0, 'b'};
        request->mSecondValue = clock;
        return BFRef<BFTransportMessage>(request);
    };
    BFWinKTPNetworkInfo& host = network.Add();
    BFPingResponder responder(host, reply), silent(network.Add(), none);
    BFVersionResponder asking(network.Add(), &TestRequest::Create);
    asking.SendTo(host.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kHostInfoPort),
                  BFPingMessage(1234));
    Exchange(network, {&responder, &silent, &asking});
    EXPECT_EQ(gRequests, 1234u);

    std::ostringstream text;
    text << BFVersion{4, 0, 'b'};
    EXPECT_EQ(text.str(), "004.00b");
}

class JunkMessage final : public BFMessageClass<JunkMessage> {
public:
    explicit JunkMessage(std::vector<std::uint8_t> bytes) : BFMessageClass(0), mBytes(std::move(bytes)) {}
    bool Write(BFNetStream& stream) const override
    {
        stream.SetBytes(mBytes, false);
        return true;
    }
    void Handle(BFNetSet&) override {}

private:
    std::vector<std::uint8_t> mBytes;
};

TEST(BFServiceMessages, SurviveRandomBytes)
{
    TestNetwork network(3);
    BFWinKTPNetworkInfo &a = network.Add(), &b = network.Add(), &c = network.Add();
    BFLanServerBrowser browser(0, a, false);
    BFLanServerAnnouncer announcer(7, "seven", b);
    BFPingResponder responder(a, [](std::uint32_t) { return BFRef<BFTransportMessage>(); });
    BFVersionResponder asked(b, &TestRequest::Create), sender(c, &TestRequest::Create);
    const std::initializer_list<BFNetSet*> kSets = {&browser, &announcer, &responder, &asked, &sender};
    for (int round = 0; round < 1500; ++round) {
        for (int i = 0; i < 8; ++i) {
            std::vector<std::uint8_t> bytes(2 + network.mRandom() % 60);
            const bool isSmall = network.mRandom() % 2 != 0;
            for (std::uint8_t& byte : bytes) {
                byte = std::uint8_t(network.mRandom() % (isSmall ? 9 : 256));
            }
            const unsigned type = 1001 + network.mRandom() % 8;
            bytes[0] = std::uint8_t(type);
            bytes[1] = std::uint8_t(type >> 8);
            const std::uint8_t port =
                network.mRandom() % 2 ? BFAddress::kDiscoveryPort : BFAddress::kHostInfoPort;
            sender.SendTo((i % 2 ? a : b).GetLocalAddress(BFAddress::kUnreliable, port), JunkMessage(bytes));
        }
        for (BFNetSet* set : kSets) {
            set->UpdateReceive();
            set->UpdateSend();
        }
        network.Run(TestNetwork::kPass);
    }
    EXPECT_LE(browser.GetHosts().GetCount(), 1u) << "all messages came from one address";
    browser.Clear();
    browser.Query();
    Exchange(network, kSets);
    EXPECT_EQ(browser.GetHosts().GetCount(), 1u);
}

} // namespace
