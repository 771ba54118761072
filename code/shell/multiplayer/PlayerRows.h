#pragma once

#include "common/code/ui/BFContainer.h"

// The rows in which a panel lists players: of both teams, or of everybody. They are found by their names.
struct PlayerRows {
    struct Range {
        std::uint32_t first = 0, end = 0; // children
    };
    static PlayerRows Find(BFContainer& panel);
    void Clear(BFContainer& panel) const; // hides them, and writes their heads

    Range corvale, mercenaries, everybody;
};
