#include "code/shell/ShellHelpers.h"

#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(ShellHelpers, RatingTextKeepsSixPlaces)
{
    EXPECT_EQ(RatingText(0), std::string(12, ' '));
    EXPECT_EQ(RatingText(3), "\x86\x86\x86      ");
    EXPECT_EQ(RatingText(7), std::string(7, '\x86'));
}

TEST(ShellHelpers, FoldersAreNotDeletedAsFiles)
{
    const TestFolder folder;
    TestFolder::Write("saves/one.sav", "1");
    EXPECT_FALSE(DeleteFileAtPath("saves"));
    EXPECT_TRUE(DeleteFileAtPath("SAVES/one.sav"));
    EXPECT_FALSE(DeleteFileAtPath("saves/one.sav"));
}

} // namespace
