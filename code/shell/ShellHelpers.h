#pragma once

#include <optional>
#include <string>
#include <string_view>

// Small things that several screens need.

bool CreateFolder(const std::string& path);     // false also when it is there already
bool DeleteFileAtPath(const std::string& path); // no folder

// Where the pattern first begins, whatever the capitals; an empty one is nowhere.
std::optional<std::size_t> FindNoCase(std::string_view text, std::string_view pattern);
std::string RatingText(int count); // signs of the shell's font, in six places
