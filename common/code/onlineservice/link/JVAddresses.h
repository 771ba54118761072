#pragma once

#include "platform/net/Socket.h"

#include <optional>

// Addresses are IPv4 in network byte order, ports in host order. 0 stands for any address.

// Waits for a name server as long as the thread's patience allows, at most 5 s.
bool JVResolveHost(const std::string& name, std::uint32_t& address);

struct JVSocketAddress {
    std::uint32_t address;
    std::uint16_t port;
};
std::optional<JVSocketAddress> JVMakeSocketAddress(const char* name, std::uint16_t port); // null: any address

// Private, reserved, or given to nobody when the service was made.
bool JVIsReservedAddress(std::uint32_t address);

// One of this machine's own addresses with its network's mask, as texts; `skipped` others come before it.
enum JVAddressKind { kJVReservedAddress, kJVPublicAddress, kJVAnyAddress };
bool JVChooseLocalAddress(std::string& address, std::string& netmask, int kind, int skipped);
bool JVChooseLocalAddress(std::span<const net::Interface> interfaces, std::string& address,
                          std::string& netmask, int kind, int skipped);
