#pragma once

#include "common/code/core/BFTypeText.h"

#include <string_view>
#include <utility>

// BFString's counterpart for 16-bit characters: copies share their text.
class BFUnicodeString {
public:
    struct StringValue;

    BFUnicodeString() = default;
    BFUnicodeString(std::u16string_view text);
    BFUnicodeString(const BFUnicodeString& other);
    BFUnicodeString(BFUnicodeString&& other) noexcept : mValue(std::exchange(other.mValue, nullptr)) {}
    ~BFUnicodeString();
    BFUnicodeString& operator=(BFUnicodeString other) noexcept;

    std::u16string_view View() const;
    std::uint32_t GetCapacity() const; // buffer size, including the terminating zero

private:
    StringValue* mValue = nullptr; // null is empty
};

template <> inline constexpr std::uint32_t kBFElementSize<BFUnicodeString> = 4;
