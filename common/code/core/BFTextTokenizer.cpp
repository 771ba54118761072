#include "common/code/core/BFTextTokenizer.h"

#include "platform/os/Latin1.h"

#include <algorithm>
#include <istream>

namespace {

constexpr std::size_t kLongestLine = 1023; // the rest is ignored

} // namespace

bool BFTextTokenizer::NextWord()
{
    if (mStepBack) {
        mStepBack = false;
        return true;
    }
    for (;;) {
        mCursor = mLine.find_first_not_of(" \t", mCursor);
        std::string_view rest = mCursor < mLine.size() ? std::string_view(mLine).substr(mCursor) : "";
        if (rest.empty() || rest.starts_with("//")) {
            if (!NextLine()) {
                return false;
            }
        } else if (rest.starts_with("/*")) {
            std::size_t end = mLine.find("*/", mCursor + 2);
            while (end == std::string::npos) {
                if (!NextLine()) {
                    return false;
                }
                end = mLine.find("*/");
            }
            mCursor = end + 2;
        } else {
            const bool quoted = rest.starts_with('"');
            rest.remove_prefix(quoted ? 1 : 0);
            mWord = rest.substr(0, rest.find_first_of(quoted ? "\"" : " \t"));
            mCursor += std::size_t(mWord.GetLength()) + (quoted ? 2 : 0);
            return true;
        }
    }
}

bool BFTextTokenizer::NextWord(BFString& word)
{
    const bool found = NextWord();
    word = mWord;
    return found;
}

bool BFTextTokenizer::NextLine()
{
    mCursor = 0;
    if (!std::getline(mIn, mLine)) {
        mLine.clear();
        mWord.Clear();
        mAtEnd = true;
        return false;
    }
    mLine = FromEditor(std::move(mLine));
    mLine.resize(std::min({mLine.size(), mLine.find('\r'), kLongestLine}));
    return true;
}
