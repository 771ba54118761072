#pragma once

#include "common/code/onlineservice/link/JVAddresses.h"

#include <functional>

// Asks a server of the service how the internet sees the game's own port, and keeps that way open. One at a
// time; the game's port belongs to somebody else, who sends for it.
enum JVPacketChannelResult : std::uint32_t {
    kJVChannelDone = 0x02220000,
    kJVChannelExists = 0x82225000,
    kJVChannelMissing = 0x82225001,
    kJVChannelLost = 0x82225004,
    kJVChannelRefused = 0x82226211 // no connection, or the question could not be sent
};
constexpr bool JVChannelFailed(std::uint32_t result)
{
    return (result & 0x80000000) != 0;
}

// Sends bytes to this address from the game's port.
using JVDatagramSender = std::function<void(std::span<const std::byte> bytes, const JVSocketAddress& to)>;
// Called once, with the address that the server has seen; null after a failure.
using JVStatusReceiver = std::function<void(std::uint32_t result, const JVSocketAddress* seen)>;

// Waits for the connection, at most 3 s.
std::uint32_t JVPacketChannelCreate(const std::string& host, std::uint16_t port, std::uint16_t localPort,
                                    std::string user, std::string product, std::string version,
                                    int keepAliveSeconds);
std::uint32_t JVPacketChannelLogin(std::uint8_t& request, JVDatagramSender sender, JVStatusReceiver receiver);
std::uint32_t JVPacketChannelPoll();
std::uint32_t JVPacketChannelClose();
