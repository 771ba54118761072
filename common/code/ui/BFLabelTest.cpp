#include "common/code/ui/BFLabel.h"

#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

TEST(WrapText, BreaksBetweenWordsAndAtBackquotes)
{
    const struct {
        const char* text;
        std::vector<std::string> lines;
    } kCases[] = {
        {"", {}},
        {"one two  three", {"one two", "three"}},
        {"one  two 3", {"one  two", "3"}}, // exactly as wide as a line
        {"one` two", {"one", "two"}},
        {"one ` two `` 3`", {"one", "two", "", "3"}},
        {"don`t", {"don`t"}},
        {"a verylongword b", {"a", "verylong", "word b"}},
        {"a \"b c d\"", {"a", "\"b c d\""}},
        {"a \"bcd efg hi\"", {"a \"bcd ", "efg hi\""}},
        {"a \"b ` c\"", {"a \"b", "c\""}},
    };
    BFFont font;
    std::istringstream in(TextBytes("fixed") +
                          ToBytes(std::array<std::uint16_t, 4>{8, 10, 8, 0}, '\1', 1.0f, 1.0f));
    font.Read(in);
    for (const auto& c : kCases) {
        const std::string_view text = c.text;
        std::vector<std::string> lines;
        for (const BFTextLine& line : WrapText(text, font, 8 * 8)) {
            lines.emplace_back(text.substr(line.start, line.length));
        }
        EXPECT_EQ(lines, c.lines) << text;
    }
}

class BFLabelTest : public WidgetTest {
protected:
    // Returns the position and length of each drawn line as "x;y;length", and keeps the last colour.
    std::vector<std::string> DrawText(BFLabel& label)
    {
        std::vector<std::string> lines;
        float lastRight = -1, lastTop = -1;
        int letters = 0;
        for (const auto& [screen, texture, colour, second] : Draw(label)) {
            const auto x = std::lround(screen.left * 640 + 0.5f), y = std::lround(screen.top * 480 + 0.5f);
            if (std::abs(screen.left - lastRight) > 0.001f || screen.top != lastTop) {
                lines.push_back(std::to_string(x) + ';' + std::to_string(y) + ';');
                letters = 0;
            }
            lines.back() = lines.back().substr(0, lines.back().rfind(';') + 1) + std::to_string(++letters);
            lastRight = screen.right;
            lastTop = screen.top;
            mColour = colour;
        }
        return lines;
    }
    BFLabel& LoadLabel(TestRecord record, std::uint32_t style)
    {
        record.style = style | BFLabel::kOwnsLetters;
        record.at = {100, 50};
        return Load<BFLabel>(record);
    }

    std::uint32_t mColour = 0;
};

TEST_F(BFLabelTest, PlacesTextAccordingToStyle)
{
    const struct {
        std::uint32_t style;
        const char* text;
        std::vector<std::string> lines;
    } kCases[] = {
        {0, "abc", {"103;52;3"}},
        {BFLabel::kRight | BFLabel::kBottom, "abc", {"173;78;3"}},
        {BFLabel::kCentred | BFLabel::kMiddle, "abc", {"141;67;3"}},
        {BFLabel::kShadow, "ab", {"104;53;2", "103;52;2"}},
        {BFLabel::kIsSecret, "a b", {"103;52;3"}}, // the blank is an asterisk too
        {BFLabel::kWraps, "abcdefghijkl mn", {"103;52;12", "103;62;2"}},
        {BFLabel::kWraps | BFLabel::kMiddle, "abcdefghijkl mn", {"103;62;12", "103;72;2"}},
        {BFLabel::kWraps, "a` b` c` d", {"103;52;1", "103;62;1", "103;72;1"}}, // no room for more
    };
    for (const auto& c : kCases) {
        TestRecord record = TestLabel("label", c.text);
        record.width = 100;
        record.height = 40;
        record.after.replace(record.after.size() - 54, 4, ToBytes(BFComponent::Point{3, 2}));
        EXPECT_EQ(DrawText(LoadLabel(record, c.style)), c.lines) << c.text << c.style;
    }
}

TEST_F(BFLabelTest, TabsSeparateColumns)
{
    TestRecord record = TestLabel("row", "");
    std::string columns = "\1";
    for (std::uint16_t i = 0; i < 9; ++i) {
        columns += ToBytes(std::uint16_t(50 * (i + 1)), BFComponent::kNone);
    }
    record.after.replace(0, 1, columns);
    BFLabel& label = LoadLabel(record, BFLabel::kHasColumns);
    label.SetText("ab\tc\tdef");
    EXPECT_THAT(DrawText(label), ElementsAre("100;50;2", "150;50;1", "200;50;3"));
    label.SetText("abc");
    EXPECT_THAT(DrawText(label), ElementsAre("100;50;3"));
}

TEST_F(BFLabelTest, ColourDependsOnState)
{
    BFLabel& label = LoadLabel(TestLabel("label", "a"), 0);
    const auto draw = [&] {
        DrawText(label);
        return mColour;
    };
    EXPECT_EQ(draw(), 0xFFFF0000);
    label.SetState(2);
    EXPECT_EQ(draw(), 0xFF00FF00);
    label.SetState(0);
    label.SetEnabled(false);
    EXPECT_EQ(draw(), 0xFF0000FF);
}

TEST_F(BFLabelTest, ScrollsToEveryLineAndNoFurther)
{
    TestRecord record = TestLabel("label", "1` 2` 3` 4` 5");
    record.height = 40; // shows three
    BFLabel& label = LoadLabel(record, BFLabel::kWraps | BFLabel::kScrolls);
    BFComponent up, down;
    const auto canScroll = [&] { return std::pair(up.IsEnabled(), down.IsEnabled()); };
    label.ScrollToTop(&up, &down);
    EXPECT_EQ(canScroll(), std::pair(false, true));
    label.ScrollDown(&up, &down);
    EXPECT_EQ(canScroll(), std::pair(true, true));
    for (int i = 0; i < 3; ++i) {
        label.ScrollDown(&up, &down);
        EXPECT_EQ(canScroll(), std::pair(true, false));
    }
    EXPECT_EQ(DrawText(label).size(), 3u);
    label.ScrollUp(&up, &down);
    EXPECT_EQ(canScroll(), std::pair(true, true));
    label.ScrollToBottom(&up, &down);
    EXPECT_EQ(canScroll(), std::pair(true, false));
}

} // namespace
