/*
 * Checks the crypto functions against known results and by round trips, mostly through the handle
 * functions. Digests and Blowfish are compared with published values, the generator with digests
 * computed step by step, and RSA by undoing with one key what the other did. The tests also pin
 * down the rules for failures: which calls are refused, and what happens to length then. Seeds are
 * fixed, so the generator and the pool give the same bytes on each run.
 */
#include "common/code/onlineservice/crypto/JVCrypto.h"

#include <gtest/gtest.h>
#include <set>

namespace {

using Bytes = std::vector<std::byte>;

// The result only refers to the text, which must outlive it. A literal's closing zero isn't
// included.
JVInput AsBytes(std::string_view text)
{
    return std::as_bytes(std::span(text));
}

// Takes ints because std::byte has no implicit conversion from them. Values are cut to their low 8
// bits.
Bytes MakeBytes(std::initializer_list<int> values)
{
    Bytes bytes;
    for (const int value : values) {
        bytes.push_back(std::byte(value));
    }
    return bytes;
}

// Starts again at 0 after 255.
Bytes Count(std::size_t size) // 0, 1, 2 ...
{
    Bytes bytes(size);
    for (std::size_t i = 0; i < size; ++i) {
        bytes[i] = std::byte(i);
    }
    return bytes;
}

TEST(JVDigest, MatchesPublishedDigestsAndRejectsLaterData)
{
    const struct {
        int kind;
        std::uint32_t repeat;
        const char* hex;
    } kCases[] = {
        {kJVSha1, 1, "a9993e364706816aba3e25717850c26c9cd0d89d"}, // digest of "abc"
        {kJVMd5, 1, "900150983cd24fb0d6963f7d28e17f72"},
        {kJVMd5, 0, "d41d8cd98f00b204e9800998ecf8427e"}, // digest of no data
    };
    for (const auto& c : kCases) {
        JVDigest* const digest = JVDigestCreate(c.kind);
        std::string hex;
        // There is no text before Final.
        EXPECT_FALSE(digest->GetHexDigest(hex));
        EXPECT_TRUE(JVDigestUpdate(digest, AsBytes("abc"), c.repeat));
        Bytes raw(digest->DigestSize());
        EXPECT_TRUE(JVDigestFinal(digest, raw));
        EXPECT_TRUE(digest->GetHexDigest(hex));
        EXPECT_EQ(hex, c.hex);
        EXPECT_FALSE(JVDigestUpdate(digest, AsBytes("abc")));
        // A second Final is refused until the reset below, which also lets data in again.
        EXPECT_FALSE(JVDigestFinal(digest, raw));
        EXPECT_TRUE(JVDigestReset(digest));
        EXPECT_TRUE(JVDigestUpdate(digest, AsBytes("abc")));
        JVDigestFree(digest);
    }
    // The first value after the two valid kinds.
    EXPECT_EQ(JVDigestCreate(2), nullptr);
}

TEST(JVCrypto, FreeIgnoresStaleHandles)
{
    JVDigest* const first = JVDigestCreate(kJVMd5);
    JVDigest* const second = JVDigestCreate(kJVMd5);
    JVDigestFree(first);
    JVDigestFree(first); // must not affect the second digest
    EXPECT_TRUE(JVDigestUpdate(second, AsBytes("a")));
    JVDigestFree(nullptr); // frees all that are left, as the leak check confirms
    // The registry is already gone here, so this handle is stale and must be ignored too.
    JVDigestFree(second);
    // Starts with ones to show that the zeros are really written.
    Bytes zeros(3, std::byte(1));
    JVRandomGetBytes(nullptr, zeros);
    EXPECT_EQ(zeros, Bytes(3));
}

TEST(JVRandomGenerator, HashesTheSeedWithACounter)
{
    JVRandomGenerator* const generator = JVRandomCreate(0, kJVMd5, AsBytes("seed"));
    // That is 501 digests of 16 bytes, one more than a refill makes. Block 500 therefore comes
    // from the second refill and shows that the counter goes on instead of starting again.
    Bytes stream(8016);
    JVRandomGetBytes(generator, stream);
    for (const int block : {0, 1, 500}) { // 500 blocks fill the buffer
        JVMd5Digest digest;
        digest.Update(AsBytes("seed"));
        // The counter has its high byte first: block 500 ends in 1, 0xF4.
        digest.Update(MakeBytes({0, 0, block >> 8, block & 0xFF}));
        digest.Final();
        Bytes expected(16);
        digest.GetDigest(expected);
        EXPECT_TRUE(std::ranges::equal(expected, std::span(stream).subspan(std::size_t(block) * 16, 16)))
            << block;
    }
    std::set<std::uint64_t> values;
    for (int i = 0; i < 500; ++i) {
        // The upper bound comes first. Both ends are included, so 3 to 13 gives 11 different
        // values.
        values.insert(generator->InRange(13, 3));
    }
    EXPECT_EQ(values.size(), 11u);
    EXPECT_EQ(*values.begin(), 3u);
    EXPECT_EQ(*values.rbegin(), 13u);
    EXPECT_GT(generator->InRange(~0ULL, 0), 0xFFFFFFFFu) << "all eight bytes are drawn";
    JVRandomFree(generator);
    EXPECT_EQ(JVRandomCreate(1, kJVMd5, {}), nullptr);
}

Bytes Apply(bool (*operation)(const JVCipher*, JVInput, std::byte*, std::uint32_t&), const JVCipher* cipher,
            JVInput input)
{
    // The first call has no buffer and must fail, but it sets length to the exact size. The second
    // passes that length unchanged, since the scrambler accepts no other, even though the buffer
    // has a byte more.
    std::uint32_t length = 0;
    EXPECT_FALSE(operation(cipher, input, nullptr, length));
    Bytes output(length + 1); // an empty result needs a valid pointer too
    EXPECT_TRUE(operation(cipher, input, output.data(), length)) << input.size();
    output.resize(length);
    return output;
}

TEST(JVCipher, EncryptsLikeTheServiceAndDecryptsAgain)
{
    JVCipher* const blowfish = JVCipherCreate(kJVBlowfish, Bytes(8));
    JVCipher* const scrambler = JVCipherCreate(kJVScramble, {});
    // The published test vector with little-endian words, followed by the length.
    EXPECT_EQ(Apply(JVCipherEncrypt, blowfish, Bytes(8)),
              MakeBytes({0x45, 0x97, 0xF9, 0x4E, 0x78, 0xDD, 0x98, 0x61, 8, 0}));
    // Zeros leave just the masks visible: the order 0, 2, 1, 4, 3 with 90 added to each.
    EXPECT_EQ(Apply(JVCipherEncrypt, scrambler, Bytes(5)), MakeBytes({90, 92, 91, 94, 93}));
    // The sizes lie on and around block limits, up to the largest that the two length bytes can
    // express.
    for (const std::size_t size : {0, 1, 2, 8, 9, 16, 17, 1000, 65535}) {
        const Bytes plain = Count(size);
        const Bytes secret = Apply(JVCipherEncrypt, blowfish, plain);
        EXPECT_EQ(secret.size(), (size + 7) / 8 * 8 + 2);
        EXPECT_EQ(Apply(JVCipherDecrypt, blowfish, secret), plain);
        EXPECT_EQ(Apply(JVCipherDecrypt, scrambler, Apply(JVCipherEncrypt, scrambler, plain)), plain);
    }
    // More than the 65538 bytes that the longest valid input needs, so the refusal is due to the
    // input's size and not to a lack of room.
    std::uint32_t length = 70000;
    Bytes output(length);
    EXPECT_FALSE(JVCipherEncrypt(blowfish, Bytes(65536), output.data(), length));
    EXPECT_EQ(length, 0u);
    // The first is too short for the length bytes, the second has 2 bytes before them instead of
    // whole blocks, and the third claims 9 bytes in a block of 8. None of them may change length.
    for (const Bytes& damaged :
         {MakeBytes({0}), MakeBytes({1, 2, 0, 0}), MakeBytes({1, 2, 3, 4, 5, 6, 7, 8, 9, 0})}) {
        length = 100;
        EXPECT_FALSE(JVCipherDecrypt(blowfish, damaged, output.data(), length)) << damaged.size();
        EXPECT_EQ(length, 100u);
    }
    JVCipherFree(blowfish);
    JVCipherFree(scrambler);
}

class JVRsa : public testing::Test {
protected:
    // The members below are initialized before this body runs, so the engine exists. The 100 bytes
    // leave the pool short of the 256 it asks for, and tests that need keys must add more.
    JVRsa()
    {
        JVRsaPoolInit(mEngine, mPool);
        JVRsaPoolUpdate(mEngine, mPool, Count(100));
    }
    ~JVRsa() override { JVRsaFree(mEngine); }
    JVRsaEngine* mEngine = JVRsaCreate(0);
    JVRandomPool mPool;
    JVRsaPublicKey mPublic;
    JVRsaPrivateKey mPrivate;
};

TEST_F(JVRsa, NeedsASeedAndASupportedKeyLength)
{
    std::uint32_t needed = 0;
    JVRsaPoolBytesNeeded(mEngine, needed, mPool);
    EXPECT_EQ(needed, 156u);
    EXPECT_FALSE(JVRsaGenerateKeys(mEngine, mPublic, mPrivate, {512}, mPool));
    // Now the pool has enough, so the next two calls can fail only because of the key length, just
    // outside 508 to 1024.
    JVRsaPoolUpdate(mEngine, mPool, Count(200));
    EXPECT_FALSE(JVRsaGenerateKeys(mEngine, mPublic, mPrivate, {507}, mPool));
    EXPECT_FALSE(JVRsaGenerateKeys(mEngine, mPublic, mPrivate, {1025}, mPool));
    // A refused request leaves the key as it was.
    EXPECT_EQ(mPublic.bits, 0u);
}

TEST_F(JVRsa, EachKeyDecryptsWhatTheOtherEncrypts)
{
    JVRsaPoolUpdate(mEngine, mPool, Count(200));
    // The two requests cover both public exponents, and a length that isn't a multiple of 8 but
    // still takes 64 bytes.
    for (const JVRsaKeyRequest request : {JVRsaKeyRequest{508, 1}, {512, 0}}) {
        ASSERT_TRUE(JVRsaGenerateKeys(mEngine, mPublic, mPrivate, request, mPool));
        EXPECT_EQ(mPublic.bits, request.bits);
        // The modulus is right-aligned in its array, so 64 bytes start at index 64. With 512 bits,
        // the first byte has its top bit set. With 508, only 4 bits of it are used, so it is at
        // least 0x08.
        EXPECT_GE(mPublic.modulus[64], std::byte(request.bits == 512 ? 0x80 : 0x08));
        EXPECT_EQ(mPublic.modulus[63], std::byte(0));
        // 65537 is stored as 1, 0, 1 in the last three bytes, and 3 as a single byte.
        EXPECT_EQ(mPublic.exponent[127], std::byte(request.useF4 ? 1 : 3));
        EXPECT_EQ(mPublic.exponent[125], std::byte(request.useF4 ? 1 : 0));

        const Bytes plain = Count(53); // with 11 bytes of framing, the most that 64 bytes hold
        // One byte too many is refused, and the call corrects length to 64 for those that follow.
        std::uint32_t length = 65;
        Bytes secret(65), opened(64);
        EXPECT_FALSE(JVRsaPublicEncrypt(mEngine, plain, secret.data(), length, mPublic, mPool));
        EXPECT_EQ(length, 64u);
        EXPECT_FALSE(JVRsaPublicEncrypt(mEngine, Count(54), secret.data(), length, mPublic, mPool));
        ASSERT_TRUE(JVRsaPublicEncrypt(mEngine, plain, secret.data(), length, mPublic, mPool));
        const auto block = std::span(secret).first(64);
        ASSERT_TRUE(JVRsaPrivateDecrypt(mEngine, block, opened.data(), length, mPrivate));
        EXPECT_EQ(length, 53u);
        EXPECT_TRUE(std::ranges::equal(plain, std::span(opened).first(length)));

        // Decrypting set length to 53, but each operation expects the full block length on entry.
        length = 64;
        ASSERT_TRUE(mEngine->PrivateEncrypt(plain, secret.data(), length, mPrivate));
        EXPECT_FALSE(mEngine->PrivateDecrypt(block, opened.data(), length, mPrivate))
            << "signed, not encrypted";
        length = 64;
        ASSERT_TRUE(mEngine->PublicDecrypt(block, opened.data(), length, mPublic));
        EXPECT_TRUE(std::ranges::equal(plain, std::span(opened).first(length)));
    }
}

} // namespace
