#pragma once

#include "common/code/onlineservice/crypto/JVCipher.h"
#include "common/code/onlineservice/crypto/JVRandomGenerator.h"
#include "common/code/onlineservice/crypto/JVRsaEngine.h"

// All cryptography of the online service's client. Not thread-safe. Each family of objects (digests,
// generators, ciphers, engines) owns those created until they are freed; freeing null frees the whole family.
// With a null object, functions do nothing and return false.
using JVInput = std::span<const std::byte>;

enum JVHashKind { kJVMd5, kJVSha1 };
JVDigest* JVDigestCreate(int kind);
bool JVDigestUpdate(JVDigest* digest, JVInput data, std::uint32_t repeat = 1); // hashes the data repeat times
bool JVDigestFinal(JVDigest* digest, std::span<std::byte> out);
bool JVDigestReset(JVDigest* digest);
void JVDigestFree(JVDigest* digest);

JVRandomGenerator* JVRandomCreate(int variant, int hashKind, JVInput seed);       // variant must be 0
void JVRandomGetBytes(JVRandomGenerator* generator, std::span<std::byte> buffer); // null gives zeros
void JVRandomFree(JVRandomGenerator* generator);

enum JVCipherKind { kJVBlowfish, kJVScramble };
JVCipher* JVCipherCreate(int kind, JVInput key);
bool JVCipherEncrypt(const JVCipher* cipher, JVInput input, std::byte* output, std::uint32_t& length);
bool JVCipherDecrypt(const JVCipher* cipher, JVInput input, std::byte* output, std::uint32_t& length);
void JVCipherFree(JVCipher* cipher);

JVRsaEngine* JVRsaCreate(int variant); // variant must be 0
bool JVRsaGenerateKeys(const JVRsaEngine* engine, JVRsaPublicKey& publicKey, JVRsaPrivateKey& privateKey,
                       const JVRsaKeyRequest& request, JVRandomPool& pool);
bool JVRsaPublicEncrypt(const JVRsaEngine* engine, JVInput input, std::byte* output, std::uint32_t& length,
                        const JVRsaPublicKey& key, JVRandomPool& pool);
bool JVRsaPrivateDecrypt(const JVRsaEngine* engine, JVInput input, std::byte* output, std::uint32_t& length,
                         const JVRsaPrivateKey& key);
// JVRsaPoolInit, JVRsaPoolUpdate and JVRsaPoolBytesNeeded always return 0.
int JVRsaPoolInit(const JVRsaEngine* engine, JVRandomPool& pool);
int JVRsaPoolUpdate(const JVRsaEngine* engine, JVRandomPool& pool, JVInput seed);
int JVRsaPoolBytesNeeded(const JVRsaEngine* engine, std::uint32_t& count, const JVRandomPool& pool);
bool JVRsaPoolFinal(const JVRsaEngine* engine, JVRandomPool& pool);
void JVRsaFree(JVRsaEngine* engine);
