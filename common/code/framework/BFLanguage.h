#pragma once

#include <string_view>

// The languages that the game supports.
class BFLanguage {
public:
    enum Index { kEnglish = 1, kFrench, kSpanish, kGerman, kItalian };
    struct Choice {
        std::string_view name;
        bool isNorthAmerica;
    };

    // Picks the language for a system language id (see GetLanguageId); English if its files aren't installed.
    static Choice Choose(unsigned systemLanguage, bool isDemo);

    static int GetIndex(std::string_view name);  // case-insensitive; kEnglish for an unknown name
    static std::string_view GetName(int index);  // "english" for an unknown index
    static const char* GetFilePrefix(int index); // for localised sound files; empty for English
};
