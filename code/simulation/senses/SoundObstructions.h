#pragma once

#include "common/code/core/BFBox.h"

#include <vector>

class BFSimRoom;

// Boxes that designers have put where something stands in the way of sounds: a van, a row of shelves.
class SoundObstructions {
public:
    void Load(); // of the mission
    void Clear() { mZones.clear(); }
    int GetLoss(const BFVector3& source, const BFVector3& listener, const BFSimRoom& room) const;

private:
    struct Zone {
        BFBox box;
        const BFSimRoom *first, *second; // of its corners
        int loss;
    };
    std::vector<Zone> mZones;
};
