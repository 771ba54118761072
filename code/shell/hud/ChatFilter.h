#pragma once

#include "common/code/core/BFString.h"

#include <span>

// Puts stars over words that nobody wants to read. Only whole words count, unless a "!" stands before one in
// the list; a "#" begins a comment. False: there was none.
bool CoverWords(BFString& text, std::span<const BFString> words);
bool FilterChat(BFString& text); // by the list in the string tables
