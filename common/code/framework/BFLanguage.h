#pragma once

#include <string_view>

// The languages the program speaks, numbered as by "-language" and the game manager: 1 english, 2 french,
// 3 spanish, 4 german, 5 italian.
class BFLanguage {
public:
    struct Choice {
        std::string_view name;
        bool isNorthAmerica;
    };

    // For the system's language id (see GetLanguageId); English when the files of that language aren't
    // installed.
    static Choice Choose(unsigned systemLanguage, bool isDemo);

    static int GetIndex(std::string_view name);  // in any letter case; 1 for an unknown name
    static const char* GetFilePrefix(int index); // of sounds in that language; none for English
};
