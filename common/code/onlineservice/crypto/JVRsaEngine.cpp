/*
 * Generates RSA keys and uses them on single blocks as long as the modulus. Encrypting frames the
 * data with a type, padding and a zero, and RunBlock raises the block to the key's exponent;
 * decrypting does the same power with the other key, then Unpack checks and strips the frame.
 * Random bytes come from a pool owned by the caller, which must go through PoolInit and enough
 * calls of PoolUpdate before it can serve key generation or PublicEncrypt.
 */
#include "common/code/onlineservice/crypto/JVRsaEngine.h"

#include "platform/crypto/BigNumber.h"

#include <algorithm>
#include <vector>

using crypto::BigNumber;

namespace {

constexpr std::uint32_t kFewestBits = 508, kMostBits = 1024;
constexpr std::size_t kFraming = 11; // two marker bytes, at least eight of padding, a zero
// The second byte of a block, which tells the two directions apart, so that a signed block isn't
// accepted as an encrypted one.
enum BlockType : std::uint8_t { kSigned = 1, kEncrypted = 2 };

std::array<std::byte, 16> HashMd5(std::span<const std::byte> bytes)
{
    std::array<std::byte, 16> digest;
    crypto::Digest md5(crypto::Digest::Md5);
    md5.Update(bytes);
    md5.Final(digest);
    return digest;
}

// Hands out the MD5 digest of the state, 16 bytes at a time, and changes the state after each
// digest. Unused bytes stay in the pool for the next call.
void Draw(JVRandomPool& pool, std::span<std::byte> bytes)
{
    while (!bytes.empty()) {
        if (pool.available == 0) {
            pool.output = HashMd5(pool.state);
            pool.available = 16;
            // Carries to the next byte only after one that was 0, so it isn't quite a counter.
            for (std::size_t i = pool.state.size(); i-- > 0;) {
                // A state ending in 05 00 becomes 06 01, while 05 FF becomes 05 00. Changing this
                // would change all later output for a given seed.
                const bool wasZero = pool.state[i] == std::byte(0);
                pool.state[i] = std::byte(int(pool.state[i]) + 1);
                if (!wasZero) {
                    break;
                }
            }
        }
        const std::size_t count = std::min<std::size_t>(bytes.size(), pool.available);
        // The unused bytes are the last ones: with 11 available, copying starts at index 5.
        std::copy_n(pool.output.end() - pool.available, count, bytes.begin());
        pool.available -= std::uint32_t(count);
        bytes = bytes.subspan(count);
    }
}

// The first prime from start on, in the highest quarter of all numbers of this width, so that the product of
// two such primes has exactly the wanted length.
BigNumber FindPrime(const BigNumber& start, int width, const BigNumber& exponent)
{
    const BigNumber quarter = BigNumber::PowerOfTwo(width - 2);
    const BigNumber limit = BigNumber::PowerOfTwo(width) - 2;
    BigNumber candidate = quarter * 3 + start % quarter;
    if (candidate % 2 == 0) {
        candidate = candidate + 1;
    }
    // The exponent must not divide candidate - 1, or it would have no inverse in GenerateKeys.
    // With 3, the prime 7 is skipped because 6 is a multiple of 3, but 11 will do.
    while (!candidate.IsPrime() || (candidate - 1) % exponent == 0) { // both exponents are primes
        // Wraps within the highest quarter and keeps the candidate odd. With width 4, quarter is 4
        // and limit 14, so 15 goes to 11 and then to 13, the first odd number from 12 on.
        if (candidate > limit) {
            candidate = candidate - quarter;
        }
        candidate = candidate + 2;
    }
    return candidate;
}

template <class Key> std::size_t GetLength(const Key& key)
{
    // For example, 508 bits take 64 bytes. An unsupported length gives 0, which HasRoom refuses.
    return key.bits >= kFewestBits && key.bits <= kMostBits ? (key.bits + 7) / 8 : 0;
}

// Whether there is an output buffer of the right length. Sets length to what is needed.
bool HasRoom(const std::byte* output, std::uint32_t& length, std::size_t needed)
{
    const bool hasRoom = output && length == needed && needed != 0;
    length = std::uint32_t(needed);
    return hasRoom;
}

bool RunBlock(std::span<const std::byte> input, std::span<std::byte> output, const BigNumber& exponent,
              const BigNumber& modulus)
{
    const BigNumber number(input);
    // The power is taken modulo the modulus, so a larger number couldn't be recovered and is
    // refused.
    return number < modulus && number.Power(exponent, modulus).Write(output);
}

bool Unpack(std::span<const std::byte> block, BlockType type, std::byte* output, std::uint32_t& length)
{
    if (block[0] != std::byte(0) || block[1] != std::byte(type)) {
        return false;
    }
    const auto padding = block.subspan(2);
    // Signed blocks are padded with 0xFF alone, so the first other byte must be the zero.
    // Encrypted ones have random padding that ends at the first zero.
    const auto end = type == kSigned
                         ? std::ranges::find_if_not(padding, [](std::byte b) { return b == std::byte(0xFF); })
                         : std::ranges::find(padding, std::byte(0));
    if (end == padding.end() || *end != std::byte(0)) {
        return false;
    }
    length = std::uint32_t(padding.end() - end - 1);
    // Ensures at least eight bytes of padding. In a block of 64, a zero at index 10 leaves 53
    // bytes of data, which is allowed, but one at index 9 leaves 54 and is refused.
    if (length + kFraming > block.size()) {
        return false;
    }
    std::copy(end + 1, padding.end(), output);
    return true;
}

} // namespace

bool JVRsaEngine::GenerateKeys(JVRsaPublicKey& publicKey, JVRsaPrivateKey& privateKey,
                               const JVRsaKeyRequest& request, JVRandomPool& pool) const
{
    if (request.bits < kFewestBits || request.bits > kMostBits || pool.bytesNeeded > 0) {
        return false;
    }
    // Half the modulus in 32-bit words, rounded up: 512 bits give 16 words, so 8 for each prime,
    // or 32 bytes.
    const std::size_t words = ((request.bits + 31) / 32 + 1) / 2;
    std::vector<std::byte> startP(words * 4), startQ(words * 4);
    Draw(pool, startP);
    Draw(pool, startQ);
    const BigNumber e(request.useF4 ? 65537 : 3);
    // For an odd number of bits, p gets the extra one: 509 is split into 255 and 254.
    BigNumber p = FindPrime(BigNumber(startP), int(request.bits + 1) / 2, e);
    BigNumber q = FindPrime(BigNumber(startQ), int(request.bits) / 2, e);
    // The primes can be found again from these starting values.
    crypto::Wipe(startP);
    crypto::Wipe(startQ);
    // The larger prime comes first, as the coefficient below is the inverse of q modulo p.
    if (p < q) {
        std::swap(p, q);
    }
    const BigNumber n = p * q;
    const BigNumber d = e.Inverse((p - 1) * (q - 1));

    publicKey.bits = privateKey.bits = request.bits;
    return n.Write(publicKey.modulus) && e.Write(publicKey.exponent) && n.Write(privateKey.modulus) &&
           e.Write(privateKey.publicExponent) && d.Write(privateKey.exponent) && p.Write(privateKey.primeP) &&
           q.Write(privateKey.primeQ) && (d % (p - 1)).Write(privateKey.exponentP) &&
           (d % (q - 1)).Write(privateKey.exponentQ) && q.Inverse(p).Write(privateKey.coefficient);
}

bool JVRsaEngine::PublicEncrypt(Bytes input, std::byte* output, std::uint32_t& length,
                                const JVRsaPublicKey& key, JVRandomPool& pool) const
{
    const std::size_t size = GetLength(key);
    // HasRoom comes first so that length is set even if another condition fails.
    if (!HasRoom(output, length, size) || input.size() + kFraming > size || pool.bytesNeeded > 0) {
        return false;
    }
    std::vector<std::byte> block(size);
    block[1] = std::byte(kEncrypted);
    // With 53 bytes in a block of 64, this covers 8 bytes. The byte after them keeps its initial 0
    // and separates the padding from the data. Each padding byte starts as 0, so at least one draw
    // is made for it.
    for (std::byte& padding : std::span(block).subspan(2, size - input.size() - 3)) {
        while (padding == std::byte(0)) { // a zero would end the padding
            Draw(pool, {&padding, 1});
        }
    }
    std::ranges::copy(input, block.end() - std::ptrdiff_t(input.size()));
    return RunBlock(block, {output, size}, BigNumber(key.exponent), BigNumber(key.modulus));
}

bool JVRsaEngine::PrivateEncrypt(Bytes input, std::byte* output, std::uint32_t& length,
                                 const JVRsaPrivateKey& key) const
{
    const std::size_t size = GetLength(key);
    if (!HasRoom(output, length, size) || input.size() + kFraming > size) {
        return false;
    }
    std::vector<std::byte> block(size, std::byte(0xFF));
    // The leading zero keeps the block's number below the modulus, whose highest bit lies in the
    // first byte.
    block[0] = std::byte(0);
    block[1] = std::byte(kSigned);
    block[size - input.size() - 1] = std::byte(0);
    std::ranges::copy(input, block.end() - std::ptrdiff_t(input.size()));
    return RunBlock(block, {output, size}, BigNumber(key.exponent), BigNumber(key.modulus));
}

bool JVRsaEngine::PublicDecrypt(Bytes input, std::byte* output, std::uint32_t& length,
                                const JVRsaPublicKey& key) const
{
    const std::size_t size = GetLength(key);
    std::vector<std::byte> block(size);
    // The order matters: HasRoom refuses a size of 0 before Unpack reads the first two bytes. It
    // also demands a full block of output, so the shorter data is sure to fit.
    return HasRoom(output, length, size) && input.size() <= size &&
           RunBlock(input, block, BigNumber(key.exponent), BigNumber(key.modulus)) &&
           Unpack(block, kSigned, output, length);
}

bool JVRsaEngine::PrivateDecrypt(Bytes input, std::byte* output, std::uint32_t& length,
                                 const JVRsaPrivateKey& key) const
{
    const std::size_t size = GetLength(key);
    std::vector<std::byte> block(size);
    return HasRoom(output, length, size) && input.size() <= size &&
           RunBlock(input, block, BigNumber(key.exponent), BigNumber(key.modulus)) &&
           Unpack(block, kEncrypted, output, length);
}

void JVRsaEngine::PoolInit(JVRandomPool& pool) const
{
    pool = {};
    pool.bytesNeeded = 256;
}

void JVRsaEngine::PoolUpdate(JVRandomPool& pool, Bytes block) const
{
    const std::array<std::byte, 16> digest = HashMd5(block);
    // Adds the digest to the state as one 128-bit number with the high byte first, dropping the
    // final carry. For example, 0xF0 + 0x20 stores 0x10 and carries 1.
    int carry = 0;
    for (std::size_t i = digest.size(); i-- > 0; carry >>= 8) {
        carry += int(pool.state[i]) + int(digest[i]);
        pool.state[i] = std::byte(carry);
    }
    // The minimum stops the unsigned count at 0: with 156 needed, a block of 200 bytes leaves
    // none.
    pool.bytesNeeded -= std::min(pool.bytesNeeded, std::uint32_t(block.size()));
}

void JVRsaEngine::PoolFinal(JVRandomPool& pool) const
{
    // Overwrites the whole structure as raw bytes, so it must hold nothing but plain data.
    // PoolInit has to come before any further use.
    crypto::Wipe(std::as_writable_bytes(std::span(&pool, 1)));
}
