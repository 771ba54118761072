#pragma once

#include "common/code/ui/BFArea.h"

#include <array>
#include <cstdint>

// Objects and teammates that the HUD marks in a view, collected while the world is drawn. Positions are in
// pixels of the whole display.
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

inline std::array<HUDMarkers, 2> gHUDMarkers; // indexed by view
