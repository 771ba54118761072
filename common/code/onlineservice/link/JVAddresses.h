#pragma once

#include "platform/net/Socket.h"

#include <optional>

// Addresses are IPv4 in network byte order, ports in host order. 0 stands for any address.

// Waits for a name server for at most 5 s, or less if JVPatience limits it.
bool JVResolveHost(const std::string& name, std::uint32_t& address);

struct JVSocketAddress {
    std::uint32_t address;
    std::uint16_t port;
};
std::optional<JVSocketAddress> JVMakeSocketAddress(const char* name, std::uint16_t port); // null: any address

// Whether the address was private, reserved or unassigned when the service was made.
bool JVIsReservedAddress(std::uint32_t address);

// Finds one of this machine's own addresses with its netmask, both as text, after skipping some matches.
enum JVAddressKind { kJVReservedAddress, kJVPublicAddress, kJVAnyAddress };
bool JVChooseLocalAddress(std::string& address, std::string& netmask, int kind, int skipped);
bool JVChooseLocalAddress(std::span<const net::Interface> interfaces, std::string& address,
                          std::string& netmask, int kind, int skipped);
