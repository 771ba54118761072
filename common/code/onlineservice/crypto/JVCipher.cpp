/*
 * Encrypts and decrypts buffers in two ways: with Blowfish on blocks of 8 bytes plus a length
 * trailer, or by shuffling the bytes and masking each by its position. A caller can pass a null
 * output first to learn the size, then call again with a buffer. Both directions of the shuffle
 * compute the same order from the byte count alone, and differ only in whether it indexes the
 * input or the output.
 */
#include "common/code/onlineservice/crypto/JVCipher.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr std::size_t kBlockSize = 8;
constexpr std::uint8_t kScrambleOffset = 90; // the service uses the same

// The bytes fill a square along its diagonals, each from its lowest row upwards, and are sent row by row.
// Returns the original index of each byte sent.
std::vector<std::uint32_t> GetScrambledOrder(std::size_t count)
{
    std::size_t side = 0;
    while (side * side < count) {
        ++side;
    }
    constexpr std::uint32_t kEmpty = ~0U;
    std::vector<std::uint32_t> square(side * side, kEmpty);
    std::uint32_t next = 0;
    for (std::size_t diagonal = 0; next < count; ++diagonal) {
        // The column is diagonal - row, so past the first side diagonals the upper rows are left
        // out to keep it below side. For 5 bytes, side is 3 and the rows become (0, 2, empty), (1,
        // 4, empty), (3, empty, empty), which gives the order 0, 2, 1, 4, 3.
        const std::size_t lowest = std::min(diagonal, side - 1);
        for (std::size_t row = lowest + 1; row-- > diagonal - lowest && next < count;) {
            square[row * side + diagonal - row] = next++;
        }
    }
    std::erase(square, kEmpty);
    return square;
}

std::byte Mask(std::byte byte, std::size_t index)
{
    // The sum wraps at 256, so index 166 gives a mask of 0. A second XOR with the same index
    // restores the byte, so both directions must pass the original index, not the position in the
    // sent data.
    return byte ^ std::byte(index + kScrambleOffset);
}

template <class Operation> void ForEachBlock(std::span<std::byte> bytes, Operation operation)
{
    // The size must be a multiple of kBlockSize, or the last step would run past the end. Both
    // callers ensure this.
    for (; !bytes.empty(); bytes = bytes.subspan(kBlockSize)) {
        std::uint32_t words[2];
        // Copying avoids any demand on the alignment of the caller's buffer.
        std::memcpy(words, bytes.data(), kBlockSize);
        operation(words);
        std::memcpy(bytes.data(), words, kBlockSize);
    }
}

} // namespace

bool JVBlowfishCipher::SetKey(std::span<const std::byte> key)
{
    // An empty key also drops the previous one.
    mKey = key.empty() ? nullptr : std::make_unique<crypto::Blowfish>(key);
    return mKey != nullptr;
}

bool JVBlowfishCipher::Encrypt(std::span<const std::byte> input, std::byte* output,
                               std::uint32_t& length) const
{
    if (!mKey || input.size() > 0xFFFF) {
        length = 0;
        return false;
    }
    const std::size_t padded = (input.size() + kBlockSize - 1) / kBlockSize * kBlockSize;
    // Must be worked out before length, which holds the room on entry, is overwritten with the
    // size needed. For 9 bytes, padded is 16 and the result takes 18.
    const bool hasRoom = output && length >= padded + 2;
    length = std::uint32_t(padded + 2);
    if (!hasRoom) {
        return false;
    }
    std::fill(std::ranges::copy(input, output).out, output + padded, std::byte(0));
    ForEachBlock({output, padded}, [this](std::uint32_t(&words)[2]) { mKey->Encrypt(words); });
    output[padded] = std::byte(input.size());
    output[padded + 1] = std::byte(input.size() >> 8);
    return true;
}

bool JVBlowfishCipher::Decrypt(std::span<const std::byte> input, std::byte* output,
                               std::uint32_t& length) const
{
    if (!mKey || input.size() < 2 || (input.size() - 2) % kBlockSize != 0) {
        return false;
    }
    const std::size_t padded = input.size() - 2;
    // The trailer has the low byte first. Input that fails the checks up to here leaves length as
    // it was.
    const std::size_t plain = std::size_t(input[padded]) | std::size_t(input[padded + 1]) << 8;
    if (plain > padded) {
        return false;
    }
    const bool hasRoom = output && length >= plain;
    length = std::uint32_t(plain);
    if (!hasRoom) {
        return false;
    }
    // Decrypting a copy keeps the input intact and lets the output be as short as the plain data,
    // without room for the padding.
    std::vector<std::byte> blocks(input.begin(), input.end() - 2);
    ForEachBlock(blocks, [this](std::uint32_t(&words)[2]) { mKey->Decrypt(words); });
    std::copy_n(blocks.begin(), plain, output);
    return true;
}

bool JVScrambleCipher::Encrypt(std::span<const std::byte> input, std::byte* output,
                               std::uint32_t& length) const
{
    // Unlike with Blowfish, a buffer that is too long is refused as well.
    const bool fits = output && length == input.size();
    length = std::uint32_t(input.size());
    if (fits) {
        for (const std::uint32_t index : GetScrambledOrder(input.size())) {
            *output++ = Mask(input[index], index);
        }
    }
    return fits;
}

bool JVScrambleCipher::Decrypt(std::span<const std::byte> input, std::byte* output,
                               std::uint32_t& length) const
{
    const bool fits = output && length == input.size();
    length = std::uint32_t(input.size());
    if (fits) {
        auto next = input.begin();
        for (const std::uint32_t index : GetScrambledOrder(input.size())) {
            output[index] = Mask(*next++, index);
        }
    }
    return fits;
}
