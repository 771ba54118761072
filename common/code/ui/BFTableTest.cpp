#include "common/code/ui/BFTable.h"

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFCellIcon.h"
#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

TestRecord TestScrollBar()
{
    std::vector<TestRecord> parts = {TestButton("prev"), TestButton("next"), TestButton("thumb")};
    parts[1].at = {0, 110};
    parts[2].at = {0, 10}; // it can travel 90 pixels
    return {.kind = 9,
            .name = "scrollbar",
            .width = 40,
            .height = 120,
            .after = ToBytes(std::uint16_t(1), std::uint16_t(1)),
            .children = parts};
}

// A table with three rows, two columns and a scroll bar.
class BFTableTest : public WidgetTest {
protected:
    BFTable& LoadTable(bool isSortable, bool hasHeads = true)
    {
        std::vector<TestRecord> parts = {TestScrollBar()};
        if (hasHeads) {
            parts.insert(parts.begin(), {TestButton("ColName"), TestButton("ColSize")});
        }
        for (const char* const name : {"Row0", "Row1", "Row2"}) {
            parts.push_back(TestLabel(name));
        }
        return Load<BFTable>({.kind = 8, .name = "table", .after = ToBytes(isSortable), .children = parts});
    }
    static void Fill(BFTable& table, std::initializer_list<std::pair<const char*, const char*>> rows)
    {
        table.ClearRows();
        for (const auto& [name, size] : rows) {
            table.AddRow(std::uint32_t(name[0])).cells = {name, size};
        }
        table.Refill(false);
    }
    static std::string GetTexts(const BFTable& table) // lists the visible rows; the selected one has a star
    {
        std::string texts;
        for (const char* const name : {"Row0", "Row1", "Row2"}) {
            const auto& row = dynamic_cast<const BFTextComponent&>(*table.FindChildByName(name));
            if (row.IsVisible()) {
                texts += std::string(texts.empty() ? "" : " ") +
                         (row.GetState() == BFButton::kSelectedState ? "*" : "") +
                         std::string(row.GetText().View().substr(0, 1));
            }
        }
        return texts;
    }
};

TEST_F(BFTableTest, ClickOnAColumnHeadSorts)
{
    BFTable& table = LoadTable(true);
    table.SetNumeric(1, true);
    Fill(table, {{"b", "9"}, {"C", "10"}, {"a", "9"}});
    EXPECT_EQ(GetTexts(table), "*a b C"); // sorted by the first column by default
    const struct {
        const char *head, *texts;
    } kClicks[] = {
        {"ColName", "C b *a"}, {"ColSize", "b *a C"}, {"ColSize", "C b *a"}, {"ColName", "*a b C"}};
    for (const auto& [head, texts] : kClicks) {
        Click(*table.FindChildByName(head));
        EXPECT_EQ(GetTexts(table), texts) << head;
    }
    Click(*table.FindChildByName("ColSize"));
    Fill(table, {{"z", "2"}, {"x", "1"}}); // the player's order is kept
    EXPECT_EQ(GetTexts(table), "*x z");
    BFTable& fixed = LoadTable(false);
    Fill(fixed, {{"b", ""}, {"a", ""}});
    Click(*fixed.FindChildByName("ColName"));
    EXPECT_EQ(GetTexts(fixed), "*b a");
    BFTable& plain = LoadTable(true, false);
    Fill(plain, {{"b", ""}, {"a", ""}});
    EXPECT_EQ(GetTexts(plain), "*b a") << "it can't be sorted without column heads";
}

TEST_F(BFTableTest, SelectionBeforeTheFirstRefillIsKept)
{
    BFTable& table = LoadTable(true);
    for (const char* const name : {"c", "b", "a"}) {
        table.AddRow(std::uint32_t(name[0])).cells = {name, ""};
    }
    table.SelectKey('c');
    table.Refill(false);
    EXPECT_EQ(GetTexts(table), "a b *c");
}

TEST_F(BFTableTest, WheelAndScrollBarMoveTheSelection)
{
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}, {"e", ""}});
    const BFComponent& bar = *table.FindChildByName("scrollbar");
    BFComponent& thumb = *bar.FindChildByName("thumb");
    const struct {
        std::int32_t steps;
        const char* texts;
        int thumb;
    } kCases[] = {
        {1, "a *b c", 28}, {2, "b c *d", 64}, {9, "c d *e", 100}, {-1, "c *d e", 64}, {-9, "*a b c", 10}};
    for (const auto& c : kCases) {
        Send(table, kMsgUiScrollStep, c.steps);
        EXPECT_EQ(GetTexts(table), c.texts);
        EXPECT_EQ(thumb.GetRelativePosition().y, c.thumb);
        EXPECT_EQ(bar.FindChildByName("prev")->IsEnabled(), GetTexts(table)[0] != '*');
    }
    Click(*bar.FindChildByName("next"));
    EXPECT_EQ(GetTexts(table), "a *b c");
    thumb.MoveRelativeBy(0, 40); // dragged
    EXPECT_EQ(GetTexts(table), "b c *d");
    EXPECT_EQ(thumb.GetRelativePosition().y, 68);
    thumb.MoveRelativeBy(0, 400);
    EXPECT_EQ(GetTexts(table), "c d *e");
    EXPECT_EQ(thumb.GetRelativePosition().y, 100);
}

TEST_F(BFTableTest, ScrollBarWorksWithMoreRowsThanPixels)
{
    BFTable& table = LoadTable(false);
    for (std::uint32_t i = 0; i < 1000; ++i) {
        table.AddRow(i);
    }
    table.Refill(false);
    table.FindChildByName("scrollbar")->FindChildByName("thumb")->MoveRelativeBy(0, 45);
    EXPECT_EQ(table.GetSelectedItem(), 500);
}

TEST_F(BFTableTest, ClickedRowIsSelectedAndReported)
{
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}});
    Click(*table.FindChildByName("Row1"));
    EXPECT_EQ(GetTexts(table), "a *b");
    EXPECT_THAT(mOwner->Take(), ElementsAre("1022 Row1"));
    EXPECT_EQ(table.GetRow(table.GetSelectedItem())->key, 'b');
}

TEST_F(BFTableTest, HighlightsTheRowBelowThePointer)
{
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}, {"c", ""}});
    BFComponent& row = *table.FindChildByName("Row1");
    table.SetFocusedChild(&row);
    table.Refill(false); // the row may show another item now
    EXPECT_EQ(row.GetState(), BFButton::kHighlightedState);
    table.SetFocusedChild(nullptr);
    EXPECT_EQ(row.GetState(), BFButton::kNormalState);
}

TEST_F(BFTableTest, UpAndDownClickTheNextRow)
{
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}});
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(table.OnArrowKey(kArrowDown));
    }
    EXPECT_EQ(GetTexts(table), "b c *d");
    EXPECT_THAT(mOwner->Take(), ElementsAre("1022 Row1", "1022 Row2", "1022 Row2"));
    EXPECT_FALSE(table.OnArrowKey(kArrowDown) || table.OnArrowKey(kArrowLeft)); // the focus leaves the table
    EXPECT_TRUE(table.OnArrowKey(kArrowUp));
}

TEST_F(BFTableTest, SelectsByKey)
{
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}});
    const std::pair<char, const char*> kCases[] = {{'b', "a *b c"}, {'d', "b c *d"}, {'x', "a b c"}};
    for (const auto& [key, texts] : kCases) {
        table.SelectKey(std::uint32_t(key));
        table.Refill(false);
        EXPECT_EQ(GetTexts(table), texts);
    }
}

TEST_F(BFTableTest, KeepsItsScrollPositionWhenRefilled)
{
    BFTable& table = LoadTable(false);
    const struct {
        char selected;
        int first;
        const char* texts;
    } kCases[] = {
        {'c', 1, "b *c d"}, {'c', 2, "*c d e"}, {'c', 9, "*c d e"}, {'a', 2, "*a b c"}, {'e', 0, "c d *e"}};
    for (const auto& c : kCases) {
        Fill(table, {{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}, {"e", ""}});
        table.SelectKey(std::uint32_t(c.selected));
        table.ScrollTo(c.first);
        table.Refill(false);
        EXPECT_EQ(GetTexts(table), c.texts);
    }
}

TEST_F(BFTableTest, RequestsMorePagesAtItsEnds)
{
    TestListener listener({kMsgUiCommand});
    BFTable& table = LoadTable(false);
    Fill(table, {{"a", ""}, {"b", ""}});
    const BFComponent& bar = *table.FindChildByName("scrollbar");
    Send(table, kMsgUiScrollStep, 2);
    EXPECT_THAT(listener.Take(), ElementsAre());
    EXPECT_FALSE(bar.IsVisible()) << "all rows are visible";
    table.SetMoreRows(true);
    for (const std::int32_t step : {1, -1, -1}) {
        Send(table, kMsgUiScrollStep, step);
    }
    EXPECT_TRUE(bar.IsVisible());
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgUiCommand, kMsgUiCommand));
}

class TestIcon : public BFCellIcon {
public:
    TestIcon() { mName = "Row"; }
    using BFCellIcon::mImageName;
};

TEST_F(BFTableTest, RowsCanShowPictures)
{
    const struct {
        std::uint32_t kind, key;
        const char* texture;
    } kCases[] = {{'D', 0, "gun.bfb"},
                  {std::uint32_t(-1), 3, "att_highcap.bfb"},
                  {std::uint32_t(-1), 0x103, "att_highcap_p.bfb"},
                  {7, 0, ""}};
    for (const auto& c : kCases) {
        BFTable table;
        auto* const icon = new TestIcon;
        table.AddChild(BFRef<BFComponent>::Take(icon));
        table.ResetImageSize();
        table.SetUserValue(c.kind);
        table.AddRow(c.key).picture = "gun.bfb";
        table.Refill(false);
        icon->UpdateScreenRect();
        EXPECT_EQ(icon->mImageName, c.texture);
    }
}

} // namespace
