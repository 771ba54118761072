#include "common/code/onlineservice/link/JVCipherContext.h"

namespace {

// Runs an operation twice: first for the length of the result, then for the result.
template <class Operation> bool Run(Operation operation, JVBytes& out)
{
    constexpr std::uint32_t kRefused = ~0U;
    std::uint32_t length = kRefused;
    operation(nullptr, length);
    if (length == kRefused) {
        return false;
    }
    out.resize(length + 1); // an empty result needs an address too
    const bool isDone = operation(out.data(), length);
    out.resize(isDone ? length : 0);
    return isDone;
}

} // namespace

struct JVCipherContext::Shared {
    Shared();
    ~Shared();
    void SeedPool(JVRandomPool& pool) const;
    void GenerateKeyPair();
    static std::shared_ptr<Shared> Get();

    JVRandomGenerator* generator;
    JVRsaEngine* engine = JVRsaCreate(0);
    JVCipher* scrambler = JVCipherCreate(kJVScramble, {});
    JVRsaPublicKey publicKey;
    JVRsaPrivateKey privateKey;
};

JVCipherContext::Shared::Shared()
{
    std::array<std::byte, 32> seed;
    crypto::FillRandom(seed);
    generator = JVRandomCreate(0, kJVSha1, seed);
    crypto::Wipe(seed);
    GenerateKeyPair();
}

JVCipherContext::Shared::~Shared()
{
    crypto::Wipe(std::as_writable_bytes(std::span(&privateKey, 1)));
    JVCipherFree(scrambler);
    JVRsaFree(engine);
    JVRandomFree(generator);
}

void JVCipherContext::Shared::SeedPool(JVRandomPool& pool) const
{
    JVRsaPoolInit(engine, pool);
    std::uint32_t needed = 0;
    for (JVRsaPoolBytesNeeded(engine, needed, pool); needed > 0; JVRsaPoolBytesNeeded(engine, needed, pool)) {
        JVBytes seed(needed);
        JVRandomGetBytes(generator, seed);
        JVRsaPoolUpdate(engine, pool, seed);
        crypto::Wipe(seed);
    }
}

void JVCipherContext::Shared::GenerateKeyPair()
{
    JVRandomPool pool;
    SeedPool(pool);
    JVRsaGenerateKeys(engine, publicKey, privateKey, {512}, pool); // the longest that the servers accept
    JVRsaPoolFinal(engine, pool);
}

std::shared_ptr<JVCipherContext::Shared> JVCipherContext::Shared::Get()
{
    static std::weak_ptr<Shared> current;
    std::shared_ptr<Shared> shared = current.lock();
    if (!shared) {
        current = shared = std::make_shared<Shared>();
    }
    return shared;
}

JVCipherContext::JVCipherContext() : mShared(Shared::Get())
{
    std::array<std::byte, kSessionKeySize> key;
    JVRandomGetBytes(mShared->generator, key);
    SetSessionKey(key);
    crypto::Wipe(key);
}

JVCipherContext::~JVCipherContext()
{
    crypto::Wipe(mSessionKey);
    JVCipherFree(mSessionCipher); // never null, which would free the ciphers of all links
}

const JVRsaPublicKey& JVCipherContext::GetPublicKey() const
{
    return mShared->publicKey;
}

void JVCipherContext::SetSessionKey(std::span<const std::byte> key)
{
    crypto::Wipe(mSessionKey);
    mSessionKey.assign(key.begin(), key.end());
    if (mSessionCipher) {
        JVCipherFree(mSessionCipher);
    }
    mSessionCipher = JVCipherCreate(kJVBlowfish, mSessionKey);
}

bool JVCipherContext::EncryptForPeer(const JVRsaPublicKey& peer, std::span<const std::byte> plain,
                                     JVBytes& out) const
{
    JVRandomPool pool;
    mShared->SeedPool(pool);
    const bool isDone = Run(
        [&](std::byte* output, std::uint32_t& length) {
            return JVRsaPublicEncrypt(mShared->engine, plain, output, length, peer, pool);
        },
        out);
    JVRsaPoolFinal(mShared->engine, pool);
    return isDone;
}

bool JVCipherContext::DecryptFromPeer(std::span<const std::byte> text, JVBytes& out) const
{
    return Run(
        [&](std::byte* output, std::uint32_t& length) {
            return JVRsaPrivateDecrypt(mShared->engine, text, output, length, mShared->privateKey);
        },
        out);
}

const JVCipher* JVCipherContext::PickCipher(JVMessageKind kind) const
{
    return kind == JVMessageKind::SecureTree ? mSessionCipher : mShared->scrambler;
}

bool JVCipherContext::EncryptBody(JVMessageKind kind, std::span<const std::byte> plain, JVBytes& out) const
{
    return Run(
        [&](std::byte* output, std::uint32_t& length) {
            return JVCipherEncrypt(PickCipher(kind), plain, output, length);
        },
        out);
}

bool JVCipherContext::DecryptBody(JVMessageKind kind, std::span<const std::byte> text, JVBytes& out) const
{
    return Run([&](std::byte* output,
                   std::uint32_t& length) { return JVCipherDecrypt(PickCipher(kind), text, output, length); },
               out);
}
