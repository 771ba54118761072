#pragma once

#include "common/code/core/BFString.h"

#include <span>

// Replaces forbidden words with stars. Only whole words count, unless the list has a "!" before them. An
// entry that starts with "#" is a comment. Returns false if nothing was replaced.
bool CoverWords(BFString& text, std::span<const BFString> words);
bool FilterChat(BFString& text); // uses the list in the string tables
