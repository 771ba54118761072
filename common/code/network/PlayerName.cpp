#include "common/code/network/PlayerName.h"

#include "common/code/core/BFText.h"

#include <algorithm>

namespace {

// Keeps only what players can tell apart: the fonts use the codes below Latin-1's accented letters for
// symbols, and chat shows a backquote as a space.
std::string TakeLetters(std::string_view name)
{
    constexpr std::uint8_t kLastSign = 0xA0;
    std::string letters(name);
    std::erase_if(letters, [](char c) {
        const auto letter = std::uint8_t(c);
        return letter <= ' ' || c == '`' || (letter >= 0x7F && letter <= kLastSign);
    });
    return letters;
}

} // namespace

bool LimitPlayerName(BFString& name)
{
    constexpr int kLongestName = 32;
    name.Truncate(kLongestName);
    return std::ranges::none_of(name.View(), [](char c) { return std::uint8_t(c) < ' ' || c == 0x7F; });
}

bool LooksLikeName(std::string_view name, std::string_view other)
{
    return EqualsAnyCase(TakeLetters(name), TakeLetters(other));
}
