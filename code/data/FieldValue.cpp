/*
 * Converts texts to numbers, vocabulary indices, lower-case strings and paths, and numbers back to
 * text. Bad input isn't reported: a number becomes 0, and an unknown name or index becomes the
 * vocabulary's unknown value or, with kKeep, the old value.
 */
#include "code/data/FieldValue.h"

#include "code/data/FieldWays.h"
#include "common/code/core/BFFileSystem.h"

#include <cctype>
#include <charconv>
#include <cstdio>

namespace {

template <class T> T ParseNumber(std::string_view text)
{
    // For a text of blanks alone the search returns npos; the minimum then removes the whole text.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    // from_chars accepts a minus but no plus.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
    }
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    T number = 0;
    if (first < text.size() && (std::isdigit(std::uint8_t(text[first])) || text[first] == '.')) { // no "inf"
        // Trailing text is ignored, so "12abc" gives 12. On failure, such as a number out of
        // range, from_chars leaves the 0 in place.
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

bool EqualsAnyCase(std::string_view a, std::string_view b)
{
    // The bytes are passed as unsigned because tolower is undefined for negative characters.
    return std::ranges::equal(
        a, b, {}, [](std::uint8_t c) { return std::tolower(c); },
        [](std::uint8_t c) { return std::tolower(c); });
}

int Vocabulary::Find(std::string_view name, int old) const
{
    // A null name ends a list that doesn't fill the array.
    for (int i = 0; i < int(names.size()) && names[std::size_t(i)]; ++i) {
        const std::string_view known = names[std::size_t(i)];
        if (exact ? name == known : EqualsAnyCase(name, known)) {
            return i;
        }
    }
    return unknown == kKeep ? old : unknown;
}

int Vocabulary::Check(std::uint32_t number, int old) const
{
    if (number < names.size() && names[number]) {
        return int(number);
    }
    return unknown == kKeep ? old : unknown;
}

const char* Vocabulary::GetName(std::uint32_t value) const
{
    return value < names.size() && names[value] ? names[value] : "unknown"; // which reads back as such
}

BFString PrintFloat(float value)
{
    char text[32];
    // Keeps six significant digits: 0.1234567 becomes 0.123457.
    std::snprintf(text, sizeof(text), "%g", double(value));
    return text;
}

BFString PrintDecimals(float value, int digits)
{
    char text[64]; // the largest float has 39 digits before its point
    // Sign, point and terminator bring the 39 digits to 42 characters, so up to 22 decimals fit;
    // snprintf cuts off the rest.
    std::snprintf(text, sizeof(text), "%.*f", digits, double(value));
    return text;
}

void LowerCase::Parse(const BFString& text, BFString& value)
{
    value = text;
    value.MakeLower();
}

void FilePath::Parse(const BFString& text, BFString& value)
{
    value = MakeFilePath(text);
}
