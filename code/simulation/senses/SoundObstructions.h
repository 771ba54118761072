#pragma once

#include "common/code/core/BFBox.h"

#include <cstdint>
#include <span>
#include <vector>

class BFSimRoom;

// Boxes that designers have put where something stands in the way of sounds: a van, a row of shelves.
class SoundObstructions {
public:
    void Load(); // of the mission
    void Clear() { mZones.clear(); }
    // Only what stands in the rooms by which the sound comes.
    int GetLoss(const BFVector3& source, const BFVector3& listener,
                std::span<const std::uint16_t> rooms) const;

private:
    struct Zone {
        BFBox box;
        const BFSimRoom *first, *second; // of its corners
        int loss;
    };
    std::vector<Zone> mZones;
};
