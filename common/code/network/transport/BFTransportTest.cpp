// Tests the whole transport: over real sockets between two processes, and with corrupt and forged datagrams.
#include "common/code/network/transport/BFClient.h"
#include "common/code/network/transport/BFLanServerAnnouncer.h"
#include "common/code/network/transport/BFLanServerBrowser.h"
#include "common/code/network/transport/BFServer.h"
#include "common/code/network/transport/BFTransportDataMessage.h"
#include "common/code/network/transport/TestNetwork.h"
#include "platform/net/Socket.h"
#include "platform/os/TestAwait.h"

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/if_tun.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

const BFGameKTPSettings kSettings;

BFTransportDataMessage Make(std::uint16_t userID, std::size_t size)
{
    BFNetStream body;
    body.WriteBytes(std::vector<std::uint8_t>(size, std::uint8_t(userID)));
    return BFTransportDataMessage(userID, body);
}

// Echoes all data by the same kind of delivery.
class EchoServer final : public BFServer {
public:
    using BFServer::BFServer;
    void OnData(int slot, std::uint16_t userID, BFNetStream& body) override
    {
        const BFTransportDataMessage copy(userID, body);
        if (userID < 1000) {
            SendReliable(copy, slot);
        } else if (userID < 2000) {
            SendUnreliable(copy, slot);
        } else {
            SendVoice(copy, slot);
        }
    }
    void OnClientLeft(int) override { mIsDone = true; }

    bool mIsDone = false;
};

class CountingClient final : public BFClient {
public:
    using BFClient::BFClient;
    void OnData(int, std::uint16_t userID, BFNetStream&) override
    {
        mIsOrdered = mIsOrdered && (userID >= 1000 || userID == mCounts[0]);
        ++mCounts[std::min(userID / 1000u, 2u)];
    }

    std::array<int, 3> mCounts{}; // reliable, unreliable, voice
    bool mIsOrdered = true;
};

std::uint16_t GetPort() // this port and the next are unique to the process
{
    return std::uint16_t(10000 + getpid() % 5000 * 2);
}

template <class Done> bool RunUntil(BFNetSet& set, Done isDone)
{
    return Await([&] {
        set.UpdateReceive();
        set.UpdateSend();
        return isDone();
    });
}

int RunServer(const char* address, std::uint16_t port) // runs in a process of its own
{
    BFWinKTPNetworkInfo info(address, port, kSettings);
    info.StartThread();
    EchoServer server(info);
    const bool isServed =
        info.IsValid() && server.AcceptConnections() && RunUntil(server, [&] { return server.mIsDone; });
    return isServed ? 0 : 1;
}

class TransportServer : public testing::TestWithParam<const char*> {};

TEST_P(TransportServer, ExchangesEveryKindOfDataWithAnotherProcess)
{
    const std::uint16_t port = GetPort();
    const pid_t process = fork();
    if (process == 0) {
        _exit(RunServer(GetParam(), port));
    }
    BFWinKTPNetworkInfo info("127.0.0.1", std::uint16_t(port + 1), kSettings);
    ASSERT_TRUE(info.IsValid());
    info.StartThread();
    CountingClient client(info);
    const BFAddress server(BFAddress::kOrdered, "127.0.0.1", port, BFAddress::kListenPort);
    const auto isConnected = [&] { return client.GetOwnSlot() == 1; };
    ASSERT_TRUE(Await([&] { // the server may not be listening yet
        client.Connect(server);
        RunUntil(client, [&] { return isConnected() || !client.IsRunning(); });
        return isConnected();
    }));
    for (std::uint16_t i = 0; i < 100; ++i) {
        client.SendReliable(Make(i, i * 10u), kServerSlot);
    }
    std::uint16_t sent = 0;
    EXPECT_TRUE(RunUntil(client, [&] {
        client.SendUnreliable(Make(std::uint16_t(1000 + sent % 1000), 100), kServerSlot);
        client.SendVoice(Make(std::uint16_t(2000 + sent++ % 1000), 50), kServerSlot);
        return client.mCounts[0] == 100 && client.mCounts[1] > 50 && client.mCounts[2] > 20;
    }));
    EXPECT_TRUE(client.mIsOrdered);
    client.Disconnect();
    int status = 1;
    waitpid(process, &status, 0);
    EXPECT_EQ(status, 0) << "the server saw no client, or did not see it leave";
}

// The server is reachable at 127.0.0.1, whatever its own address.
INSTANTIATE_TEST_SUITE_P(BFTransport, TransportServer, testing::Values("127.0.0.1", "127.0.0.2"));

TEST(BFTransport, GamesOnOneMachineFindEachOther)
{
    const std::uint16_t port = GetPort();
    BFWinKTPNetworkInfo here("127.0.0.1", port, kSettings), there("127.0.0.1", port, kSettings, 1);
    ASSERT_TRUE(here.IsValid() && there.IsValid());
    EXPECT_FALSE(BFWinKTPNetworkInfo("127.0.0.1", port, kSettings).IsValid());
    here.StartThread();
    there.StartThread();
    BFLanServerBrowser browser(0, here, true);
    BFLanServerAnnouncer announcer(5, "game", there);
    EXPECT_TRUE(RunUntil(browser, [&] {
        announcer.UpdateReceive();
        announcer.UpdateSend();
        return browser.GetHosts().GetCount() == 1;
    }));
}

TEST(BFTransport, SecondCopyOnOneMachineIsReachedAtItsOwnPort)
{
    const std::uint16_t port = GetPort(), secondPort = port + 1;
    // The first copy doesn't host, so the second one also gets the first port at 127.0.0.1.
    const BFWinKTPNetworkInfo first("127.0.0.2", port, kSettings);
    BFWinKTPNetworkInfo there("127.0.0.2", port, kSettings, 1), guest("127.0.0.3", port, kSettings);
    there.StartThread();
    guest.StartThread();
    EchoServer second(there);
    ASSERT_TRUE(second.AcceptConnections());
    CountingClient client(guest);
    client.Connect(BFAddress(BFAddress::kOrdered, "127.0.0.1", secondPort, BFAddress::kListenPort));
    EXPECT_TRUE(RunUntil(client, [&] {
        second.UpdateReceive();
        second.UpdateSend();
        return client.GetOwnSlot() == 1;
    }));
}

TEST(BFTransport, CopyFailsIfAnotherProgramHasThePort)
{
    const std::uint16_t port = GetPort();
    net::Socket program;
    ASSERT_TRUE(program.Open(false) && program.Bind(0, port));
    EXPECT_FALSE(BFWinKTPNetworkInfo("127.0.0.1", port, kSettings, 1).IsValid());
}

constexpr int kNotAllowed = 2;

// Brings up a network interface for the lifetime of this process; falls back to the loopback interface where
// no device can be created.
bool Plug(short kind, std::uint32_t ipv4)
{
    const int device = open("/dev/net/tun", O_RDWR | O_CLOEXEC);
    const int handle = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    ifreq request{.ifr_ifrn = {}, .ifr_ifru = {.ifru_flags = kind}};
    if (ioctl(device, TUNSETIFF, &request) != 0) { // on success, also sets its name
        std::strcpy(request.ifr_name, "lo");
    }
    request.ifr_flags = IFF_UP;
    const bool isUp = ioctl(handle, SIOCSIFFLAGS, &request) == 0;
    const sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(ipv4)}};
    std::memcpy(&request.ifr_addr, &address, sizeof(address));
    return isUp && ioctl(handle, SIOCSIFADDR, &request) == 0;
}

int GetAddressLate() // runs in a process and a network namespace of its own
{
    constexpr std::uint32_t kTunnel = 0xC6336402, kCable = 0xCB007105; // reserved for documentation
    if (unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0 || !Plug(IFF_TUN, kTunnel)) {
        return kNotAllowed;
    }
    const BFWinKTPNetworkInfo early(nullptr, GetPort(), kSettings);
    const bool isPlugged = Plug(IFF_TAP, kCable);
    const BFWinKTPNetworkInfo late(nullptr, GetPort(), kSettings);
    const bool isThere = late.IsValid() && late.GetLocalAddress(BFAddress::kRaw).GetIPv4() == kCable;
    return isPlugged && early.IsValid() && early.HasMoved() && isThere && !late.HasMoved() ? 0 : 1;
}

TEST(BFTransport, NewLocalAddressIsDetected)
{
    const pid_t process = fork();
    if (process == 0) {
        _exit(GetAddressLate());
    }
    int status = 1;
    waitpid(process, &status, 0);
    if (WEXITSTATUS(status) == kNotAllowed) {
        GTEST_SKIP() << "can't create a network namespace";
    }
    EXPECT_EQ(status, 0);
}

// Sends corrupted and made-up datagrams from unknown machines and from a connected one.
TEST(BFTransport, SurvivesCorruptAndForgedDatagrams)
{
    TestNetwork network(42);
    EchoServer server(network.Add());
    CountingClient client(network.Add()), victim(network.Add());
    const BFAddress listener = TestNetwork::GetRaw(1);
    std::vector<TestNetwork::Datagram> seen;
    network.mWatch = [&](const TestNetwork::Datagram& datagram) {
        if (seen.size() < 500 && datagram.to.SameEndpoint(listener)) {
            seen.push_back(datagram);
        }
    };
    const auto update = [&] {
        for (BFNetSet* set : std::initializer_list<BFNetSet*>{&server, &client, &victim}) {
            set->UpdateReceive();
            set->UpdateSend();
        }
    };
    ASSERT_TRUE(server.AcceptConnections());
    for (BFClient* set : {&client, &victim}) {
        set->Connect(
            BFAddress(BFAddress::kOrdered, TestNetwork::kPort, BFAddress::kListenPort, listener.GetIPv4()));
    }
    ASSERT_TRUE(network.RunUntil([&] { return client.GetOwnSlot() > 0 && victim.GetOwnSlot() > 0; }, update));
    const auto pick = [&](std::size_t count) { return std::size_t(network.mRandom() % count); };
    std::uint16_t sent = 0;
    network.Run(20000, [&] {
        if (sent < 500) {
            client.SendReliable(Make(sent, pick(600)), kServerSlot);
            client.SendUnreliable(Make(std::uint16_t(1000 + sent), pick(200)), kServerSlot);
            victim.SendReliable(Make(sent++, 10), kServerSlot);
        }
        update();
        for (int i = 0; i < 60 && !seen.empty(); ++i) {
            std::vector<std::uint8_t> bytes = seen[pick(seen.size())].bytes;
            if (i % 3 == 0) { // made up, with the ports that are in use
                bytes.resize(BFKTPPacketHeader::kSize + pick(1388));
                std::ranges::for_each(bytes, [&](std::uint8_t& byte) { byte = std::uint8_t(pick(256)); });
                BFKTPPacketHeader header;
                for (std::size_t place = BFKTPPacketHeader::kSize;
                     place < bytes.size() && header.GetBytesLeft() > 1;) {
                    const std::size_t size = 1 + pick(40);
                    header.Add(size);
                    const std::uint8_t element[] = {std::uint8_t(pick(2) ? pick(5) : pick(9) << 4),
                                                    std::uint8_t(pick(2) ? pick(6) : 250 + pick(6)),
                                                    std::uint8_t(pick(6))};
                    std::copy_n(element, std::min<std::size_t>(3, bytes.size() - place),
                                bytes.begin() + long(place));
                    place += size;
                }
                header.Write(bytes.data());
            } else {
                for (int changes = 0; changes < 3; ++changes) {
                    const std::size_t place = BFKTPPacketHeader::kSize + pick(bytes.size());
                    if (place < bytes.size()) {
                        bytes[place] = std::uint8_t(pick(256));
                    }
                }
            }
            // A connected machine's own datagrams may end its connection, but nobody else's.
            const bool isVictim = i % 10 == 0;
            network.Deliver(isVictim ? TestNetwork::GetRaw(3) : TestNetwork::GetRaw(100 + int(pick(5000))),
                            listener, bytes);
        }
    });
    EXPECT_TRUE(network.RunUntil([&] { return client.mCounts[0] == 500; }, update)) << client.mCounts[0];
    EXPECT_TRUE(client.mIsOrdered);
    EXPECT_GT(client.mCounts[1], 100);

    network.Run(20000, update);
    BFKTPMultiplexer& multiplexer = network.GetMachine(1).GetMultiplexer();
    int ports = 0;
    for (std::uint8_t number = 0; number < BFAddress::kSecondaryPort; ++number) {
        ports += multiplexer.GetPort(number).mKind != BFKTPPort::kFree;
    }
    EXPECT_LE(ports, 2) << "only the two clients' ports may be in use";
}

} // namespace
