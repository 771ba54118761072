#include "common/code/ui/BFPagedList.h"

#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

TEST_F(WidgetTest, PagedListFollowsItsButtons)
{
    std::vector<TestRecord> parts = {TestButton("PREV"), TestButton("NEXT"), TestButton("1"), TestButton("2"),
                                     TestLabel("HIGHLIGHT")};
    parts[3].at.y = 20;
    auto& list =
        Load<BFPagedList>({.kind = 6, .name = "list", .after = ToBytes(std::uint16_t(2)), .children = parts});
    list.SetFirstRow(2);
    for (const char* const text : {"b", "c"}) {
        list.AddItem(text, std::uint32_t(text[0]));
    }
    list.AddItem("a", 'a', true);
    list.Refill(false);
    const struct {
        const char* button;
        char item;
        std::vector<std::string> heard;
    } kCases[] = {
        {"NEXT", 'b', {"1022 2"}}, {"NEXT", 'c', {"1022 2"}}, {"NEXT", 'c', {"1026 8"}},
        {"1", 'b', {"1022 1"}},    {"PREV", 'a', {"1022 1"}}, {"PREV", 'a', {"1026 9"}},
    };
    for (const auto& c : kCases) {
        Click(*list.FindChildByName(c.button));
        EXPECT_EQ(list.GetItemValue(list.GetSelectedItem()), std::uint32_t(c.item));
        EXPECT_EQ(mOwner->Take(), c.heard);
        const bool isFirstRow = c.heard[0].back() != '2' && c.heard[0].back() != '8';
        EXPECT_EQ(list.FindChildByName("HIGHLIGHT")->GetRelativePosition().y, isFirstRow ? 0 : 20);
    }
    list.Select(2);
    list.Select(1); // on the same page
    EXPECT_EQ(list.FindChildByName("HIGHLIGHT")->GetRelativePosition().y, 0);
    list.Clear();
    list.AddItem("d", 'd');
    list.Refill(false);
    EXPECT_FALSE(list.FindChildByName("2")->IsEnabled());
}

} // namespace
