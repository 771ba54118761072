#pragma once

#include <cstdint>

class BFGameMessage;

// What one machine may tell another. It is asked for each message that has come from outside, before anybody
// else sees it; what stands in no row is refused.
class MessageRights {
public:
    // Asked by a host about a client's words, and by a client about its host's.
    static bool MayTellHost(const BFGameMessage& message, std::uint8_t client);
    static bool MayTellClient(const BFGameMessage& message);
    static bool MayReachOtherClients(const BFGameMessage& message, std::uint8_t client);
};
