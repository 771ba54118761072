#pragma once

#include <string_view>

// The pictures that posters show by themselves. No two posters of a round show the same one, and some keep
// that of their model. In a loaded game they stay as they were.
class BuiltInPosters {
public:
    // The file for a poster with this texture, or null.
    static const char* Choose(std::string_view texture, bool isLoaded);
    static void Reset(); // for the next mission
};
