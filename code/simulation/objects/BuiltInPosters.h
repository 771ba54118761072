#pragma once

#include <string_view>

// Chooses the built-in pictures of posters. Each is used once per mission, and some posters keep the picture
// of their model. A game loaded in the same session keeps them.
class BuiltInPosters {
public:
    // The image file for a poster with this texture; null if it keeps its own.
    static const char* Choose(std::string_view texture, bool isLoaded);
    static void Reset(); // once per mission
};
