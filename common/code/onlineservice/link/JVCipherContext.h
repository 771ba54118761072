#pragma once

#include "common/code/onlineservice/crypto/JVCrypto.h"
#include "common/code/onlineservice/link/JVMessage.h"

// The ciphers of one link: a scrambler for plain messages, and a session cipher for secure ones. Its key is
// exchanged with the process's RSA key pair, which all links share and which exists as long as any of them.
class JVCipherContext {
public:
    static constexpr std::size_t kSessionKeySize = 16;

    JVCipherContext();
    ~JVCipherContext();
    JVCipherContext(const JVCipherContext&) = delete;
    JVCipherContext& operator=(const JVCipherContext&) = delete;

    const JVRsaPublicKey& GetPublicKey() const;
    const JVBytes& GetSessionKey() const { return mSessionKey; }
    void SetSessionKey(std::span<const std::byte> key);

    bool EncryptForPeer(const JVRsaPublicKey& peer, std::span<const std::byte> plain, JVBytes& out) const;
    bool DecryptFromPeer(std::span<const std::byte> text, JVBytes& out) const;
    bool EncryptBody(JVMessageKind kind, std::span<const std::byte> plain, JVBytes& out) const;
    bool DecryptBody(JVMessageKind kind, std::span<const std::byte> text, JVBytes& out) const;

private:
    struct Shared;
    const JVCipher* PickCipher(JVMessageKind kind) const;

    std::shared_ptr<Shared> mShared;
    JVBytes mSessionKey;
    JVCipher* mSessionCipher = nullptr;
};
