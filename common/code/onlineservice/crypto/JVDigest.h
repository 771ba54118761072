#pragma once

#include "platform/crypto/Digest.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <string>

class JVCryptoObject { // base of all objects that JVCrypto.h creates
public:
    JVCryptoObject() = default;
    JVCryptoObject(const JVCryptoObject&) = delete;
    JVCryptoObject& operator=(const JVCryptoObject&) = delete;
    virtual ~JVCryptoObject() = default;
};

// Takes data until Final computes the digest, and then no more until Reset.
class JVDigest : public JVCryptoObject {
public:
    ~JVDigest() override;

    void Reset();
    bool UpdateFromFile(std::FILE* stream); // reads to the end of the file
    bool Update(std::span<const std::byte> data);
    bool Final();
    bool GetDigest(std::span<std::byte> out) const;
    bool GetHexDigest(std::string& text) const;
    std::uint32_t DigestSize() const { return std::uint32_t(mContext.GetSize()); }
    std::uint32_t HexSize() const { return 2 * DigestSize(); }
    bool IsFinalized() const { return mIsFinalized; }

protected:
    explicit JVDigest(crypto::Digest::Kind kind) : mContext(kind) {}

private:
    crypto::Digest mContext;
    std::array<std::byte, 20> mDigest{};
    bool mIsFinalized = false;
};

class JVMd5Digest final : public JVDigest {
public:
    JVMd5Digest() : JVDigest(crypto::Digest::Md5) {}
};

class JVSha1Digest final : public JVDigest {
public:
    JVSha1Digest() : JVDigest(crypto::Digest::Sha1) {}
};
