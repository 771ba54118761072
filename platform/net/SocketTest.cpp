#include "platform/net/Socket.h"

#include <arpa/inet.h>
#include <array>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

const std::uint32_t kLoopback = htonl(INADDR_LOOPBACK);

std::uint16_t GetPort(const net::Socket& socket) // the peer's port
{
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    socket.GetPeer(address, port);
    return port;
}

// A datagram socket on the first free port.
net::Socket OpenOnFreePort(std::uint16_t& port)
{
    net::Socket socket;
    EXPECT_TRUE(socket.Open(false));
    for (port = 24000; !socket.Bind(kLoopback, port); ++port) {
    }
    EXPECT_TRUE(socket.SetNonBlocking(true));
    return socket;
}

TEST(Socket, ReportsDatagramErrors)
{
    std::uint16_t portA = 0, portB = 0, closedPort = 0, from = 0;
    std::uint32_t address = 0;
    net::Socket a = OpenOnFreePort(portA), b = OpenOnFreePort(portB);
    OpenOnFreePort(closedPort);
    std::array<std::byte, 4> bytes{std::byte(7)};
    std::array<std::byte, 8> longer{};

    EXPECT_EQ(b.ReceiveFrom(bytes, address, from), -1);
    EXPECT_EQ(b.GetError(), net::WouldBlock);

    EXPECT_EQ(a.SendTo(longer, kLoopback, portB), 8);
    EXPECT_EQ(b.ReceiveFrom(std::span(longer).first(4), address, from), -1);
    EXPECT_EQ(b.GetError(), net::MessageSize);

    EXPECT_EQ(a.SendTo(bytes, kLoopback, closedPort), 4);
    EXPECT_EQ(a.SendTo(bytes, kLoopback, portB), 4) << "another peer's refusal must not stop it";
    EXPECT_EQ(b.ReceiveFrom(longer, address, from), 4);
    EXPECT_EQ(address, kLoopback);
    EXPECT_EQ(from, portA);
    EXPECT_EQ(longer[0], std::byte(7));
    EXPECT_TRUE(a.TakeRefused(address, from));
    EXPECT_EQ(from, closedPort);
    EXPECT_FALSE(a.TakeRefused(address, from));
}

TEST(Socket, ConnectsAndNoticesWhenThePeerCloses)
{
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(listen(listener, 1), 0); // without bind, the system chooses the port
    sockaddr_in name{};
    socklen_t length = sizeof(name);
    getsockname(listener, reinterpret_cast<sockaddr*>(&name), &length);

    net::Socket client;
    ASSERT_TRUE(client.Open(true));
    ASSERT_TRUE(client.Connect(kLoopback, ntohs(name.sin_port), 1000));
    EXPECT_EQ(GetPort(client), ntohs(name.sin_port));
    EXPECT_EQ(client.WaitFor(net::Readable, 0), 0u);
    const int server = accept(listener, nullptr, nullptr);
    ASSERT_EQ(send(server, "ab", 2, 0), 2);
    close(server);
    std::array<std::byte, 4> bytes{};
    EXPECT_EQ(client.WaitFor(net::Readable, 1000), net::Readable);
    EXPECT_EQ(client.Receive(bytes), 2);
    EXPECT_EQ(client.Receive(bytes), 0);

    close(listener);
    ASSERT_TRUE(client.Open(true));
    EXPECT_FALSE(client.Connect(kLoopback, ntohs(name.sin_port), 1000));
    EXPECT_EQ(client.GetError(), net::Refused);
}

TEST(Socket, HostAddressIsReachableByOthers)
{
    const std::vector<std::uint32_t> addresses = net::GetHostAddresses();
    ASSERT_FALSE(addresses.empty());
    const bool isAlone = net::GetInterfaces().size() == 1;
    EXPECT_EQ(ntohl(addresses[0]) >> 24 == 127, isAlone);
    std::vector<std::uint32_t> found;
    EXPECT_TRUE(net::Resolve("127.0.0.1", found));
    EXPECT_EQ(found, std::vector{kLoopback});
    EXPECT_FALSE(net::Resolve("", found));
}

} // namespace
