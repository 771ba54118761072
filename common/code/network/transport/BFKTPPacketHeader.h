#pragma once

#include <array>
#include <cstdint>
#include <span>

// The first 12 bytes of every datagram: a marker, the lengths of the elements that follow, and a check byte.
// A length takes a byte for every 255 that it holds and one for the rest; ten bytes are all there is.
class BFKTPPacketHeader {
public:
    static constexpr std::size_t kSize = 12;
    static constexpr unsigned kLengthBytes = 10;

    static unsigned GetCost(std::size_t length) { return unsigned(length / 255 + 1); }
    static std::size_t GetLongest(unsigned cost) { return cost * std::size_t(255) - 1; }

    void Add(std::size_t length); // the cost must fit
    unsigned GetBytesLeft() const { return kLengthBytes - mUsed; }
    std::span<const std::uint16_t> GetLengths() const { return std::span(mLengths).first(mCount); }

    void Write(std::uint8_t* out) const;
    bool Read(std::span<const std::uint8_t> datagram); // false for anything but a datagram of ours

private:
    std::array<std::uint16_t, kLengthBytes> mLengths{};
    unsigned mCount = 0;
    unsigned mUsed = 0; // length bytes
};
