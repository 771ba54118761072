#include "code/shell/hud/ChatFilter.h"

#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <cctype>
#include <vector>

namespace {

constexpr std::size_t kShortest = 3; // letters; shorter texts and words are ignored

bool IsLetter(char character)
{
    return std::isalpha(static_cast<unsigned char>(character)) != 0;
}

BFString ToLower(BFString text)
{
    text.MakeLower();
    return text;
}

bool CoverWord(std::string& text, std::string_view entry)
{
    const bool isAnywhere = entry.starts_with('!');
    const std::string word(ToLower(entry.substr(isAnywhere ? 1 : 0)));
    const std::string lower(ToLower(text));
    bool isFound = false;
    for (std::size_t at = lower.find(word); at != std::string::npos; at = lower.find(word, at + 1)) {
        const std::size_t end = at + word.size();
        const bool isWhole =
            (at == 0 || !IsLetter(lower[at - 1])) && (end == lower.size() || !IsLetter(lower[end]));
        if (isAnywhere || isWhole) {
            std::fill_n(text.begin() + std::ptrdiff_t(at), word.size(), '*');
            isFound = true;
        }
    }
    return isFound;
}

} // namespace

bool CoverWords(BFString& text, std::span<const BFString> words)
{
    if (text.View().size() < kShortest) {
        return false;
    }
    std::string covered(text.View());
    bool isFound = false;
    for (const BFString& word : words) {
        const bool counts = word.View().size() >= kShortest && !word.StartsWith("#");
        isFound |= counts && CoverWord(covered, word);
    }
    text = covered;
    return isFound;
}

bool FilterChat(BFString& text)
{
    constexpr std::uint32_t kTable = 116;
    BFStrMgr& texts = *BFStrMgr::Get();
    std::vector<BFString> words;
    for (std::uint32_t i = 0; texts.HasString(TextId(kTable, i)); ++i) {
        words.push_back(texts.GetString(TextId(kTable, i)));
    }
    return CoverWords(text, words);
}
