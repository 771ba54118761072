#include "common/code/ui/BFFontMgr.h"

#include "common/code/core/BFB.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

// A page with the glyphs 'a' to 'c', 5, 6 and 7 pixels wide, in a 64 x 32 texture, and two fonts.
std::string MakeFontFile(std::uint16_t limit)
{
    std::ostringstream out;
    const auto put = [&out](auto... values) { (WriteBytes(out, std::uint16_t(values)), ...); };
    BFString("Fonts").WriteBin(out);
    put(0, 0, 1, 0);
    BFString("text").WriteBin(out);
    BFString("page.bfb").WriteBin(out);
    put(0, 10, 0, 0, 3, 1, 0, 0, 0, 0);
    WriteBytes(out, std::array{64.0f, 32.0f});
    put(0, 0, 'a', 0, 0, 0, limit);
    for (const int width : {5, 6, 7}) {
        WriteBytes(out, std::array<std::uint8_t, 2>{0, std::uint8_t(width)});
        put(16, 8, 16 + width, 18);
    }
    put(2, 0);
    for (const bool isFixed : {false, true}) {
        BFString("text").WriteBin(out);
        put(8, 12, 3, 1);
        out.put(char(isFixed));
        WriteBytes(out, std::array{1.0f, 1.0f});
    }
    return out.str();
}

class BFFontMgrTest : public testing::Test {
protected:
    static constexpr std::size_t kProportional = 0, kFixed = 1;

    void Load(std::uint16_t limit = 100)
    {
        std::istringstream in(MakeFontFile(limit));
        mFonts.LoadFontFile(in);
        ASSERT_TRUE(in);
    }
    std::size_t CountDrawn()
    {
        mFonts.FlushText();
        return mTest.renderer.Take().size();
    }

    TestInterface mTest;
    BFFontMgr& mFonts = *BFFontMgr::Get();
};

TEST_F(BFFontMgrTest, MeasuresText)
{
    Load();
    const struct {
        std::size_t font;
        const char* text;
        int width;
    } kCases[] = {{kProportional, "abc", 20}, {kProportional, "a b", 16}, {kProportional, "", 0},
                  {kProportional, "?", 5},    {kFixed, "hello", 40},      {7, "abc", 0}};
    for (const auto& c : kCases) {
        EXPECT_EQ(mFonts.GetFont(c.font).GetTextWidth(c.text), c.width) << c.text;
    }
    EXPECT_EQ(mFonts.GetFont(kProportional).GetHeight(), 10);
    EXPECT_EQ(mFonts.GetFont(kFixed).GetHeight(), 12);

    std::uint16_t start = 0;
    EXPECT_EQ(mFonts.FitText("abcabcabc", kProportional, 24, start), "abc"); // one character fewer than fits
    EXPECT_EQ(mFonts.FitText("abcabcabc", kProportional, 12, start), "abcabc");
    EXPECT_EQ(start, 9);
}

TEST_F(BFFontMgrTest, DrawsVisibleCharactersInPlace)
{
    Load();
    mFonts.DrawTextAt("a c", 64, 48, {1, 0.5f, 0, 1}, mFonts.GetFont(kProportional));
    mFonts.FlushText();
    const std::vector<QuadRenderer::Quad> drawn = mTest.renderer.Take();
    ASSERT_EQ(drawn.size(), 2u);
    const auto& [screen, texture, first, second] = drawn[1];
    EXPECT_NEAR(screen.left * 640, 64 + 5 + 1 + 3 - 0.5f, 0.01f);
    EXPECT_NEAR(screen.right * 640, 64 + 5 + 1 + 3 + 7 - 0.5f, 0.01f);
    EXPECT_NEAR(screen.top * 480, 47.5f, 0.01f);
    EXPECT_NEAR(screen.bottom * 480, 57.5f, 0.01f);
    EXPECT_NEAR(texture.left * 64, 16, 0.01f);
    EXPECT_NEAR(texture.bottom * 32, 18, 0.02f);
    EXPECT_EQ(first, 0xFFFF8000);
    EXPECT_EQ(second, 0xFFFF8000);
    EXPECT_EQ(CountDrawn(), 0u); // already drawn
}

TEST_F(BFFontMgrTest, DrawsNothingBeyondScreenClipWidthAndLimit)
{
    Load(8);
    const auto draw = [this](const char* text, float x, std::uint16_t clip) {
        mFonts.DrawTextWithFont(text, x, 0.5f, {}, kFixed, {.clipWidth = clip});
    };
    draw("abc", 1.01f, 0);
    draw("abc", -0.1f, 0);
    EXPECT_EQ(CountDrawn(), 0u);
    draw("abcabc", 0, 24); // the third character reaches the edge
    EXPECT_EQ(CountDrawn(), 2u);
    draw("abcab", 0, 0);
    mTest.log.Take();
    draw("abcab", 0, 0);
    EXPECT_THAT(mTest.log.Take(), HasSubstr("exceeded the max number of characters"));
    EXPECT_EQ(CountDrawn(), 8u);
}

TEST_F(BFFontMgrTest, AccentsOnCapitalsAreNotCutOff)
{
    TestInterface::CopySampleData();
    mFonts.LoadFontFile("data/shell/font.bfres");
    BFB page;
    ASSERT_TRUE(page.LoadFile("data/shell/fonts/page_normal.bfb"));
    const auto width = float(page.GetWidth()), height = float(page.GetHeight());
    const auto getInk = [&](char letter) {
        const BFArea area = mFonts.GetFont(1).GetGlyphRect(letter);
        int ink = 0;
        for (auto y = std::uint32_t(area.top * height); y < std::uint32_t(area.bottom * height); ++y) {
            for (auto x = std::uint32_t(area.left * width); x < std::uint32_t(area.right * width); ++x) {
                ink += page.GetPixel(x, y).alpha;
            }
        }
        return ink;
    };
    EXPECT_GT(getInk('\xC9') - getInk('E'), (getInk('\xE9') - getInk('e')) / 2); // e acute
    EXPECT_GT(getInk('\xC0') - getInk('A'), (getInk('\xE0') - getInk('a')) / 2); // a grave
}

} // namespace
