#pragma once

#include <cstdint>

// What sockets exchange: a header byte, then the length of the payload in two bytes and the payload.
namespace BFKTPSocketMessage {

inline constexpr std::uint8_t kTagged = 0x01;     // the payload is a tagged stream
inline constexpr std::uint8_t kHasPayload = 0x02; // without it the header byte is all
inline constexpr std::uint8_t kKeepAlive = 0x20;
inline constexpr std::uint8_t kUserData = 0x40;

inline constexpr std::uint8_t kMark = 0x04; // in every header byte, under this mask
inline constexpr std::uint8_t kMarkMask = 0x1C;

inline constexpr std::uint16_t kHeadSize = 3;

} // namespace BFKTPSocketMessage
