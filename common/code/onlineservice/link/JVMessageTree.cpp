/*
 * Stores a message body as a list of typed elements and converts it to and from its wire format.
 * Elements are appended by the Add methods or by the parser and read by index through getters,
 * which report a missing or unsuitable element by returning false. On the wire each element begins
 * with a one-letter tag, and nested lists stand in brackets while the outermost has none. Parsing
 * and writing both recurse into nested lists, and the parser limits the depth. Pointers handed out
 * by getters refer to the tree's own storage, so they last only until the tree is changed or
 * destroyed.
 */
#include "common/code/onlineservice/link/JVMessageTree.h"

#include <algorithm>
#include <cstdlib>

namespace {

enum Tag : char { kString = 's', kLong = 'L', kBinary = 'b', kOpen = '[', kClose = ']' };
constexpr int kDeepestList = 32; // nested lists must not exhaust the stack

void AddTag(JVBytes& bytes, Tag tag)
{
    bytes.push_back(std::byte(tag));
}

void AddBigEndian(JVBytes& bytes, std::uint32_t word)
{
    // The highest byte goes first, and the conversion keeps the low eight bits of each shifted
    // value: 258 becomes 0 0 1 2.
    for (int shift = 24; shift >= 0; shift -= 8) {
        bytes.push_back(std::byte(word >> shift));
    }
}

// Moves the view past the four bytes it reads. With fewer than four left it changes neither the
// view nor the word, which the parser relies on for its default of 0.
bool TakeBigEndian(std::span<const std::byte>& bytes, std::uint32_t& word)
{
    if (bytes.size() < 4) {
        return false;
    }
    word = 0;
    for (const std::byte byte : bytes.first(4)) {
        word = word << 8 | std::uint32_t(byte);
    }
    bytes = bytes.subspan(4);
    return true;
}

} // namespace

// These are defaulted here and not in the class, because the vector's element type is still
// incomplete there.
JVMessageTree::JVMessageTree() = default;
JVMessageTree::JVMessageTree(const JVMessageTree& other) = default;
JVMessageTree::JVMessageTree(JVMessageTree&& other) noexcept = default;
JVMessageTree& JVMessageTree::operator=(const JVMessageTree& other) = default;
JVMessageTree& JVMessageTree::operator=(JVMessageTree&& other) noexcept = default;
JVMessageTree::~JVMessageTree() = default;

void JVMessageTree::AddString(std::string_view text)
{
    mNodes.push_back({std::string(text)});
}

void JVMessageTree::AddNumber(std::int32_t value)
{
    mNodes.push_back({std::to_string(value)});
}

void JVMessageTree::AddBinary(std::span<const std::byte> bytes)
{
    mNodes.push_back({JVBytes(bytes.begin(), bytes.end())});
}

void JVMessageTree::AddList(JVMessageTree list)
{
    mNodes.push_back({std::move(list)});
}

void JVMessageTree::CopyFrom(const JVMessageTree& other)
{
    *this = JVMessageTree(other); // copied first, as it may be inside this tree
}

void JVMessageTree::Clear()
{
    mNodes.clear();
}

std::uint32_t JVMessageTree::Count() const
{
    return std::uint32_t(mNodes.size());
}

// Null stands for an index past the end as well as for an element of another kind, so the getters
// need no separate range check.
template <class T> const T* JVMessageTree::Find(std::uint32_t index) const
{
    return index < mNodes.size() ? std::get_if<T>(&mNodes[index].content) : nullptr;
}

bool JVMessageTree::GetNumber(std::int32_t& value, std::uint32_t index) const
{
    const std::string* text = Find<std::string>(index);
    if (text) {
        // The 64-bit result holds 4294967295 without clamping, and the cast keeps its low 32 bits,
        // which gives -1.
        value = std::int32_t(std::strtoll(text->c_str(), nullptr, 10)); // some senders write -1 as 4294967295
    }
    return text != nullptr;
}

bool JVMessageTree::GetShort(std::int16_t& value, std::uint32_t index) const
{
    // Starts with the caller's value, so that a failed read writes the same value back. Larger
    // numbers lose their upper bits: 65537 becomes 1.
    std::int32_t number = value;
    const bool isNumber = GetNumber(number, index);
    value = std::int16_t(number);
    return isNumber;
}

bool JVMessageTree::GetChar(std::int8_t& value, std::uint32_t index) const
{
    std::int32_t number = value;
    const bool isNumber = GetNumber(number, index);
    value = std::int8_t(number);
    return isNumber;
}

bool JVMessageTree::GetText(std::string& text, std::uint32_t index) const
{
    const std::string* found = Find<std::string>(index);
    if (found) {
        text = *found;
    }
    return found != nullptr;
}

bool JVMessageTree::GetTextBounded(std::string& text, std::uint32_t index, std::size_t capacity) const
{
    const std::string* found = Find<std::string>(index);
    if (!found || capacity == 0) {
        return false;
    }
    // One place is reserved for a final zero. The text is stored even if it is cut, so abc with a
    // capacity of 3 gives ab and false.
    text = found->substr(0, capacity - 1);
    return found->size() < capacity;
}

bool JVMessageTree::GetStringNode(const std::string*& node, std::uint32_t index) const
{
    const std::string* found = Find<std::string>(index);
    // The pointer leads into this tree and is not a copy. A failure leaves the caller's pointer as
    // it was, so it may hold a default.
    node = found ? found : node;
    return found != nullptr;
}

bool JVMessageTree::GetBinaryNode(const JVBytes*& node, std::uint32_t index) const
{
    const JVBytes* found = Find<JVBytes>(index);
    node = found ? found : node;
    return found != nullptr;
}

bool JVMessageTree::GetBinaryExact(std::span<std::byte> buffer, std::uint32_t index) const
{
    const JVBytes* bytes = Find<JVBytes>(index);
    // The size must match exactly; the copy below has no check of its own.
    if (!bytes || bytes->size() != buffer.size()) {
        return false;
    }
    std::ranges::copy(*bytes, buffer.begin());
    return true;
}

bool JVMessageTree::GetBinaryInto(std::span<std::byte> buffer, std::uint32_t index) const
{
    // Cleared before the search, so a short element is padded with zeroes, and a missing or
    // oversized one leaves only zeroes.
    std::ranges::fill(buffer, std::byte(0));
    const JVBytes* bytes = Find<JVBytes>(index);
    if (!bytes || bytes->size() > buffer.size()) {
        return false;
    }
    std::ranges::copy(*bytes, buffer.begin());
    return true;
}

bool JVMessageTree::CopyBinary(JVBytes& bytes, std::uint32_t index) const
{
    const JVBytes* found = Find<JVBytes>(index);
    if (found) {
        bytes = *found;
    }
    return found != nullptr;
}

bool JVMessageTree::GetList(const JVMessageTree*& list, std::uint32_t index) const
{
    const JVMessageTree* found = Find<JVMessageTree>(index);
    list = found ? found : list;
    return found != nullptr;
}

bool JVMessageTree::CopyList(JVMessageTree& list, std::uint32_t index) const
{
    const JVMessageTree* found = Find<JVMessageTree>(index);
    if (found) {
        // The source may lie inside the target, if a tree is replaced by its own child. CopyFrom
        // allows this.
        list.CopyFrom(*found);
    }
    return found != nullptr;
}

bool JVMessageTree::TakeList(JVMessageTree& list, std::uint32_t index)
{
    JVMessageTree* found =
        index < mNodes.size() ? std::get_if<JVMessageTree>(&mNodes[index].content) : nullptr;
    if (!found) {
        return false;
    }
    // The list is held in a local variable because the target may be this very tree: its old
    // elements, including the source, vanish in the assignment. For the same reason the element is
    // emptied before the assignment and not after it.
    JVMessageTree taken = std::move(*found);
    mNodes[index].content = std::monostate();
    list = std::move(taken);
    return true;
}

void JVMessageTree::Serialize(JVBytes& bytes) const
{
    // Visits one element at a time and passes itself on to the elements of nested lists, so that
    // all levels append to the same buffer.
    struct Writer {
        JVBytes& out;
        // An emptied element leaves no trace on the wire, so for the receiver the later elements
        // move down by one.
        void operator()(std::monostate) const {}
        void operator()(const std::string& text) const
        {
            AddTag(out, kString);
            // The extra byte is the zero that c_str guarantees. It marks the end of the text, so
            // the text itself must not contain one.
            const auto letters = std::as_bytes(std::span(text.c_str(), text.size() + 1));
            out.insert(out.end(), letters.begin(), letters.end());
        }
        void operator()(const JVBytes& data) const
        {
            AddTag(out, kBinary);
            AddBigEndian(out, std::uint32_t(data.size()));
            out.insert(out.end(), data.begin(), data.end());
        }
        void operator()(JVLong number) const
        {
            AddTag(out, kLong);
            AddBigEndian(out, std::uint32_t(number.value));
        }
        void operator()(const JVMessageTree& list) const
        {
            AddTag(out, kOpen);
            for (const JVTreeNode& node : list.mNodes) {
                std::visit(*this, node.content);
            }
            AddTag(out, kClose);
        }
    };
    // The buffer is replaced and not extended. It is cleared only here, as nested lists go through
    // the visitor and not through this method.
    bytes.clear();
    for (const JVTreeNode& node : mNodes) {
        std::visit(Writer{bytes}, node.content);
    }
}

bool JVMessageTree::Parse(std::span<const std::byte> bytes)
{
    Clear();
    return ParseList(bytes, 0);
}

// The end of the data closes all open lists.
bool JVMessageTree::ParseList(std::span<const std::byte>& bytes, int depth)
{
    // The view is shared by all levels: when a nested list returns, its caller goes on right after
    // the closing bracket.
    while (!bytes.empty()) {
        const char tag = char(bytes.front());
        bytes = bytes.subspan(1);
        switch (tag) {
        case kString: {
            const auto end = std::ranges::find(bytes, std::byte(0));
            const auto length = std::size_t(end - bytes.begin());
            // Added before the check for the final zero, so an unfinished text is kept as the last
            // element.
            AddString({reinterpret_cast<const char*>(bytes.data()), length});
            if (end == bytes.end()) {
                return false;
            }
            bytes = bytes.subspan(length + 1);
            break;
        }
        case kLong: {
            std::uint32_t value = 0;
            const bool isWhole = TakeBigEndian(bytes, value);
            // A number that is cut off is kept as 0.
            mNodes.push_back({JVLong{std::int32_t(value)}});
            if (!isWhole) {
                return false;
            }
            break;
        }
        case kBinary: {
            std::uint32_t length = 0;
            // The length comes from the data and is compared with what is left before anything is
            // copied. A length of 0xFFFFFFFF with one byte left gives an empty element and ends
            // the parsing.
            if (!TakeBigEndian(bytes, length) || length > bytes.size()) {
                AddBinary({});
                return false;
            }
            AddBinary(bytes.first(length));
            bytes = bytes.subspan(length);
            break;
        }
        case kOpen: {
            JVMessageTree list;
            // The depth is tested first, so a list beyond the limit is not entered. With 33
            // opening brackets, the last is met at depth 32 and fails; the false then ends all
            // outer levels, too.
            const bool isWhole = depth < kDeepestList && list.ParseList(bytes, depth + 1);
            // Added even if damaged, so that the elements read before the damage remain.
            AddList(std::move(list));
            if (!isWhole) {
                return false;
            }
            break;
        }
        default:
            // A closing bracket ends the current list, but at the outermost level there is none to
            // close. Any unknown tag is damage, as the length of its data can't be known.
            return tag == kClose && depth > 0;
        }
    }
    return true;
}
