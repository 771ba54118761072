#include "code/online/LobbyTexts.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

bool IsSameTextNoCase(std::string_view a, std::string_view b)
{
    const auto toLower = [](char letter) { return std::tolower(std::uint8_t(letter)); };
    return std::ranges::equal(a, b, {}, toLower, toLower);
}

bool ParseWholeNumber(const std::string& text, std::int32_t& number)
{
    char* end = nullptr;
    const long long value = std::strtoll(text.c_str(), &end, 0);
    if (text.empty() || *end != '\0') {
        return false;
    }
    number = std::int32_t(value); // addresses come with and without a sign
    return true;
}
