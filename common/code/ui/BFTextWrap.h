#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

class BFFont;

struct BFTextLine { // a range of the whole text
    std::size_t start = 0, length = 0;
};

// Wraps text between words to a width in pixels. A single word that is too wide is split, and words in double
// quotes stay together if possible. A backquote at either end of a word is a line break: "one` two `` three"
// has four lines, the third one empty.
std::vector<BFTextLine> WrapText(std::string_view text, const BFFont& font, int width);
