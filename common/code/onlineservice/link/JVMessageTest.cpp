/*
 * Checks the message tree, the frames around it, the printed forms and the trace filter against
 * fixed bytes and texts. The tree tests come first, as the later ones build message bodies with
 * JVList and rely on its element rules. Frames are compared byte by byte and then decoded again,
 * and the two printed texts must agree. Tables of cases hold the limits, such as the largest size
 * or the deepest nesting. Trace output is captured from stderr, and the complaints about frame
 * sizes from stdout.
 */
#include "common/code/onlineservice/link/JVCipherContext.h"
#include "common/code/onlineservice/link/JVMessageNames.h"
#include "common/code/onlineservice/link/JVMessageTrace.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;

// Texts with a zero byte inside need the s suffix at the call, or the conversion from a plain
// literal stops at the first zero.
JVBytes AsBytes(const std::string& text)
{
    const auto bytes = std::as_bytes(std::span(text));
    return {bytes.begin(), bytes.end()};
}

const JVMessageTree kTree = JVList("ab", AsBytes("\1\2"), JVList(""));

TEST(JVMessageTree, MatchesTheWireFormat)
{
    JVBytes bytes;
    kTree.Serialize(bytes);
    // The text is s, ab and a zero; the bytes are b, a length of 2 in four bytes and the data.
    // Only the nested list has brackets, the outer one has none.
    EXPECT_EQ(bytes, AsBytes("sab\0b\0\0\0\2\1\2[s\0]"s));
    JVMessageTree read;
    EXPECT_TRUE(read.Parse(bytes));
    JVBytes again;
    read.Serialize(again);
    EXPECT_EQ(again, bytes);
    // The tree is reused: Parse drops the old elements first. 0 1 0 2 is the number 65538, which
    // has to be written back as a long and not as text.
    EXPECT_TRUE(read.Parse(AsBytes("L\0\1\0\2s\0"s)));
    read.Serialize(again);
    EXPECT_EQ(again, AsBytes("L\0\1\0\2s\0"s));
}

TEST(JVMessageTree, DamagedDataKeepsEarlierElements)
{
    // The count covers the top level only and includes the damaged element: the unfinished text c
    // in the fifth case is the second element. In the ninth case, x spoils the nested list, which
    // still counts, but the text after it is not read. 32 nested lists are the limit.
    const struct {
        std::string bytes;
        bool isWhole;
        std::uint32_t count;
    } kCases[] = {
        {"", true, 0},
        {"[", true, 1}, // the end of the data closes the list
        {"]", false, 0},
        {"x", false, 0},
        {"sab\0sc"s, false, 2},
        {"L\0\0"s, false, 1},
        {"b\0\0\0\3\1\2"s, false, 1},
        {"b\xFF\xFF\xFF\xFF\1", false, 1},
        {"s\0[x]s\0"s, false, 2},
        {std::string(32, '['), true, 1},
        {std::string(100000, '['), false, 1},
    };
    for (const auto& c : kCases) {
        JVMessageTree tree;
        // Only the first 20 characters are printed on failure, as the last case has 100000.
        EXPECT_EQ(tree.Parse(AsBytes(c.bytes)), c.isWhole) << c.bytes.substr(0, 20);
        EXPECT_EQ(tree.Count(), c.count) << c.bytes.substr(0, 20);
    }
}

TEST(JVMessageTree, GettersRejectMissingOrUnsuitableElements)
{
    JVMessageTree tree = JVList(-5, "300", "abc", JVWord(7), JVList(1, 2));
    std::int32_t number = 9;
    std::int8_t small = 0;
    std::string text;
    EXPECT_TRUE(tree.GetNumber(number, 0));
    EXPECT_EQ(number, -5);
    EXPECT_TRUE(tree.GetChar(small, 1));
    // 300 does not fit into eight bits, so 300 - 256 = 44 is left.
    EXPECT_EQ(small, 44);
    // Element 3 consists of bytes and there is no element 5, so both calls must leave the -5
    // alone. The text abc is a number, though: it reads as 0.
    EXPECT_FALSE(tree.GetNumber(number, 3));
    EXPECT_FALSE(tree.GetNumber(number, 5));
    EXPECT_EQ(number, -5);
    EXPECT_TRUE(tree.GetNumber(number, 2));
    EXPECT_EQ(number, 0);
    // The capacity includes a final zero, so abc needs 4. With 3 the text is cut to ab and the
    // result is false.
    EXPECT_TRUE(tree.GetTextBounded(text, 2, 4));
    EXPECT_FALSE(tree.GetTextBounded(text, 2, 3));
    EXPECT_EQ(text, "ab");
    // The 1 shows whether a failed call touches the buffer. The element has four bytes and the
    // buffer three: the exact getter leaves it alone, the other one zeroes it before it looks.
    std::array<std::byte, 3> buffer{std::byte(1)};
    EXPECT_FALSE(tree.GetBinaryExact(buffer, 3));
    EXPECT_EQ(buffer[0], std::byte(1));
    EXPECT_FALSE(tree.GetBinaryInto(buffer, 3));
    EXPECT_EQ(buffer[0], std::byte(0));

    JVMessageTree taken;
    EXPECT_TRUE(tree.TakeList(taken, 4));
    EXPECT_EQ(taken.Count(), 2u);
    // The taken list leaves an empty element behind, so the other indices stay valid, but a second
    // attempt finds no list.
    EXPECT_EQ(tree.Count(), 5u);
    EXPECT_FALSE(tree.TakeList(taken, 4));
    EXPECT_TRUE(taken.GetNumber(number, 1));
    EXPECT_EQ(number, 2);
}

TEST(JVMessageTree, PrintsInThreeFormats)
{
    std::string compact, flat, deep;
    const JVMessageTree tree = JVList("ab", JVByte(255), AsBytes("a\1c"), JVList(7));
    tree.AppendCompact(compact);
    EXPECT_EQ(compact, "[\"ab\"  b-1 ... 3 ...[\"7\" ]]");
    // Both dumps begin alike and differ only at the nested list, which the flat one leaves out.
    const std::string start =
        "[\n  String->{ab}\n  <Binary>\n    <Hex>\n      FF     </Hex>\n    <Ascii>\n      ."
        "    </Ascii>\n  </Binary>\n  <Binary>\n    <Hex>\n      61 01 63     </Hex>\n"
        "    <Ascii>\n      a.c    </Ascii>\n  </Binary>\n";
    tree.DumpIndented(flat, 0);
    EXPECT_EQ(flat, start + "]\n");
    tree.DumpDeep(deep, 0);
    EXPECT_EQ(deep, start + "  [\n    String->{7}\n  ]\n]\n");
}

TEST(JVMessage, MatchesTheWireFormat)
{
    JVCipherContext ciphers;
    JVBytes frame;
    EXPECT_TRUE(JVTreeMessage(58, 0x3F, 4, 2, {}).Encode(ciphers, frame));
    // The first three bytes are the size, 6 for a frame without a body. 0x3A is type 58, and the
    // last byte has 4 in its upper half and 2 in its lower one.
    EXPECT_EQ(frame, AsBytes("\0\0\6\x20\x3A\x42"s));
    EXPECT_TRUE(JVTreeMessage(77, 0, 4, 1, JVList("")).Encode(ciphers, frame));
    // The size is octal 10, thus 8: six bytes of header and two of body. The body s and zero is
    // expected as 's' ^ 90 and 0 ^ 91.
    EXPECT_EQ(frame, AsBytes("\0\0\10\0\x4D\x41"s + char('s' ^ 90) + char(91)));
    EXPECT_TRUE(JVRawMessage(0x1234, 3, 0, AsBytes("ab")).Encode(ciphers, frame));
    // The sender 0x1234 is little-endian, unlike the size. The literal is split because \x12ab
    // would be read as a single escape.
    EXPECT_EQ(frame, AsBytes("\0\0\x09\x40\3\x34\x12"
                             "ab"s));

    const std::unique_ptr<JVMessage> messages[] = {std::make_unique<JVTreeMessage>(1, 0, 4, 1, kTree),
                                                   std::make_unique<JVSecureTreeMessage>(1, 0, 4, 1, kTree),
                                                   std::make_unique<JVRawMessage>(-2, 1, 0, AsBytes("abc"))};
    for (const auto& message : messages) {
        ASSERT_TRUE(message->Encode(ciphers, frame));
        const auto read = JVMessage::Make(JVFrameKind(frame));
        ASSERT_TRUE(read->Decode(ciphers, frame));
        std::string before, after;
        message->DumpToString(before);
        read->DumpToString(after);
        EXPECT_EQ(before, after);
        // The size in the header stays as it was, so the frame is now one byte shorter than it
        // says.
        frame.pop_back();
        EXPECT_FALSE(read->Decode(ciphers, frame)) << "must refuse a truncated frame";
    }
    EXPECT_EQ(JVMessage::Make(3), nullptr);
}

TEST(JVMessage, RejectsInvalidFrameLengths)
{
    // 0x2DC6C0 is 3000000, the largest size accepted; one more is refused. A size below the
    // header's own 6 bytes is refused, too, and five bytes are no complete header, which prints
    // nothing.
    const struct {
        std::string header;
        bool isGood;
        const char* printed;
    } kCases[] = {
        {"\x2D\xC6\xC0\0\0\0"s, true, ""},
        {"\x2D\xC6\xC1\0\0\0"s, false, "On a lSize>MAXMESSAGESIZE\n"},
        {"\0\0\5\0\0\0"s, false, "On a lSize<JVHEADERSIZE\n"},
        {"\0\0\6\0\0"s, false, ""},
    };
    for (const auto& c : kCases) {
        testing::internal::CaptureStdout();
        EXPECT_EQ(JVCheckFrameHeader(AsBytes(c.header)), c.isGood);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), c.printed);
    }
}

TEST(JVMessage, PrintsItsTypeAndCode)
{
    // In a reply, a single byte at the start is printed as the name of a message type, here 102 as
    // LOGIN. Codes appear without quotes, other texts with them.
    const struct {
        std::uint8_t type;
        JVMessageTree tree;
        const char* text;
    } kCases[] = {
        {38, JVList(JVByte(102), JVList(1)), "[JVSUCCESS] [ LOGIN [\"1\" ]]\n"},
        {39, JVList(6), "[JVFAIL] [ 6 ]\n"},
        {209, JVList(39, JVList(12, JVList(4))), "[LOBBY_MSG] [ 39 [ 12 [\"4\" ]]\n"},
        {209, JVList("Ann", JVList(5, JVList(7))), "[LOBBY_MSG] [\"Ann\" [ 5 [\"7\" ]] ]\n"},
        {213, JVList("x"), "[213] [\"x\" ]\n"},
    };
    for (const auto& c : kCases) {
        std::string text;
        JVTreeMessage(c.type, 0, 0, 0, c.tree).DumpToString(text);
        EXPECT_EQ(text, c.text);
    }
    std::string text;
    JVRawMessage(-1, 3, 0, AsBytes("\xF1\2")).DumpToString(text);
    // 3 gives the routing name, and the first byte, 0xF1 or 241, gives the event name. The bytes
    // follow in decimal.
    EXPECT_EQ(text, "SENDTOPLAYER:EVENT_NEWMASTER:     Sender=-1  Message=241-2-\n");
}

TEST(JVMessage, TraceFiltersMessagesAndHidesSecrets)
{
    // All cases are traced at level 5, so a threshold of 5 lets them through and 6 does not. A
    // lobby message needs both its type and its code in the set: with 209 and 8, code 10 is
    // dropped. The last three must show the type alone.
    const struct {
        JVTraceFilter filter;
        std::uint8_t type;
        JVMessageTree tree;
        const char* text;
    } kCases[] = {
        {{5, {}}, 19, JVList("Ann"), "[RCV] [PROXY] [PLAYERINFO] [\"Ann\" ]\n"},
        {{6, {}}, 19, JVList("Ann"), ""},
        {{0, {209}}, 19, JVList("Ann"), ""},
        {{0, {209, 8}}, 209, JVList(8, JVList(1)), "[RCV] [PROXY] [LOBBY_MSG] [ 8 [\"1\" ]]\n"},
        {{0, {209, 8}}, 209, JVList(10, JVList(1)), ""},
        {{0, {}}, 102, JVList("Ann", "secret"), "[RCV] [PROXY] [LOGIN]\n"},
        {{0, {}}, 38, JVList(JVByte(93), JVList("ticket")), "[RCV] [PROXY] [JVSUCCESS]\n"},
        {{0, {}}, 209, JVList(24, JVList(1, "secret")), "[RCV] [PROXY] [LOBBY_MSG]\n"},
    };
    for (const auto& c : kCases) {
        testing::internal::CaptureStderr();
        JVTraceMessage(c.filter, 5, "", "PROXY", "RCV", JVTreeMessage(c.type, 0, 0, 0, c.tree));
        EXPECT_EQ(testing::internal::GetCapturedStderr(), c.text);
    }
}

} // namespace
