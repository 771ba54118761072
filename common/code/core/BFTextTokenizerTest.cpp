#include "common/code/core/BFTextTokenizer.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(BFTextTokenizer, SplitsWords)
{
    const std::pair<const char*, const char*> kCases[] = {
        {"NAME \"My mod\"\r\n\tVERSION 1/2//x\n", "[NAME][My mod][VERSION][1/2//x]"},
        {"a // b \"c\"\nd", "[a][d]"},
        {"a /* b\nc\nd */e /*/ f */ g", "[a][e][g]"},
        {"a /* b\nc", "[a]"},
        {"\"\" \"open // x\nb", "[][open // x][b]"},
        {" \n\n", ""},
    };
    for (const auto& [text, words] : kCases) {
        std::istringstream in(text);
        BFTextTokenizer tokenizer(in);
        std::string read;
        for (BFString word; tokenizer.NextWord(word);) {
            read += "[" + std::string(word.View()) + "]";
            tokenizer.StepBack();
            EXPECT_TRUE(tokenizer.NextWord());
            EXPECT_EQ(tokenizer.GetWord(), word);
        }
        EXPECT_EQ(read, words);
        EXPECT_FALSE(tokenizer.NextWord());
        tokenizer.StepBack();
        EXPECT_FALSE(tokenizer.NextWord());
    }
}

} // namespace
