#pragma once

#include "common/code/core/BFString.h"

#include <cstdint>

// What the player chose in the menus. It stays for the debriefing and while a saved game is read.
struct SinglePlayerChoice {
    static constexpr std::int32_t kNewest = -1;

    BFString mMission;          // its file
    std::int32_t mNumber = 1;   // in the campaign, 1 to 16; 0: of no mission there, such as a mod's
    std::int32_t mPart = 1;     // grows with every change to the next map
    bool mIsCampaign = false;   // a win unlocks the next mission
    bool mIsAlone = false;      // without a squad
    std::uint32_t mEnemies = 3; // whom a hunt is for: 1 terrorists, 2 mercenaries, 3 militia
    std::uint8_t mSquadSize = 4;
    std::int32_t mRow = kNewest; // that was clicked last in the campaign's list
};
