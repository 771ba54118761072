#pragma once

#include "common/code/core/BFBox.h"

#include <cstdint>
#include <span>
#include <vector>

class BFSimRoom;

// Boxes that designers have placed around obstacles to sounds, such as a van or a row of shelves.
class SoundObstructions {
public:
    void Load(); // reads them from the mission
    void Clear() { mZones.clear(); }
    // Only counts obstructions in the rooms of the sound's path.
    int GetLoss(const BFVector3& source, const BFVector3& listener,
                std::span<const std::uint16_t> rooms) const;

private:
    struct Zone {
        BFBox box;
        const BFSimRoom *first, *second; // rooms at its corners
        int loss;
    };
    std::vector<Zone> mZones;
};
