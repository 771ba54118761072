#pragma once

#include <cstdint>
#include <string>

// The message types of all answers. A server may send any other number there.
enum JVReplyKind : int { kJVSuccess = 38, kJVFail = 39 };

// Other types that this code itself deals with; the rest is named only in traces.
enum JVMessageType : std::uint8_t {
    kJVRegister = 6, // {client id}; the answer {session id}
    kJVStillAlive = 58,
    kJVServiceMessage = 204, // this and the next have their own number in the body
    kJVLobbyMessage = 209,
    kJVKeyExchange = 219,
    kJVChannel = 221,      // how the internet sees the game's port
    kJVDatagramHello = 237 // the routing code of a raw message
};

// For people: a number without a name stays a number.
std::string JVMessageTypeName(std::uint8_t type);
std::string JVRoutingName(std::uint8_t code); // of a raw message, which has it in place of the type
std::string JVEventName(std::uint8_t event);  // the first byte of a raw message
