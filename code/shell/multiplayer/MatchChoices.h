#pragma once

#include "code/data/ItemData.h"
#include "code/main/OzeGameInfo.h"

#include <optional>

// What the player chose last in the menus of a match, whose pages are built anew after each one.
struct MatchChoices {
    struct Character {
        BFString custom;        // the name of one that he has made
        std::uint8_t stock = 0; // else
    };

    std::optional<OzeGameInfo> game;     // that he has hosted
    bool hadNormalHunts = true;          // in it
    std::array<Character, 2> characters; // on each side
    std::uint32_t playerClass = clsAssault;
};
