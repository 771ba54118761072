/*
 * Puts plain functions with raw handles in front of the digest, generator, cipher and RSA classes.
 * The create functions turn a kind or variant into an object and hand it to the registry of its
 * family, which keeps it alive until the matching free function is called. The other functions
 * check for null and pass the call on. RSA keys and random pools stay with the caller and are not
 * registered.
 */
#include "common/code/onlineservice/crypto/JVCrypto.h"

#include <algorithm>
#include <map>

namespace {

// Owns the objects of one family. The registry exists only while there are any.
template <class T> class JVCryptoRegistry {
public:
    // Takes ownership and returns the object's address, which is both the caller's handle and the
    // key in the map.
    static T* Add(std::unique_ptr<T> object)
    {
        if (!sRegistry) {
            sRegistry = std::make_unique<JVCryptoRegistry>();
        }
        // Read before the move below empties the pointer.
        T* const handle = object.get();
        sRegistry->mObjects.emplace(handle, std::move(object));
        return handle;
    }
    static void Free(T* handle)
    {
        // A handle may be freed after its registry has gone, for example after the whole family
        // was freed. It is only looked up by address and not dereferenced, so a stale one does no
        // harm here.
        if (sRegistry && handle) {
            sRegistry->mObjects.erase(handle); // does nothing for a stale handle
        }
        // Destroying the registry destroys the objects it still owns. Once the last one is erased,
        // it goes too, and the next Add starts a new one.
        if (sRegistry && (!handle || sRegistry->mObjects.empty())) {
            sRegistry.reset();
        }
    }

private:
    // Each T has its own instance, so freeing all digests leaves ciphers alone.
    inline static std::unique_ptr<JVCryptoRegistry> sRegistry;
    std::map<T*, std::unique_ptr<T>> mObjects;
};

std::unique_ptr<JVDigest> MakeDigest(int kind)
{
    switch (kind) {
    case kJVMd5:
        return std::make_unique<JVMd5Digest>();
    case kJVSha1:
        return std::make_unique<JVSha1Digest>();
    default:
        return nullptr;
    }
}

} // namespace

JVDigest* JVDigestCreate(int kind)
{
    auto digest = MakeDigest(kind);
    return digest ? JVCryptoRegistry<JVDigest>::Add(std::move(digest)) : nullptr;
}

bool JVDigestUpdate(JVDigest* digest, JVInput data, std::uint32_t repeat)
{
    // The check up front means that a finalized digest fails even when repeat is 0. On an open
    // digest, repeat 0 succeeds and adds nothing.
    if (!digest || digest->IsFinalized()) {
        return false;
    }
    for (; repeat > 0; --repeat) {
        digest->Update(data);
    }
    return true;
}

bool JVDigestFinal(JVDigest* digest, std::span<std::byte> out)
{
    // Final fails on a second call, so out is then left untouched. Otherwise out must have room
    // for DigestSize bytes.
    return digest && digest->Final() && digest->GetDigest(out);
}

bool JVDigestReset(JVDigest* digest)
{
    if (digest) {
        digest->Reset();
    }
    return digest != nullptr;
}

void JVDigestFree(JVDigest* digest)
{
    JVCryptoRegistry<JVDigest>::Free(digest);
}

JVRandomGenerator* JVRandomCreate(int variant, int hashKind, JVInput seed)
{
    // This digest belongs to the generator and isn't in the digest registry, so freeing all
    // digests doesn't affect it. An unknown hashKind gives null, like a wrong variant.
    auto hash = variant == 0 ? MakeDigest(hashKind) : nullptr;
    return hash ? JVCryptoRegistry<JVRandomGenerator>::Add(
                      std::make_unique<JVRandomGenerator>(std::move(hash), seed))
                : nullptr;
}

void JVRandomGetBytes(JVRandomGenerator* generator, std::span<std::byte> buffer)
{
    std::ranges::fill(buffer, std::byte(0));
    if (generator) {
        generator->Fill(buffer);
    }
}

void JVRandomFree(JVRandomGenerator* generator)
{
    JVCryptoRegistry<JVRandomGenerator>::Free(generator);
}

JVCipher* JVCipherCreate(int kind, JVInput key)
{
    switch (kind) {
    case kJVBlowfish:
        // An empty key still gives a cipher, but its operations fail until SetKey gets a key.
        return JVCryptoRegistry<JVCipher>::Add(std::make_unique<JVBlowfishCipher>(key));
    case kJVScramble:
        return JVCryptoRegistry<JVCipher>::Add(std::make_unique<JVScrambleCipher>());
    default:
        return nullptr;
    }
}

bool JVCipherEncrypt(const JVCipher* cipher, JVInput input, std::byte* output, std::uint32_t& length)
{
    // With a null cipher, length keeps its value, so it can't be taken as the size needed.
    return cipher && cipher->Encrypt(input, output, length);
}

bool JVCipherDecrypt(const JVCipher* cipher, JVInput input, std::byte* output, std::uint32_t& length)
{
    return cipher && cipher->Decrypt(input, output, length);
}

void JVCipherFree(JVCipher* cipher)
{
    JVCryptoRegistry<JVCipher>::Free(cipher);
}

JVRsaEngine* JVRsaCreate(int variant)
{
    return variant == 0 ? JVCryptoRegistry<JVRsaEngine>::Add(std::make_unique<JVRsaEngine>()) : nullptr;
}

bool JVRsaGenerateKeys(const JVRsaEngine* engine, JVRsaPublicKey& publicKey, JVRsaPrivateKey& privateKey,
                       const JVRsaKeyRequest& request, JVRandomPool& pool)
{
    return engine && engine->GenerateKeys(publicKey, privateKey, request, pool);
}

bool JVRsaPublicEncrypt(const JVRsaEngine* engine, JVInput input, std::byte* output, std::uint32_t& length,
                        const JVRsaPublicKey& key, JVRandomPool& pool)
{
    return engine && engine->PublicEncrypt(input, output, length, key, pool);
}

bool JVRsaPrivateDecrypt(const JVRsaEngine* engine, JVInput input, std::byte* output, std::uint32_t& length,
                         const JVRsaPrivateKey& key)
{
    return engine && engine->PrivateDecrypt(input, output, length, key);
}

int JVRsaPoolInit(const JVRsaEngine* engine, JVRandomPool& pool)
{
    if (engine) {
        engine->PoolInit(pool);
    }
    return 0;
}

int JVRsaPoolUpdate(const JVRsaEngine* engine, JVRandomPool& pool, JVInput seed)
{
    if (engine) {
        engine->PoolUpdate(pool, seed);
    }
    return 0;
}

int JVRsaPoolBytesNeeded(const JVRsaEngine* engine, std::uint32_t& count, const JVRandomPool& pool)
{
    // With a null engine, count keeps the caller's value and the result is still 0, so count
    // should be initialized.
    if (engine) {
        count = engine->PoolBytesNeeded(pool);
    }
    return 0;
}

bool JVRsaPoolFinal(const JVRsaEngine* engine, JVRandomPool& pool)
{
    if (engine) {
        engine->PoolFinal(pool);
    }
    return engine != nullptr;
}

void JVRsaFree(JVRsaEngine* engine)
{
    JVCryptoRegistry<JVRsaEngine>::Free(engine);
}
