#include "common/code/core/BFString.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFTextPool.h"
#include "platform/os/Latin1.h"

#include <cctype>
#include <cstdio>
#include <cstring>

struct BFString::StringValue : BFTextValue<char> {};

template <> inline constexpr std::uint32_t kBFElementSize<BFString::StringValue> = 8;

namespace {

constexpr std::size_t kLongestStored = 65534; // readers of our files keep lengths in 16 bits

using Pool = BFTextPool<BFString::StringValue>;

Pool& GetPool() // never destroyed: strings in static objects stay valid until the program ends
{
    static constexpr std::array<Pool::SizeClass, 4> kClasses = {
        {{16, 12000}, {32, 8500}, {48, 8000}, {64, 1000}}};
    static Pool* pool = new Pool(1000, 20, kClasses, "BFStringMemoryPool::BFStringMemoryPool");
    return *pool;
}

} // namespace

BFString::BFString(const char* text) : BFString(std::string_view(text ? text : "")) {}

BFString::BFString(std::string_view text) : BFString(int(text.size()))
{
    if (!text.empty()) {
        std::memcpy(mValue->text, text.data(), text.size());
        mValue->text[text.size()] = '\0';
        mValue->length = std::uint32_t(text.size());
    }
}

BFString::BFString(int capacity) : mValue(capacity > 0 ? GetPool().Take(std::size_t(capacity)) : nullptr) {}

BFString::BFString(const BFString& other) : mValue(other.mValue)
{
    if (mValue) {
        mValue->holders.Add();
    }
}

void BFString::DropValue()
{
    if (mValue->holders.Drop()) {
        GetPool().Return(mValue);
    }
}

BFString& BFString::operator=(const BFString& other)
{
    if (mValue != other.mValue) {
        *this = BFString(other);
    }
    return *this;
}

BFString& BFString::operator=(const char* text)
{
    return *this = std::string_view(text ? text : "");
}

BFString& BFString::operator=(std::string_view text)
{
    if (text.empty()) {
        Clear();
    } else {
        Assign(text.data(), int(text.size()));
    }
    return *this;
}

const char* BFString::GetText() const
{
    return mValue ? mValue->text : "";
}

std::string_view BFString::View() const
{
    return mValue ? std::string_view(mValue->text, mValue->length) : "";
}

std::uint32_t BFString::GetCapacity() const
{
    return mValue ? mValue->capacity : 1;
}

void BFString::AssignIfDifferent(const BFString& other)
{
    if (*this != other) {
        *this = other;
    }
}

void BFString::Assign(const char* text, int length)
{
    const std::size_t count = std::size_t(std::max(length, 0));
    if (!mValue || mValue->holders.IsShared() || count + 1 >= mValue->capacity) {
        *this = BFString(std::string_view(text, count)); // copies the new text before dropping the old one
        return;
    }
    std::memmove(mValue->text, text, count);
    mValue->text[count] = '\0';
    mValue->length = std::uint32_t(count);
}

void BFString::Clear()
{
    *this = BFString();
}

void BFString::MakeOwn(std::size_t length)
{
    if (!mValue || mValue->holders.IsShared() || length >= mValue->capacity) {
        const std::string_view old = View();
        BFString own(int(std::max(length, old.size())));
        std::memcpy(own.mValue->text, old.data(), old.size());
        own.mValue->text[old.size()] = '\0';
        own.mValue->length = std::uint32_t(old.size());
        *this = std::move(own);
    }
}

void BFString::AppendChar(char character)
{
    Append({&character, 1});
}

void BFString::Append(std::string_view text)
{
    if (text.empty()) {
        return;
    }
    const std::string_view old = View();
    const BFString kept = text.data() >= old.data() && text.data() <= old.data() + old.size()
                              ? *this // text is a part of this string, which must outlive the change
                              : BFString();
    const std::size_t length = old.size() + text.size();
    if (length >= GetCapacity() && length > 64) {
        MakeOwn(length + length / 2); // long texts are often built piece by piece
    } else {
        MakeOwn(length);
    }
    std::memcpy(mValue->text + mValue->length, text.data(), text.size());
    mValue->text[length] = '\0';
    mValue->length = std::uint32_t(length);
}

BFString& BFString::operator+=(std::string_view text)
{
    Append(text);
    return *this;
}

void BFString::MakeUpper()
{
    if (!IsEmpty()) {
        MakeOwn(mValue->length);
        std::transform(mValue->text, mValue->text + mValue->length, mValue->text, [](unsigned char c) {
            const bool isAccented = c >= 0xE0 && c < 0xFF && c != 0xF7; // in Latin-1
            return char(isAccented ? c - 0x20 : std::toupper(c));
        });
    }
}

void BFString::MakeLower()
{
    if (!IsEmpty()) {
        MakeOwn(mValue->length);
        std::transform(mValue->text, mValue->text + mValue->length, mValue->text,
                       [](unsigned char c) { return char(std::tolower(c)); });
    }
}

void BFString::SetAt(int position, char character)
{
    if (position >= 0 && position < GetLength()) {
        MakeOwn(mValue->length);
        mValue->text[position] = character;
    }
}

void BFString::Truncate(int position)
{
    if (position >= 0 && position < GetLength()) {
        *this = Mid(0, position);
    }
}

void BFString::Crop(int start, int end)
{
    end = std::min(end, GetLength());
    if (start >= 0 && start < end && (start > 0 || end < GetLength())) {
        *this = Mid(start, end);
    }
}

void BFString::Replace(char from, char to)
{
    if (Find(from) >= 0) {
        MakeOwn(mValue->length);
        std::replace(mValue->text, mValue->text + mValue->length, from, to);
    }
}

void BFString::TrimSpaces()
{
    const std::size_t first = View().find_first_not_of(' ');
    if (first == std::string_view::npos) {
        Clear();
    } else {
        Crop(int(first), int(View().find_last_not_of(' ')) + 1);
    }
}

BFString BFString::Mid(int start, int end) const
{
    start = std::max(start, 0);
    end = std::min(end, GetLength());
    return start < end ? BFString(View().substr(std::size_t(start), std::size_t(end - start))) : BFString();
}

BFString BFString::MidCount(int start, int count) const
{
    return Mid(start, count > GetLength() ? GetLength() : start + count);
}

BFString BFString::Right(int count) const
{
    return Mid(GetLength() - std::min(count, GetLength()), GetLength());
}

BFString BFString::From(int position) const
{
    return Mid(position, GetLength());
}

BFString BFString::FormatZeroPadded(int value, int width)
{
    std::array<char, 32> text;
    std::snprintf(text.data(), text.size(), "%0*d", width, value);
    return text.data();
}

BFString BFString::FormatFloat(float value, int width, int precision)
{
    std::array<char, 64> text;
    std::snprintf(text.data(), text.size(), "%*.*f", width, precision, double(value));
    return text.data();
}

int BFString::Find(char character) const
{
    return FindCharFrom(character, 0);
}

int BFString::FindLast(char character) const
{
    return int(View().rfind(character));
}

int BFString::FindCharFrom(char character, int start) const
{
    return start < 0 ? -1 : int(View().find(character, std::size_t(start)));
}

int BFString::FindString(std::string_view text, int start) const
{
    return start < 0 ? -1 : int(View().find(text, std::size_t(start)));
}

bool BFString::FindFrom(int start, char character, int& position) const
{
    position = FindCharFrom(character, start);
    return position >= 0;
}

bool BFString::StartsWith(std::string_view text) const
{
    return !text.empty() && View().starts_with(text);
}

bool BFString::EndsWith(std::string_view text) const
{
    return View().ends_with(text);
}

bool BFString::Contains(std::string_view text) const
{
    return View().find(text) != std::string_view::npos;
}

void BFString::ReadBin(std::istream& in)
{
    const std::uint32_t length = ReadCount(in, 1);
    if (length > kLongestStored) {
        in.setstate(std::ios::failbit);
    }
    if (!in || length == 0) {
        Clear();
        return;
    }
    std::string text(length, '\0');
    in.read(text.data(), length);
    if (!text.starts_with('/')) {           // full paths stay as the system has them
        text = FromEditor(std::move(text)); // older versions also saved UTF-8
    }
    *this = text;
}

void BFString::WriteBin(std::ostream& out) const
{
    const std::string_view text = View().substr(0, kLongestStored);
    WriteBytes(out, std::uint32_t(text.size()));
    out << text;
}

void BFString::StreamOut(std::ostream& out) const
{
    out << View();
}

std::uint32_t BFString::GetBinarySize() const
{
    return std::uint32_t(4 + std::min(View().size(), kLongestStored));
}

std::ostream& operator<<(std::ostream& out, const BFString& text)
{
    return out << text.View();
}
