/*
 * Turns a message tree into text for people: a compact single line or an indented dump with
 * hexadecimal and readable columns of bytes. Each format visits the elements in order and appends
 * to the caller's string, so text already there is kept. Nested lists are handled by recursion,
 * which the indented dump can skip. The total size of the content is added up in the same way.
 * None of this changes the tree.
 */
#include "common/code/onlineservice/link/JVMessageTree.h"

#include <cstdio>
#include <cstring>

namespace {

std::string GetHex(std::byte byte)
{
    static constexpr char kDigits[] = "0123456789ABCDEF";
    // The upper four bits pick the first digit and the lower four the second: 0x61 becomes 61 and
    // a space.
    return {kDigits[int(byte) >> 4], kDigits[int(byte) & 15], ' '};
}

// The data must have at least as many bytes as T. Copying avoids any demand on their alignment,
// and they are taken in the machine's own byte order.
template <class T> int ReadAs(const JVBytes& bytes)
{
    T value;
    std::memcpy(&value, bytes.data(), sizeof(value));
    return value;
}

std::string GetCompact(const JVBytes& bytes) // shows short ones as numbers
{
    // The size alone decides, and the numbers are signed: a byte of 255 is shown as b-1. For other
    // sizes only the length appears, such as ... 3 ... for three bytes.
    switch (bytes.size()) {
    case 1:
        return " b" + std::to_string(ReadAs<std::int8_t>(bytes)) + ' ';
    case 2:
        return " b" + std::to_string(ReadAs<std::int16_t>(bytes)) + ' ';
    case 4:
        return " b" + std::to_string(ReadAs<std::int32_t>(bytes)) + ' ';
    default:
        return "... " + std::to_string(bytes.size()) + " ...";
    }
}

void DumpBytes(std::string& text, const std::string& margin, const JVBytes& bytes)
{
    text += margin + "<Binary>\n" + margin + "  <Hex>\n" + margin + "    ";
    for (const std::byte byte : bytes) {
        text += GetHex(byte);
    }
    // No line break comes before the margin, so the closing tag stands on the same line as the
    // bytes.
    text += margin + "  </Hex>\n" + margin + "  <Ascii>\n" + margin + "    ";
    for (const std::byte byte : bytes) {
        // Other bytes become dots, so a line break in the data can't disturb the layout.
        text += byte >= std::byte(' ') && byte <= std::byte('~') ? char(byte) : '.';
    }
    text += margin + "  </Ascii>\n" + margin + "</Binary>\n";
}

} // namespace

void JVMessageTree::AppendCompact(std::string& text) const
{
    struct Writer {
        std::string& out;
        void operator()(std::monostate) const {}
        void operator()(const std::string& string) const { out += '"' + string + "\" "; }
        void operator()(const JVBytes& bytes) const { out += GetCompact(bytes); }
        void operator()(JVLong number) const { out += " L" + std::to_string(number.value) + ' '; }
        // The nested call adds its own brackets. The spaces belong to the texts and numbers, so a
        // list follows its neighbour directly.
        void operator()(const JVMessageTree& list) const { list.AppendCompact(out); }
    };
    text += '[';
    for (const JVTreeNode& node : mNodes) {
        std::visit(Writer{text}, node.content);
    }
    text += ']';
}

void JVMessageTree::Print() const
{
    std::string text;
    AppendCompact(text);
    std::fputs(text.c_str(), stdout);
}

void JVMessageTree::DumpIndented(std::string& text, int indent) const
{
    Dump(text, indent, false);
}

void JVMessageTree::DumpDeep(std::string& text, int indent) const
{
    Dump(text, indent, true);
}

void JVMessageTree::Dump(std::string& text, int indent, bool isDeep) const
{
    struct Writer {
        std::string& out;
        int indent;
        bool isDeep;
        // Declared after the indent because it is computed from it; the braces below leave it out,
        // so this default applies.
        std::string margin = std::string(std::size_t(indent), ' ');
        void operator()(std::monostate) const {}
        void operator()(const std::string& string) const { out += margin + "String->{" + string + "}\n"; }
        void operator()(const JVBytes& bytes) const { DumpBytes(out, margin, bytes); }
        void operator()(JVLong number) const
        {
            out += margin + "Long->{" + std::to_string(number.value) + "}\n";
        }
        void operator()(const JVMessageTree& list) const
        {
            if (isDeep) {
                // The indent is already two more than the outer one, so the nested brackets line
                // up with the neighbouring elements. Without isDeep the list leaves no mark at
                // all.
                list.Dump(out, indent, true);
            }
        }
    };
    const std::string margin(std::size_t(indent), ' ');
    text += margin + "[\n";
    for (const JVTreeNode& node : mNodes) {
        std::visit(Writer{text, indent + 2, isDeep}, node.content);
    }
    text += margin + "]\n";
}

std::size_t JVMessageTree::Size() const
{
    struct Measure {
        std::size_t operator()(std::monostate) const { return 0; }
        std::size_t operator()(const std::string& text) const { return text.size(); }
        std::size_t operator()(const JVBytes& bytes) const { return bytes.size(); }
        // Counts the four bytes of the number. Tags, lengths, final zeroes and brackets are left
        // out everywhere: a text ab gives 2, though it takes four bytes on the wire.
        std::size_t operator()(JVLong) const { return 4; }
        std::size_t operator()(const JVMessageTree& list) const { return list.Size(); }
    };
    std::size_t size = 0;
    for (const JVTreeNode& node : mNodes) {
        size += std::visit(Measure(), node.content);
    }
    return size;
}
