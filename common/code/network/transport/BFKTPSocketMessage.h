#pragma once

#include <cstdint>

// The format of a socket's messages: a header byte, the payload's length in two bytes, and the payload.
namespace BFKTPSocketMessage {

inline constexpr std::uint8_t kTagged = 0x01;     // the payload is a tagged stream
inline constexpr std::uint8_t kHasPayload = 0x02; // otherwise the message is just the header byte
inline constexpr std::uint8_t kKeepAlive = 0x20;
inline constexpr std::uint8_t kUserData = 0x40;

inline constexpr std::uint8_t kMark = 0x04; // the value of every header byte under kMarkMask
inline constexpr std::uint8_t kMarkMask = 0x1C;

inline constexpr std::uint16_t kHeadSize = 3;

} // namespace BFKTPSocketMessage
