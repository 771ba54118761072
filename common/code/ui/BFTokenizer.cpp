#include "common/code/ui/BFTokenizer.h"

void BFTokenizer::SetText(std::string_view text)
{
    *this = BFTokenizer();
    mText = text;
}

void BFTokenizer::SkipDelimiters()
{
    mPosition = std::min(mText.find_first_not_of(kDelimiters, mPosition), mText.size());
}

BFString BFTokenizer::NextToken()
{
    SkipDelimiters();
    if (IsAtEnd()) {
        return {};
    }
    if (mText[mPosition] == '"') {
        return NextQuoted();
    }
    const std::size_t start = mPosition;
    mPosition = std::min(mText.find_first_of(kDelimiters, start), mText.size());
    return mText.substr(start, mPosition - start);
}

BFString BFTokenizer::NextQuoted()
{
    std::string token;
    while (++mPosition < mText.size() && mText[mPosition] != '"') {
        const char next = mPosition + 1 < mText.size() ? mText[mPosition + 1] : '\0';
        if (mText[mPosition] == '\\') { // escapes quotes and backslashes, otherwise dropped
            if (next != '"' && next != '\\') {
                continue;
            }
            ++mPosition;
        }
        token += mText[mPosition];
    }
    mPosition = std::min(mPosition + 1, mText.size());
    return token;
}
