#pragma once

#include <string_view>

// Chooses built-in pictures for posters. Each picture is used once per mission, and some posters keep that of
// their model. A game loaded in the same session shows the same pictures again.
class BuiltInPosters {
public:
    // The image file for a poster with this texture; null if it keeps its own.
    static const char* Choose(std::string_view texture, bool isLoaded);
    static void Reset(); // once per mission
};
