#pragma once

#include "common/code/core/BFString.h"

// Splits text into words; text in double quotes is one word. The text must outlive the tokenizer.
class BFTokenizer {
public:
    BFTokenizer() = default;
    explicit BFTokenizer(std::string_view text) { SetText(text); }

    void SetText(std::string_view text);

    void SkipDelimiters();
    BFString NextToken(); // empty at the end
    bool IsAtEnd() const { return mPosition >= mText.size(); }
    std::size_t GetPosition() const { return mPosition; }

private:
    static constexpr std::string_view kDelimiters = " \t\n\r";

    BFString NextQuoted();

    std::string_view mText;
    std::size_t mPosition = 0;
};
