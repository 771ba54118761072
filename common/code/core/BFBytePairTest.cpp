/*
 * Compares compressed bytes with fixed results, then expands random and damaged data. The random
 * generators keep their default seed, so each run sees the same inputs and a failure can be
 * repeated.
 */
#include "common/code/core/BFBytePair.h"

#include <gmock/gmock.h>
#include <random>
#include <string_view>

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes ToBytes(std::string_view text)
{
    return Bytes(text.begin(), text.end());
}

// The room limits the output; the result is cut to the number of bytes reported as written.
Bytes Expand(const Bytes& packed, std::size_t room)
{
    Bytes output(room);
    output.resize(BytePairExpand(packed, output));
    return output;
}

TEST(BFBytePair, MatchesThePublishedFormat)
{
    const std::pair<const char*, Bytes> kCases[] = {
        {"abc", {254, 127, 254, 255, 0, 3, 'a', 'b', 'c'}},
        // 255 stands for "ab", 254 for two of them.
        {"abababab", {254, 127, 253, 255, 255, 0, 'a', 'b', 0, 2, 254, 254}},
        {"", {}},
    };
    for (const auto& [text, packed] : kCases) {
        EXPECT_EQ(BytePairCompress(ToBytes(text)), packed) << text;
    }
}

TEST(BFBytePair, ExpandsToTheOriginal)
{
    std::mt19937 random;
    // 4096 just fills a block, while 10000 needs several.
    for (const std::size_t length : {1u, 33u, 4096u, 10000u}) {
        // A single value gives one long run of zeros, which reaches the cap on pair counts; 256
        // values may exceed what one block accepts.
        for (const unsigned values : {1u, 2u, 7u, 60u, 256u}) {
            Bytes input(length);
            // Multiplying before the second remainder favours some values, so that pairs repeat
            // more often.
            std::ranges::generate(input, [&] { return std::uint8_t(random() % values * random() % values); });
            const Bytes packed = BytePairCompress(input);
            // The spare room would reveal extra bytes at the end.
            EXPECT_EQ(Expand(packed, length + 10), input) << length << ' ' << values;
            // With too little room, the output must be a correct beginning.
            EXPECT_EQ(Expand(packed, length / 2), Bytes(input.begin(), input.begin() + long(length / 2)));
        }
    }
}

TEST(BFBytePair, DamagedInputTerminates)
{
    // 0 stands for "0, 0" and 1 for "1, a": expanding 0 never yields a byte, expanding 1 never ends.
    Expand({0, 1, 0, 254, 130, 254, 255, 0, 1, 0}, 100);
    std::mt19937 random;
    const Bytes whole = BytePairCompress(ToBytes("abababab cdcdcdcd abcdabcd abcdabcd"));
    for (int round = 0; round < 3000; ++round) {
        Bytes input = whole;
        for (int i = 0; i < 4; ++i) {
            input[random() % input.size()] = std::uint8_t(random());
        }
        // Cuts the input anywhere, from nothing left to the full length, so it can end inside a
        // table, a size or the packed bytes.
        input.resize(random() % (input.size() + 1));
        EXPECT_LE(Expand(input, 500).size(), 500u);
    }
}

} // namespace
