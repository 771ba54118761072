#pragma once

#include "common/code/onlineservice/link/JVAddresses.h"

#include <functional>

// Finds the public address of the game's own port by asking one of the service's servers, and keeps the NAT
// mapping open. Only one channel can exist. The port's owner sends the datagrams.
enum JVPacketChannelResult : std::uint32_t {
    kJVChannelDone = 0x02220000,
    kJVChannelExists = 0x82225000,
    kJVChannelMissing = 0x82225001,
    kJVChannelLost = 0x82225004,
    kJVChannelRefused = 0x82226211 // no connection, or the request couldn't be sent
};
constexpr bool JVChannelFailed(std::uint32_t result)
{
    return (result & 0x80000000) != 0;
}

// Sends bytes to this address from the game's port.
using JVDatagramSender = std::function<void(std::span<const std::byte> bytes, const JVSocketAddress& to)>;
// Called once, with the address that the server has seen; null on failure.
using JVStatusReceiver = std::function<void(std::uint32_t result, const JVSocketAddress* seen)>;

// Waits for the connection, at most 3 s.
std::uint32_t JVPacketChannelCreate(const std::string& host, std::uint16_t port, std::uint16_t localPort,
                                    std::string user, std::string product, std::string version,
                                    int keepAliveSeconds);
std::uint32_t JVPacketChannelLogin(std::uint8_t& request, JVDatagramSender sender, JVStatusReceiver receiver);
std::uint32_t JVPacketChannelPoll();
std::uint32_t JVPacketChannelClose();
