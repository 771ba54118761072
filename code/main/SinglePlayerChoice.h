#pragma once

#include "common/code/core/BFString.h"

#include <cstdint>

// The player's choices in the menus. They are kept for the debriefing and while a saved game is loaded.
struct SinglePlayerChoice {
    static constexpr std::int32_t kNewest = -1;

    BFString mMission;          // file name
    std::int32_t mNumber = 1;   // in the campaign, 1 to 16; 0: not part of it, such as a mod's mission
    std::int32_t mPart = 1;     // number of the current map within the mission
    bool mIsCampaign = false;   // a win unlocks the next mission
    bool mIsAlone = false;      // without a squad
    std::uint32_t mEnemies = 3; // in a hunt: 1 terrorists, 2 mercenaries, 3 militia
    std::uint8_t mSquadSize = 4;
    std::int32_t mRow = kNewest; // last row selected in the campaign's list
};
