#pragma once

#include "common/code/core/BFString.h"

#include <iosfwd>
#include <string>

// Reads the words of our small text formats. They are separated by spaces, tabs and line ends, except between
// double quotes. "//" comments run to the end of the line, "/*" comments to the next "*/".
class BFTextTokenizer {
public:
    explicit BFTextTokenizer(std::istream& in) : mIn(in) {}

    bool NextWord(); // false at the end
    bool NextWord(BFString& word);
    const BFString& GetWord() const { return mWord; }
    void StepBack() { mStepBack = !mAtEnd; } // NextWord returns the same word again

private:
    bool NextLine();

    std::istream& mIn;
    std::string mLine;
    std::size_t mCursor = 0;
    BFString mWord;
    bool mAtEnd = false;
    bool mStepBack = false;
};
