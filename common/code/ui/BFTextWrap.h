#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

class BFFont;

struct BFTextLine { // of a longer text
    std::size_t start = 0, length = 0;
};

// Breaks a text between its words, so that no line is wider than so many pixels. A word that is too wide
// alone is cut, and words in double quotes stay together when they can. A backquote at either end of a word
// is a line break: "one` two `` three" has four lines, the third of them empty.
std::vector<BFTextLine> WrapText(std::string_view text, const BFFont& font, int width);
