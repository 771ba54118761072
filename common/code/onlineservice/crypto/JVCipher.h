#pragma once

#include "common/code/onlineservice/crypto/JVDigest.h"
#include "platform/crypto/Blowfish.h"

#include <memory>

// Without an output, or with one of another length than is needed, the operations only tell that length and
// answer false. Afterwards the length is that of the result.
class JVCipher : public JVCryptoObject {
public:
    virtual bool SetKey(std::span<const std::byte> key) = 0;
    virtual void ClearKey() = 0;
    virtual bool Encrypt(std::span<const std::byte> input, std::byte* output,
                         std::uint32_t& length) const = 0;
    virtual bool Decrypt(std::span<const std::byte> input, std::byte* output,
                         std::uint32_t& length) const = 0;
};

// Blocks of two words with their low byte first, each for itself; then the length of the plain bytes, of
// which there are 65535 at most. A longer output than needed will do.
class JVBlowfishCipher final : public JVCipher {
public:
    explicit JVBlowfishCipher(std::span<const std::byte> key) { JVBlowfishCipher::SetKey(key); }
    bool SetKey(std::span<const std::byte> key) override;
    void ClearKey() override { mKey.reset(); } // then it refuses everything
    bool Encrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
    bool Decrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;

private:
    std::unique_ptr<crypto::Blowfish> mKey;
};

// Has no key and so hides nothing from anybody who knows it.
class JVScrambleCipher final : public JVCipher {
public:
    bool SetKey(std::span<const std::byte>) override { return true; }
    void ClearKey() override {}
    bool Encrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
    bool Decrypt(std::span<const std::byte> input, std::byte* output, std::uint32_t& length) const override;
};
