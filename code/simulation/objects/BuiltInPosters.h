#pragma once

#include <string_view>

// The pictures that posters show by themselves. No two posters of a round show the same one, and some keep
// that of their model.
class BuiltInPosters {
public:
    static const char* Choose(std::string_view texture); // the file for a poster with this texture, or null
    static void Reset();                                 // for the next mission
};
