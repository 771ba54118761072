#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

using JVBytes = std::vector<std::byte>;

struct JVTreeNode;

// The body of a message: a list of texts, bytes and nested lists. Numbers are sent as decimal text.
class JVMessageTree {
public:
    JVMessageTree();
    JVMessageTree(const JVMessageTree& other);
    JVMessageTree(JVMessageTree&& other) noexcept;
    JVMessageTree& operator=(const JVMessageTree& other);
    JVMessageTree& operator=(JVMessageTree&& other) noexcept;
    ~JVMessageTree();

    void AddString(std::string_view text);
    void AddNumber(std::int32_t value);
    void AddBinary(std::span<const std::byte> bytes);
    void AddList(JVMessageTree list);
    void CopyFrom(const JVMessageTree& other);
    void Clear();

    // Each reads one element, or returns false without changing the output if there is none of this kind.
    std::uint32_t Count() const;
    bool GetNumber(std::int32_t& value, std::uint32_t index) const; // reads the leading digits, or else 0
    bool GetShort(std::int16_t& value, std::uint32_t index) const;
    bool GetChar(std::int8_t& value, std::uint32_t index) const;
    bool GetText(std::string& text, std::uint32_t index) const;
    bool GetTextBounded(std::string& text, std::uint32_t index, std::size_t capacity) const; // false if cut
    bool GetStringNode(const std::string*& node, std::uint32_t index) const;
    bool GetBinaryNode(const JVBytes*& node, std::uint32_t index) const;
    bool GetBinaryExact(std::span<std::byte> buffer, std::uint32_t index) const;
    bool GetBinaryInto(std::span<std::byte> buffer, std::uint32_t index) const; // zeroes unused bytes, or all
    bool CopyBinary(JVBytes& bytes, std::uint32_t index) const;
    bool GetList(const JVMessageTree*& list, std::uint32_t index) const;
    bool CopyList(JVMessageTree& list, std::uint32_t index) const;
    bool TakeList(JVMessageTree& list, std::uint32_t index); // leaves an empty element

    void Serialize(JVBytes& bytes) const;
    // Returns false for damaged data, but keeps the elements before the damage.
    bool Parse(std::span<const std::byte> bytes);

    void AppendCompact(std::string& text) const; // writes a single line
    void Print() const;
    void DumpIndented(std::string& text, int indent) const; // without nested lists
    void DumpDeep(std::string& text, int indent) const;
    std::size_t Size() const; // total size of all texts and bytes

private:
    bool ParseList(std::span<const std::byte>& bytes, int depth);
    void Dump(std::string& text, int indent, bool isDeep) const;
    template <class T> const T* Find(std::uint32_t index) const;

    std::vector<JVTreeNode> mNodes;
};

struct JVLong { // only received, never sent
    std::int32_t value;
};

struct JVTreeNode {
    std::variant<std::monostate, std::string, JVBytes, JVLong, JVMessageTree> content;
};

// These build lists, as in JVList(2, JVList("Ann", JVWord(7))).
inline JVBytes JVWord(std::int32_t value) // four bytes, little-endian
{
    const auto bytes = std::as_bytes(std::span(&value, 1));
    return {bytes.begin(), bytes.end()};
}

inline JVBytes JVByte(std::uint8_t value)
{
    return {std::byte(value)};
}

template <class... T> JVMessageTree JVList(const T&... elements)
{
    JVMessageTree list;
    const auto add = [&list](const auto& element) {
        using Element = std::decay_t<decltype(element)>;
        if constexpr (std::is_same_v<Element, JVMessageTree>) {
            list.AddList(element);
        } else if constexpr (std::is_integral_v<Element>) {
            list.AddNumber(std::int32_t(element));
        } else if constexpr (std::is_convertible_v<const Element&, std::string_view>) {
            list.AddString(element);
        } else {
            list.AddBinary(element);
        }
    };
    (add(elements), ...);
    return list;
}
