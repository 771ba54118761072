#pragma once

#include <cstdint>

class BFGameMessage;

// Defines which messages a machine may send to another. Each message from the network is checked before
// anything else sees it; messages that aren't listed are refused.
class MessageRights {
public:
    // Hosts check received messages with MayTellHost, clients with MayTellClient.
    static bool MayTellHost(const BFGameMessage& message, std::uint8_t client);
    static bool MayTellClient(const BFGameMessage& message);
    static bool MayReachOtherClients(const BFGameMessage& message, std::uint8_t client);
};
