#pragma once

#include "common/code/ui/BFArea.h"

#include <array>
#include <cstdint>

// What the world marks in a view while drawing it, for the display to show on top. Positions are in pixels of
// the display.
struct HUDMarkers {
    struct Thing { // a usable object
        std::int32_t object = -1;
        BFArea area;
        bool isShown = false;
    };
    struct Mate {
        std::int32_t object = -1;
        float x = 0, y = 0;
        float distance = 0;
        bool isShown = false;
    };

    std::array<Thing, 10> things;
    std::array<Mate, 34> mates;
};

inline std::array<HUDMarkers, 2> gHUDMarkers; // by view
