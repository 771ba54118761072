#include "code/shell/ShellHelpers.h"

#include "common/code/ui/TestWidgets.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(ShellHelpers, RatingTextIsAtLeastSixStarsWide)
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

TEST_F(WidgetTest, EveryComponentKindIsRegistered)
{
    constexpr int kHighest = 130;
    for (int kind = 0; kind <= kHighest; ++kind) {
        EXPECT_TRUE(BFCreateComponent(std::uint8_t(kind))) << kind;
    }
}

TEST_F(WidgetTest, PageWithMissingPartsFailsToLoad)
{
    constexpr std::uint8_t kPictures = 44;
    for (const std::size_t parts : {2, 3}) {
        const TestRecord page = {.kind = kPictures, .children = std::vector<TestRecord>(parts)};
        std::istringstream in(TestRecord{.kind = 1, .children = {page}}.GetBytes());
        BFRef<BFContainer>::Take(new BFContainer)->Read(in);
        EXPECT_EQ(bool(in), parts == 3);
    }
}

} // namespace
