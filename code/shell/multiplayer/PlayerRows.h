#pragma once

#include "common/code/ui/BFContainer.h"

// The rows in which a panel lists players, by team or all together. Find identifies them by name.
struct PlayerRows {
    struct Range {
        std::uint32_t first = 0, end = 0; // child indices
    };
    static PlayerRows Find(BFContainer& panel);
    void Clear(BFContainer& panel) const; // hides them and sets the column headings

    Range corvale, mercenaries, everybody;
};
