#include "common/code/core/BFText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdio>

namespace {

int ToLower(std::uint8_t character)
{
    return std::tolower(character);
}

template <class T> T ParseNumber(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    if (text.starts_with('+')) {
        text.remove_prefix(1);
    }
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    T number = 0;
    if (first < text.size() && (std::isdigit(std::uint8_t(text[first])) || text[first] == '.')) { // no "inf"
        std::from_chars(text.data(), text.data() + text.size(), number);
    }
    return number;
}

} // namespace

std::int64_t ParseInt(std::string_view text)
{
    return ParseNumber<std::int64_t>(text);
}

float ParseFloat(std::string_view text)
{
    return ParseNumber<float>(text);
}

BFString PrintFloat(float value)
{
    char text[32];
    std::snprintf(text, sizeof(text), "%g", double(value));
    return text;
}

bool EqualsAnyCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, ToLower, ToLower);
}

bool IsBeforeAnyCase(std::string_view a, std::string_view b)
{
    return std::ranges::lexicographical_compare(a, b, {}, ToLower, ToLower);
}
