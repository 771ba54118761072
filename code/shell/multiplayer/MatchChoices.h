#pragma once

#include "code/data/ItemData.h"
#include "code/main/OzeGameInfo.h"

#include <optional>

// The player's last choices in match menus, whose pages are recreated after each match.
struct MatchChoices {
    struct Character {
        BFString custom;        // name of a custom character
        std::uint8_t stock = 0; // used without a custom one
    };

    std::optional<OzeGameInfo> game;     // the game hosted last
    bool hadNormalHunts = true;          // false: reversed hunts
    std::array<Character, 2> characters; // indexed by side
    std::uint32_t playerClass = clsAssault;
};
