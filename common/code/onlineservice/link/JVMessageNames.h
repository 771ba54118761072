#pragma once

#include <cstdint>
#include <string>

// The message types of replies. The value comes from a server, so it may be any other number, too.
enum JVReplyKind : int { kJVSuccess = 38, kJVFail = 39 };

// Other types that this code handles; the rest are only named in traces.
enum JVMessageType : std::uint8_t {
    kJVRegister = 6, // {client id}; the reply is {session id}
    kJVStillAlive = 58,
    kJVServiceMessage = 204, // has a code of its own in the body, like kJVLobbyMessage
    kJVLobbyMessage = 209,
    kJVKeyExchange = 219,
    kJVChannel = 221,      // finds the public address of the game's port
    kJVDatagramHello = 237 // the routing code of a raw message
};

// For traces. A number without a name is returned as digits.
std::string JVMessageTypeName(std::uint8_t type);
std::string JVRoutingName(std::uint8_t code); // raw messages have this code in place of the type
std::string JVEventName(std::uint8_t event);  // the first byte of a raw message
