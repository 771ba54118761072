#pragma once

#include <string_view>

// The languages the program speaks.
class BFLanguage {
public:
    enum Index { kEnglish = 1, kFrench, kSpanish, kGerman, kItalian };
    struct Choice {
        std::string_view name;
        bool isNorthAmerica;
    };

    // For the system's language id (see GetLanguageId); English when the files of that language aren't
    // installed.
    static Choice Choose(unsigned systemLanguage, bool isDemo);

    static int GetIndex(std::string_view name);  // in any letter case; kEnglish for an unknown name
    static std::string_view GetName(int index);  // "english", also for an unknown index
    static const char* GetFilePrefix(int index); // of sounds in that language; none for English
};
