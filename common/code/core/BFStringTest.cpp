#include "common/code/core/BFString.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(BFString, BuffersComeFromTheSizeClasses)
{
    const struct {
        std::size_t length;
        std::uint32_t capacity;
    } kCases[] = {{0, 1}, {1, 16}, {14, 16}, {15, 32}, {46, 48}, {62, 64}, {63, 65}, {100, 101}};
    for (const auto& c : kCases) {
        EXPECT_EQ(BFString(std::string(c.length, 'x')).GetCapacity(), c.capacity) << c.length;
    }
}

TEST(BFString, ChangingOneHolderLeavesTheOthers)
{
    const BFString original = "Abc Def";
    const std::pair<void (*)(BFString&), const char*> kChanges[] = {
        {[](BFString& s) { s.AppendChar('!'); }, "Abc Def!"},
        {[](BFString& s) { s.Append(s.View()); }, "Abc DefAbc Def"},
        {[](BFString& s) { s.MakeUpper(); }, "ABC DEF"},
        {[](BFString& s) { s.MakeLower(); }, "abc def"},
        {[](BFString& s) { s.SetAt(0, 'x'); }, "xbc Def"},
        {[](BFString& s) { s.SetAt(7, 'x'); }, "Abc Def"},
        {[](BFString& s) { s.Truncate(3); }, "Abc"},
        {[](BFString& s) { s.Truncate(0); }, ""},
        {[](BFString& s) { s.Crop(4, 100); }, "Def"},
        {[](BFString& s) { s.Crop(5, 5); }, "Abc Def"},
        {[](BFString& s) { s.Replace(' ', '_'); }, "Abc_Def"},
        {[](BFString& s) { s = s.View().substr(4); }, "Def"},
        {[](BFString& s) { s.Clear(); }, ""},
    };
    for (const auto& [change, expected] : kChanges) {
        BFString copy = original;
        change(copy);
        EXPECT_EQ(copy, expected);
        EXPECT_EQ(original, "Abc Def");
        BFString alone = "Abc Def";
        change(alone);
        EXPECT_EQ(alone, expected);
    }
}

TEST(BFString, TrimsBlanks)
{
    for (const auto& [text, trimmed] : {std::pair{"  ab  ", "ab"}, {"a b ", "a b"}, {"   ", ""}, {"", ""}}) {
        BFString string = text;
        string.TrimSpaces();
        EXPECT_EQ(string, trimmed);
    }
}

TEST(BFString, PiecesAreClampedToTheText)
{
    const BFString text = "abcdef";
    EXPECT_EQ(text.Mid(2, 100), "cdef");
    EXPECT_EQ(text.Mid(7, 9), "");
    EXPECT_EQ(text.MidCount(1, 2), "bc");
    EXPECT_EQ(text.Right(2), "ef");
    EXPECT_EQ(text.Right(9), "abcdef");
    EXPECT_EQ(text.From(4), "ef");
    EXPECT_FALSE(text.StartsWith(""));
    EXPECT_TRUE(text.EndsWith(""));
}

TEST(BFString, BinaryFormIsLengthAndBytes)
{
    std::stringstream stream;
    BFString("abc").WriteBin(stream);
    EXPECT_EQ(stream.str(), std::string("\3\0\0\0abc", 7));
    BFString read;
    read.ReadBin(stream);
    EXPECT_EQ(read, "abc");
}

TEST(BFString, DamagedLengthFailsTheStream)
{
    std::stringstream stream(std::string("\xff\xff\xff\x7f"
                                         "abc",
                                         7));
    BFString read = "old";
    read.ReadBin(stream);
    EXPECT_TRUE(stream.fail());
    EXPECT_EQ(read, "");
}

} // namespace
