#pragma once

#include <array>
#include <cstdint>
#include <span>

// The first 12 bytes of every datagram: a marker, ten bytes with the lengths of the elements that follow, and
// a check byte. Each length takes one byte for every full 255 and one for the remainder.
class BFKTPPacketHeader {
public:
    static constexpr std::size_t kSize = 12;
    static constexpr unsigned kLengthBytes = 10;

    static unsigned GetCost(std::size_t length) { return unsigned(length / 255 + 1); }
    static std::size_t GetLongest(unsigned cost) { return cost * std::size_t(255) - 1; }

    void Add(std::size_t length); // its cost must not exceed GetBytesLeft()
    unsigned GetBytesLeft() const { return kLengthBytes - mUsed; }
    std::span<const std::uint16_t> GetLengths() const { return std::span(mLengths).first(mCount); }

    void Write(std::uint8_t* out) const;
    bool Read(std::span<const std::uint8_t> datagram); // false if the header is invalid

private:
    std::array<std::uint16_t, kLengthBytes> mLengths{};
    unsigned mCount = 0;
    unsigned mUsed = 0; // length bytes
};
