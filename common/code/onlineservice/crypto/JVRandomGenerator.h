#pragma once

#include "common/code/onlineservice/crypto/JVDigest.h"

#include <memory>
#include <vector>

// A pseudo-random byte stream: the digests of the seed followed by a counter from 0.
class JVRandomGenerator final : public JVCryptoObject {
public:
    JVRandomGenerator(std::unique_ptr<JVDigest> hash, std::span<const std::byte> seed);
    ~JVRandomGenerator() override;

    int NextBit();
    std::byte NextByte();
    void Fill(std::span<std::byte> buffer);
    std::uint64_t InRange(std::uint64_t upper, std::uint64_t lower); // inclusive

private:
    void Refill();

    std::unique_ptr<JVDigest> mHash;
    std::uint32_t mBlock = 0;
    std::vector<std::byte> mSeed;
    std::vector<std::byte> mBuffer;
    std::size_t mNext = 0;
};
