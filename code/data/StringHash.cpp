/*
 * Computes hashes by mixing in one character after another, with unsigned 32-bit arithmetic that
 * wraps on overflow. An empty text gives 0, except for HashDJB, which gives 5381. Changing any
 * step changes the results for existing texts.
 */
#include "code/data/StringHash.h"

// Like their original versions, some hashes use signed characters: it matters for accented letters.

std::uint32_t HashELF(std::string_view text)
{
    std::uint32_t hash = 0;
    for (const char c : text) {
        hash = (hash << 4) + std::uint32_t(std::int8_t(c));
        // Folds the top four bits into bits 4 to 7 before the next line clears them, so results
        // stay within 28 bits.
        hash ^= (hash & 0xF0000000) >> 24;
        hash &= 0x0FFFFFFF;
    }
    return hash;
}

std::uint32_t HashAP(std::string_view text)
{
    std::uint32_t hash = 0;
    bool odd = false;
    for (const char c : text) {
        const auto character = std::uint32_t(std::int8_t(c));
        hash ^= odd ? ~((hash << 11) ^ character ^ (hash >> 5)) : (hash << 7) ^ character ^ (hash >> 3);
        odd = !odd;
    }
    return hash & 0x7FFFFFFF;
}

std::uint32_t HashSDBM(std::string_view text)
{
    std::uint32_t hash = 0;
    for (const char c : text) {
        hash = std::uint8_t(c) + hash * 65599;
    }
    return hash;
}

std::uint32_t HashDJB(std::string_view text)
{
    std::uint32_t hash = 5381;
    for (const char c : text) {
        hash = std::uint8_t(c) + hash * 33;
    }
    return hash;
}

std::uint32_t BFStringHash(std::string_view text)
{
    std::uint32_t hash = 0;
    for (const char c : text) {
        // For "ab" this gives 97 * 31 + 98 = 3105.
        hash = std::uint32_t(std::int8_t(c)) + hash * 31;
    }
    return hash;
}

std::uint32_t HashOneAtATime(std::string_view text)
{
    std::uint32_t hash = 0;
    for (const char c : text) {
        hash += std::uint32_t(std::int8_t(c));
        hash += hash << 10;
        hash ^= hash >> 6;
    }
    hash += hash << 3;
    hash ^= hash >> 11;
    return hash + (hash << 15);
}
