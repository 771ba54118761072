#include "common/code/core/BFTypeText.h"

#include "common/code/core/BFString.h"

#include <gtest/gtest.h>

namespace snd {
struct Sample;
}

TEST(BFTypeText, NamesClassesAndBuiltInTypes)
{
    EXPECT_EQ(BFTypeText(typeid(bool)), "bool");
    EXPECT_EQ(BFTypeText(typeid(const char*)), "char const *");
    EXPECT_EQ(BFTypeText(typeid(BFString)), "class BFString");
    EXPECT_EQ(BFTypeText(typeid(snd::Sample*)), "class snd::Sample *");
}
