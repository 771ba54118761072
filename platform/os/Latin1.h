#pragma once

#include <string>
#include <string_view>

// The game's texts are Latin-1, those of the system UTF-8.
std::string ToLatin1(std::string_view utf8); // drops characters that Latin-1 lacks
std::string ToUtf8(std::string_view latin1); // also reverses FromEditor
bool IsUtf8(std::string_view text);

// For what people write: files, their names and the command line, in UTF-8 or Latin-1. Characters that
// Latin-1 lacks stay UTF-8.
std::string FromEditor(std::string text);
