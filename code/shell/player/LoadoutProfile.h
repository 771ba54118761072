#pragma once

#include "code/simulation/Loadout.h"

// A load-out that is kept under a name: by the player for one of his squad, or for himself in matches. There
// the game itself keeps the last one for each side and class.
struct LoadoutProfile {
    static bool Read(const BFString& name, LoadoutProfile& profile); // false also when it may not be carried
    static bool Write(const BFString& name, const Loadout& loadout, std::int32_t team,
                      std::int32_t playerClass);
    static bool Delete(const BFString& name);
    static bool Validate(const Loadout& loadout);

    // Of the player's own soldier in a match. The names have no ending.
    static BFString ClassDefaultName(std::int32_t team, bool hasClasses, std::uint32_t playerClass);
    static bool IsReservedName(const BFString& name);
    static bool SaveClassDefault();
    static bool LoadClassDefault(); // else there is a built-in one for each
    static void ApplyClassBuiltIn();
    static void ApplyBuiltIn(); // for a game without classes

    std::int32_t mTeam = -1; // when it was kept, like the next three
    std::int32_t mClass = 0;
    std::int32_t mGameType = 0;
    Loadout mLoadout;
    std::uint8_t mIsForMatches = 0;
};
