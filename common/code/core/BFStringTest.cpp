#include "common/code/core/BFString.h"

#include "common/code/core/BFUnicodeString.h"

#include <gtest/gtest.h>
#include <sstream>
#include <thread>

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

TEST(BFString, ChangingACopyKeepsTheOriginal)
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
        {[](BFString& s) { s.Truncate(s.Find('.')); }, "Abc Def"}, // not found
        {[](BFString& s) { s.Crop(4, 100); }, "Def"},
        {[](BFString& s) { s.Crop(0, 0); }, "Abc Def"},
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

TEST(BFString, UpperCaseSupportsLatin1)
{
    BFString text = "S\xF6ldner \xF7 gro\xDF \xFF";
    text.MakeUpper();
    EXPECT_EQ(text, "S\xD6LDNER \xF7 GRO\xDF \xFF");
}

TEST(BFString, TrimsSpaces)
{
    for (const auto& [text, trimmed] : {std::pair{"  ab  ", "ab"}, {"a b ", "a b"}, {"   ", ""}, {"", ""}}) {
        BFString string = text;
        string.TrimSpaces();
        EXPECT_EQ(string, trimmed);
    }
}

TEST(BFString, SubstringsAreClampedToTheText)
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

TEST(BFString, EmptyStringsCanBeChanged)
{
    const std::pair<void (*)(BFString&), const char*> kChanges[] = {
        {[](BFString& s) { s.MakeLower(); }, ""},       {[](BFString& s) { s.TrimSpaces(); }, ""},
        {[](BFString& s) { s.Replace('a', 'b'); }, ""}, {[](BFString& s) { s.SetAt(0, 'x'); }, ""},
        {[](BFString& s) { s.Append(""); }, ""},        {[](BFString& s) { s.Append("ab"); }, "ab"},
        {[](BFString& s) { s.Assign("abc", 2); }, "ab"}};
    for (const auto& [change, expected] : kChanges) {
        BFString moved = "old";
        const BFString target = std::move(moved);
        change(moved);
        EXPECT_STREQ(moved.GetText(), expected);
    }
}

TEST(BFString, LongTextsGrowPieceByPiece)
{
    BFString text;
    std::string expected;
    for (int i = 0; i < 1000; ++i) {
        text += "piece ";
        expected += "piece ";
    }
    EXPECT_EQ(text.View(), expected);
}

TEST(BFString, CopyingIsThreadSafe)
{
    BFString text = "shared";
    const char* place = text.GetText();
    const auto copy = [&text] {
        for (int i = 0; i < 20000; ++i) {
            const BFString first = text;
            const BFString second = first;
        }
    };
    std::thread other(copy);
    copy();
    other.join();
    text.SetAt(0, 'S');
    EXPECT_EQ(text.GetText(), place); // no other copy is left
}

TEST(BFUnicodeString, CopiesShareTheirText)
{
    const BFUnicodeString original(u"caf\u00e9");
    BFUnicodeString copy = original;
    EXPECT_EQ(copy.View().data(), original.View().data());
    copy = BFUnicodeString(std::u16string(40, u'x'));
    EXPECT_EQ(copy.GetCapacity(), 65);
    EXPECT_EQ(original.View(), u"caf\u00e9");
    EXPECT_EQ(BFUnicodeString(std::u16string(137, u'x')).GetCapacity(), 138); // too long for the pool
    EXPECT_EQ(BFUnicodeString().GetCapacity(), 1);
}

TEST(BFString, BinaryFormIsLengthAndBytes)
{
    std::stringstream stream;
    BFString("abc").WriteBin(stream);
    EXPECT_EQ(stream.str(), std::string("\3\0\0\0abc", 7));
    BFString("\xC3\xBC!").WriteBin(stream); // as older versions saved it
    BFString("/\xC3\xBC").WriteBin(stream); // a path of the system
    for (const char* const text : {"abc", "\xFC!", "/\xC3\xBC"}) {
        BFString read;
        read.ReadBin(stream);
        EXPECT_EQ(read, text);
    }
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
