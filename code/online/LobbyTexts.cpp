#include "code/online/LobbyTexts.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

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
