#pragma once

#include "common/code/core/BFTypeText.h"

#include <cstdint>
#include <iosfwd>
#include <string>
#include <string_view>
#include <utility>

// A copy-on-write string: copies share a reference-counted value. Short texts use pooled buffers of four size
// classes instead of the heap.
class BFString {
public:
    struct StringValue; // the shared text

    BFString() = default;
    BFString(const char* text); // null is empty
    BFString(std::string_view text);
    BFString(const std::string& text) : BFString(std::string_view(text)) {}
    explicit BFString(int capacity); // empty, with room for that many characters
    BFString(const BFString& other);
    BFString(BFString&& other) noexcept : mValue(std::exchange(other.mValue, nullptr)) {}
    ~BFString()
    {
        if (mValue) {
            DropValue();
        }
    }
    BFString& operator=(const BFString& other);
    BFString& operator=(BFString&& other) noexcept
    {
        std::swap(mValue, other.mValue);
        return *this;
    }
    BFString& operator=(const char* text);
    BFString& operator=(std::string_view text);
    BFString& operator=(const std::string& text) { return *this = std::string_view(text); }

    const char* GetText() const;
    std::string_view View() const;
    operator std::string_view() const { return View(); }
    int GetLength() const { return int(View().size()); }
    bool IsEmpty() const { return View().empty(); }
    std::uint32_t GetCapacity() const; // buffer size, including the terminating zero

    void AssignIfDifferent(const BFString& other);
    void Assign(const char* text, int length); // may point into the old text
    void Clear();
    void AppendChar(char character);
    void Append(std::string_view text);
    BFString& operator+=(std::string_view text);
    void MakeUpper();
    void MakeLower();
    void SetAt(int position, char character);
    void Truncate(int position);   // ignores positions outside the text
    void Crop(int start, int end); // keeps what lies between; ignores an empty range
    void Replace(char from, char to);
    void TrimSpaces();

    BFString Mid(int start, int end) const;
    BFString MidCount(int start, int count) const;
    BFString Right(int count) const;
    BFString From(int position) const;
    static BFString FormatZeroPadded(int value, int width);
    static BFString FormatFloat(float value, int width, int precision);

    // These return -1 if nothing is found.
    int Find(char character) const;
    int FindLast(char character) const;
    int FindCharFrom(char character, int start) const;
    int FindString(std::string_view text, int start) const;
    bool FindFrom(int start, char character, int& position) const;
    bool StartsWith(std::string_view text) const; // false for an empty argument
    bool EndsWith(std::string_view text) const;   // true for an empty argument
    bool Contains(std::string_view text) const;

    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
    void StreamOut(std::ostream& out) const;
    std::uint32_t GetBinarySize() const;

    // Parts of a path with '/' between its folders. The setters ignore an empty argument; otherwise they also
    // pass the whole path through MakeFilePath.
    BFString GetDrive() const;     // "d:"
    BFString GetDirectory() const; // ends with '/'; leaves out the drive
    BFString GetFileName() const;
    BFString GetBaseName() const;
    BFString GetExtension() const;
    void SetExtension(std::string_view extension);
    void SetFileName(std::string_view name);
    void SetBaseName(std::string_view name);
    void SetDirectory(std::string_view folder);

    // Hidden friends: considered only if an operand is a BFString.
    friend bool operator==(const BFString& a, const BFString& b) { return a.View() == b.View(); }
    friend bool operator==(const BFString& a, std::string_view b) { return a.View() == b; }
    friend bool operator==(const BFString& a, const char* b)
    {
        return a.View() == std::string_view(b ? b : "");
    }
    friend auto operator<=>(const BFString& a, const BFString& b) { return a.View() <=> b.View(); }
    friend BFString operator+(BFString a, std::string_view b) { return a += b; }
    friend BFString operator+(BFString a, const char* b) { return a += std::string_view(b ? b : ""); }
    friend BFString operator+(const char* a, const BFString& b) { return BFString(a) += b; }

private:
    void DropValue();
    void MakeOwn(std::size_t length); // keeps the text, but no longer shares it; length must be 1 or more

    StringValue* mValue = nullptr; // null is empty
};

std::ostream& operator<<(std::ostream& out, const BFString& text);

template <> inline constexpr std::uint32_t kBFElementSize<BFString> = 4;

template <> struct std::hash<BFString> {
    std::size_t operator()(const BFString& text) const { return std::hash<std::string_view>()(text.View()); }
};
