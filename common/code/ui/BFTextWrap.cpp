#include "common/code/ui/BFTextWrap.h"

#include "common/code/ui/BFFont.h"

#include <algorithm>

namespace {

constexpr char kBreak = '`';
constexpr std::string_view kBlanks = " \t\n\r";

std::size_t FindEndOfWord(std::string_view text, std::size_t start)
{
    if (text[start] == '"') {
        const std::size_t quote = text.find('"', start + 1);
        if (quote != text.npos && text.substr(start, quote - start).find(kBreak) == text.npos) {
            start = quote;
        }
    }
    return std::min(text.find_first_of(kBlanks, start), text.size());
}

class Wrapper {
public:
    Wrapper(std::string_view text, const BFFont& font, int width) : mText(text), mFont(font), mWidth(width) {}

    void Place(std::size_t start, std::size_t end) // adds a word
    {
        while (start < end) {
            const std::size_t next = FindCut(start, end);
            if (mLine.length > 0 && !Fits(mLine.start, next)) {
                Break();
            }
            if (mLine.length == 0) {
                mLine.start = start;
            }
            mLine.length = next - mLine.start;
            start = next;
        }
    }
    void Break() { mLines.push_back(std::exchange(mLine, {})); }
    std::vector<BFTextLine> Finish()
    {
        if (mLine.length > 0) {
            Break();
        }
        return std::move(mLines);
    }

private:
    bool Fits(std::size_t start, std::size_t end) const
    {
        return mFont.GetTextWidth(mText.substr(start, end - start)) <= mWidth;
    }
    std::size_t FindCut(std::size_t start, std::size_t end) const // returns `end` if the word fits a line
    {
        std::size_t cut = start + 1;
        while (cut < end && Fits(start, cut + 1)) {
            ++cut;
        }
        const std::size_t blank = mText.substr(start, cut - start).find_last_of(kBlanks); // within quotes
        return cut == end || blank == mText.npos ? cut : start + blank + 1;
    }

    std::string_view mText;
    const BFFont& mFont;
    int mWidth;
    BFTextLine mLine; // the line being filled
    std::vector<BFTextLine> mLines;
};

} // namespace

std::vector<BFTextLine> WrapText(std::string_view text, const BFFont& font, int width)
{
    Wrapper lines(text, font, width);
    std::size_t start = 0;
    while ((start = text.find_first_not_of(kBlanks, start)) != text.npos) {
        const std::size_t next = FindEndOfWord(text, start);
        std::size_t end = next;
        for (; start < end && text[start] == kBreak; ++start) {
            lines.Break();
        }
        while (end > start && text[end - 1] == kBreak) {
            --end;
        }
        lines.Place(start, end);
        for (; end < next; ++end) {
            lines.Break();
        }
        start = next;
    }
    return lines.Finish();
}
