/*
 * Tests address classification, stream sockets, wait limits and datagram channels, with real
 * sockets on the loopback interface. The stream tests use a listener that accepts late or not at
 * all, so that a silent connection can be told from one that was closed.
 */
#include "common/code/onlineservice/link/JVSocket.h"

#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVDatagramChannel.h"
#include "common/code/onlineservice/link/JVPatience.h"
#include "platform/net/Listener.h"
#include "platform/os/TestAwait.h"

#include <gtest/gtest.h>

namespace {

std::uint32_t Address(const char* text)
{
    std::uint32_t address = 0;
    EXPECT_TRUE(net::Parse(text, address)) << text;
    return address;
}

TEST(JVAddresses, RecogniseReservedNetworks)
{
    // The last entry is the upper end of the private 172.16/12 block, and the next list starts
    // just beyond it.
    for (const char* text :
         {"192.168.1.20", "1.2.3.4", "239.1.2.3", "250.0.0.1", "100.1.2.3", "172.31.255.255"}) {
        EXPECT_TRUE(JVIsReservedAddress(Address(text))) << text;
    }
    for (const char* text : {"172.32.0.1", "68.1.2.3", "193.1.2.3"}) {
        EXPECT_FALSE(JVIsReservedAddress(Address(text))) << text;
    }
}

TEST(JVAddresses, ChooseALocalAddressByKind)
{
    // Loopback must not count as a candidate: with any kind allowed and one skipped, the result is
    // the third interface, not the second.
    const net::Interface kInterfaces[] = {{Address("127.0.0.1"), Address("255.0.0.0")},
                                          {Address("192.168.1.5"), Address("255.255.255.0")},
                                          {Address("80.1.2.3"), Address("255.255.0.0")}};
    const struct {
        int kind, skipped;
        const char *address, *netmask; // null: none
    } kCases[] = {
        {kJVReservedAddress, 0, "192.168.1.5", "255.255.255.0"},
        {kJVReservedAddress, 1, nullptr, nullptr},
        {kJVPublicAddress, 0, "80.1.2.3", "255.255.0.0"},
        {kJVAnyAddress, 1, "80.1.2.3", "255.255.0.0"},
    };
    // When nothing is chosen, both strings must stay empty.
    for (const auto& c : kCases) {
        std::string address, netmask;
        EXPECT_EQ(JVChooseLocalAddress(kInterfaces, address, netmask, c.kind, c.skipped),
                  c.address != nullptr);
        EXPECT_EQ(address, c.address ? c.address : "");
        EXPECT_EQ(netmask, c.netmask ? c.netmask : "");
    }
}

TEST(JVSocket, DistinguishesNoDataFromADisconnect)
{
    net::Listener listener;
    ASSERT_TRUE(listener.Open(Address("127.0.0.1")));
    JVSocket client;
    ASSERT_TRUE(client.OpenStream());
    // The system completes the handshake for a listening socket before Accept is called, so the
    // client is connected here but has nothing to read.
    ASSERT_TRUE(client.Connect(Address("127.0.0.1"), listener.GetPort()));
    std::array<std::byte, 4> bytes;
    EXPECT_EQ(client.Receive(bytes), 0);
    EXPECT_EQ(client.GetLastError(), 0);
    ASSERT_TRUE(listener.WaitFor(kLongestAwait));
    // The accepted socket is a temporary, destroyed at the end of this statement.
    EXPECT_TRUE(listener.Accept().IsOpen()); // the connection closes at once
    // The close must have reached the client before the next Receive, which would otherwise return
    // 0 again.
    EXPECT_TRUE(JVPatience::Wait(client.GetSocket(), kLongestAwait));
    EXPECT_EQ(client.Receive(bytes), -1);
    EXPECT_EQ(client.GetLastError(), JVSocket::kClosedByPeer);
    EXPECT_TRUE(client.Close());
    EXPECT_FALSE(client.Close());
}

TEST(JVSocket, PatienceLimitsWaiting)
{
    net::Listener quiet;
    ASSERT_TRUE(quiet.Open(Address("127.0.0.1")));
    JVSocket client;
    ASSERT_TRUE(client.OpenStream());
    ASSERT_TRUE(client.Connect(Address("127.0.0.1"), quiet.GetPort()));
    const auto measure = [&] {
        const auto start = std::chrono::steady_clock::now();
        // The listener neither accepts nor sends, so no event can end the wait, and it must return
        // false.
        EXPECT_FALSE(JVPatience::Wait(client.GetSocket(), kLongestAwait));
        return std::chrono::steady_clock::now() - start;
    };
    std::stop_source stop;
    const JVPatience none(0);
    // Half of kLongestAwait leaves room for a slow machine, yet proves that the wait didn't run
    // its full length.
    EXPECT_LT(measure(), std::chrono::milliseconds(kLongestAwait / 2));
    const JVPatience endless(kLongestAwait, stop.get_token());
    // This patience allows the full time, so the stop request has to cut the wait short.
    stop.request_stop();
    EXPECT_LT(measure(), std::chrono::milliseconds(kLongestAwait / 2));
}

TEST(JVDatagramChannel, ReceivesLargeDatagrams)
{
    JVDatagramChannel sender(0, 0), receiver(0, 0);
    std::uint16_t port = 24100;
    // Another program may hold the port, so the search moves on until one opens.
    while (!receiver.Open(Address("127.0.0.1"), port, false, false)) {
        ++port;
    }
    ASSERT_TRUE(sender.Open(Address("127.0.0.1"), 0, false, false));
    std::uint16_t from = 0;
    std::string address;
    EXPECT_TRUE(receiver.ReceiveFrom(address, from).empty());
    EXPECT_EQ(receiver.GetError(), 0);
    EXPECT_TRUE(sender.SendToHost(JVBytes(5000, std::byte(7)), "127.0.0.1", port));
    JVBytes received;
    // Delivery can take a moment even on loopback, so this polls; the assignment keeps the
    // datagram that ends the wait.
    EXPECT_TRUE(Await([&] { return !(received = receiver.ReceiveFrom(address, from)).empty(); }));
    EXPECT_EQ(received, JVBytes(5000, std::byte(7)));
    EXPECT_EQ(address, "127.0.0.1");
}

} // namespace
