/*
 * Serves pseudo-random bytes from a buffer that Refill fills with 500 digests at a time. The other
 * methods draw through NextByte, so they share one position in the stream, and the order of calls
 * decides what each gets.
 */
#include "common/code/onlineservice/crypto/JVRandomGenerator.h"

#include <bit>

JVRandomGenerator::JVRandomGenerator(std::unique_ptr<JVDigest> hash, std::span<const std::byte> seed)
    : mHash(std::move(hash)), mSeed(seed.begin(), seed.end())
{
}

JVRandomGenerator::~JVRandomGenerator()
{
    crypto::Wipe(mSeed);
    crypto::Wipe(mBuffer);
}

void JVRandomGenerator::Refill()
{
    constexpr std::size_t kBlocks = 500;
    const std::size_t size = mHash->DigestSize();
    mBuffer.resize(kBlocks * size);
    for (std::size_t i = 0; i < kBlocks; ++i, ++mBlock) {
        const std::byte counter[] = {std::byte(mBlock >> 24), std::byte(mBlock >> 16), std::byte(mBlock >> 8),
                                     std::byte(mBlock)};
        mHash->Update(mSeed);
        mHash->Update(counter);
        mHash->Final();
        mHash->GetDigest(std::span(mBuffer).subspan(i * size, size));
        // Without this, the digest would ignore the next block's data.
        mHash->Reset();
    }
    mNext = 0;
}

int JVRandomGenerator::NextBit()
{
    // The parity of a whole byte: 0x07 has three bits set and gives 1.
    return std::popcount(std::uint8_t(NextByte())) & 1;
}

std::byte JVRandomGenerator::NextByte()
{
    // Both are 0 at first, so the first draw fills the buffer.
    if (mNext == mBuffer.size()) {
        Refill();
    }
    return mBuffer[mNext++];
}

void JVRandomGenerator::Fill(std::span<std::byte> buffer)
{
    for (std::byte& byte : buffer) {
        byte = NextByte();
    }
}

std::uint64_t JVRandomGenerator::InRange(std::uint64_t upper, std::uint64_t lower)
{
    const std::uint64_t range = upper - lower;
    if (range == 0) {
        return lower;
    }
    const int bits = int(std::bit_width(range));
    const std::uint64_t mask = ~std::uint64_t(0) >> (64 - bits);
    std::uint64_t value = 0;
    for (int shift = 0; shift < bits; shift += 8) {
        value |= std::uint64_t(NextByte()) << shift;
    }
    // Values above the range are redrawn rather than reduced, which keeps the results evenly
    // spread. For 3 to 13, range is 10 and mask 15: a byte of 0x2D gives 13, which is too large,
    // then 0x47 gives 7 and the result is 10.
    for (value &= mask; value > range;) {
        value = (value << 8 | std::uint64_t(NextByte())) & mask;
    }
    return lower + value;
}
