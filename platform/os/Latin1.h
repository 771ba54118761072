#pragma once

#include <string>
#include <string_view>

// The game's texts have one byte for each character, those of the system are UTF-8.
std::string ToLatin1(std::string_view utf8); // drops what has no character below 256
std::string ToUtf8(std::string_view latin1);
bool IsUtf8(std::string_view text);
