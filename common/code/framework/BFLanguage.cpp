#include "common/code/framework/BFLanguage.h"

#include "common/code/core/BFFileSystem.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr unsigned kSystemEnglish = 9;
constexpr unsigned kSystemFrench = 12;

struct Row {
    std::string_view name;
    unsigned systemLanguage;
    const char* filePrefix;
};
// In the order of BFLanguage::Index.
constexpr Row kRows[] = {
    {"english", kSystemEnglish, ""}, {"french", kSystemFrench, "fr_"},
    {"spanish", 10, "sp_"},          {"german", 7, "de_"},
    {"italian", 16, "it_"},
};

template <class Value> const Row& FindRow(const Value& value, Value Row::* field)
{
    const auto row = std::ranges::find(kRows, value, field);
    return row == std::end(kRows) ? kRows[0] : *row;
}

const Row& GetRow(int index)
{
    const bool isKnown = index >= BFLanguage::kEnglish && index <= BFLanguage::kItalian;
    return kRows[isKnown ? index - BFLanguage::kEnglish : 0];
}

} // namespace

BFLanguage::Choice BFLanguage::Choose(unsigned systemLanguage, bool isDemo)
{
    const unsigned language = systemLanguage & 0x3FF;
    const unsigned country = systemLanguage >> 10;
    const Row& row = FindRow(language, &Row::systemLanguage);
    // Every installed language has this sound bank.
    const bool isInstalled = !isDemo && BFFileSystem::Get().Exists(BFString(row.filePrefix) + "ding.fsb");
    return {.name = isInstalled ? row.name : kRows[0].name,
            .isNorthAmerica = (language == kSystemEnglish || language == kSystemFrench) &&
                              (country == 1 || country == 3 || country == 4)};
}

int BFLanguage::GetIndex(std::string_view name)
{
    BFString lower = name;
    lower.MakeLower();
    return int(&FindRow(lower.View(), &Row::name) - kRows) + kEnglish;
}

std::string_view BFLanguage::GetName(int index)
{
    return GetRow(index).name;
}

const char* BFLanguage::GetFilePrefix(int index)
{
    return GetRow(index).filePrefix;
}
