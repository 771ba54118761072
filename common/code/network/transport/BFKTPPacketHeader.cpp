/*
 * Packs element lengths into the fixed header and rebuilds them from a received one. Add collects
 * lengths until the ten length bytes are used up, Write lays them out, and Read fills the same
 * object through Add once size, marker and check byte are right.
 */
#include "common/code/network/transport/BFKTPPacketHeader.h"

#include <algorithm>
#include <cassert>
#include <numeric>

namespace {

constexpr std::uint8_t kMarker = 0xF0;

std::uint8_t GetCheckByte(std::span<const std::uint8_t> lengths)
{
    return std::uint8_t(~std::accumulate(lengths.begin(), lengths.end(), 0u));
}

} // namespace

void BFKTPPacketHeader::Add(std::size_t length)
{
    assert(length > 0 && GetCost(length) <= GetBytesLeft());
    mLengths[mCount++] = std::uint16_t(length);
    mUsed += GetCost(length);
}

void BFKTPPacketHeader::Write(std::uint8_t* out) const
{
    // Unused length bytes must be zero: where a length would start, Read takes a zero as the end
    // of the list.
    std::fill_n(out, kSize, std::uint8_t(0));
    std::uint8_t* next = out + 1;
    for (const std::uint16_t length : GetLengths()) {
        // 510 becomes 255, 255, 0. The remainder is written even if it is zero, because it ends
        // the length.
        next = std::fill_n(next, length / 255, std::uint8_t(255));
        *next++ = std::uint8_t(length % 255);
    }
    out[0] = kMarker;
    out[kSize - 1] = GetCheckByte({out + 1, kLengthBytes});
}

bool BFKTPPacketHeader::Read(std::span<const std::uint8_t> datagram)
{
    *this = BFKTPPacketHeader();
    if (datagram.size() < kSize || datagram[0] != kMarker ||
        datagram[kSize - 1] != GetCheckByte(datagram.subspan(1, kLengthBytes))) {
        return false;
    }
    std::size_t length = 0;
    for (const std::uint8_t byte : datagram.subspan(1, kLengthBytes)) {
        length += byte;
        if (length == 0) {
            break;
        }
        if (byte < 255) { // only a byte below 255 ends a length
            Add(length);
            length = 0;
        }
    }
    return true;
}
