#pragma once

#include "common/code/onlineservice/crypto/JVDigest.h"

// The caller owns these structs. Numbers are big-endian, padded with leading zeros.
struct JVRsaPublicKey { // sent as is
    std::uint32_t bits = 0;
    std::array<std::byte, 128> modulus{}, exponent{};
};
static_assert(sizeof(JVRsaPublicKey) == 260);

struct JVRsaPrivateKey {
    std::uint32_t bits = 0;
    std::array<std::byte, 128> modulus{}, publicExponent{}, exponent{};
    std::array<std::byte, 64> primeP{}, primeQ{}; // p is the larger one
    std::array<std::byte, 64> exponentP{}, exponentQ{}, coefficient{};
};
static_assert(sizeof(JVRsaPrivateKey) == 708);

struct JVRsaKeyRequest {
    std::uint32_t bits;      // 508 to 1024
    std::uint32_t useF4 = 0; // exponent 65537 instead of 3
};

struct JVRandomPool {
    std::uint32_t bytesNeeded = 0; // seed bytes still needed before first use
    std::array<std::byte, 16> state{};
    std::uint32_t available = 0;
    std::array<std::byte, 16> output{};
};
static_assert(sizeof(JVRandomPool) == 40);

// RSA with PKCS #1 v1.5 padding. Without an output buffer of exactly the modulus's length, the four
// operations only set length to it and return false.
class JVRsaEngine final : public JVCryptoObject {
public:
    using Bytes = std::span<const std::byte>;
    bool GenerateKeys(JVRsaPublicKey& publicKey, JVRsaPrivateKey& privateKey, const JVRsaKeyRequest& request,
                      JVRandomPool& pool) const;
    bool PublicEncrypt(Bytes input, std::byte* output, std::uint32_t& length, const JVRsaPublicKey& key,
                       JVRandomPool& pool) const;
    bool PrivateEncrypt(Bytes input, std::byte* output, std::uint32_t& length,
                        const JVRsaPrivateKey& key) const;
    bool PublicDecrypt(Bytes input, std::byte* output, std::uint32_t& length,
                       const JVRsaPublicKey& key) const;
    bool PrivateDecrypt(Bytes input, std::byte* output, std::uint32_t& length,
                        const JVRsaPrivateKey& key) const;

    void PoolInit(JVRandomPool& pool) const;
    void PoolUpdate(JVRandomPool& pool, Bytes block) const;
    void PoolFinal(JVRandomPool& pool) const;
    std::uint32_t PoolBytesNeeded(const JVRandomPool& pool) const { return pool.bytesNeeded; }
};
