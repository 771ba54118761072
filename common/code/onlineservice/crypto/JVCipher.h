#pragma once

#include "common/code/onlineservice/crypto/JVDigest.h"
#include "platform/crypto/Blowfish.h"

#include <memory>

// Without an output buffer of the right length, the operations only set length to the size needed and return
// false. Otherwise, they set it to the size of the result.
class JVCipher : public JVCryptoObject {
public:
    virtual bool SetKey(std::span<const std::byte> key) = 0;
    virtual void ClearKey() = 0;
    virtual bool Encrypt(std::span<const std::byte> input, std::byte* output,
                         std::uint32_t& length) const = 0;
    virtual bool Decrypt(std::span<const std::byte> input, std::byte* output,
                         std::uint32_t& length) const = 0;
};

// Blowfish in ECB mode, on little-endian words. Two bytes with the length of the plain data follow the
// blocks, so it can have up to 65535 bytes. The output buffer may be longer than needed.
class JVBlowfishCipher final : public JVCipher {
public:
    explicit JVBlowfishCipher(std::span<const std::byte> key) { JVBlowfishCipher::SetKey(key); }
    bool SetKey(std::span<const std::byte> key) override;
    void ClearKey() override { mKey.reset(); } // all operations fail until the next SetKey
    bool Encrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
    bool Decrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;

private:
    std::unique_ptr<crypto::Blowfish> mKey;
};

// Obfuscation without a key: no protection from anyone who knows the algorithm.
class JVScrambleCipher final : public JVCipher {
public:
    bool SetKey(std::span<const std::byte>) override { return true; }
    void ClearKey() override {}
    bool Encrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
    bool Decrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
};
