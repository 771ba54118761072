#pragma once

#include "code/simulation/Loadout.h"

// A load-out saved under a name, for a member of the squad or for the player's own soldier in matches. In
// matches, the game also saves the last one for each team and class.
struct LoadoutProfile {
    static bool Read(const BFString& name, LoadoutProfile& profile); // false also if it isn't allowed now
    static bool Write(const BFString& name, const Loadout& loadout, std::int32_t team,
                      std::int32_t playerClass);
    static bool Delete(const BFString& name);
    static bool Validate(const Loadout& loadout);

    // For the player's own soldier in a match. The names have no file extension.
    static BFString ClassDefaultName(std::int32_t team, bool hasClasses, std::uint32_t playerClass);
    static bool IsReservedName(const BFString& name);
    static bool SaveClassDefault();
    static bool LoadClassDefault(); // false: there is only the built-in one
    static void ApplyClassBuiltIn();
    static void ApplyBuiltIn();       // used in games without classes
    static void LoadClassEquipment(); // the saved default, or the built-in one

    std::int32_t mTeam = -1; // team, class and game type when it was saved
    std::int32_t mClass = 0;
    std::int32_t mGameType = 0;
    Loadout mLoadout;
    std::uint8_t mIsForMatches = 0;
};
