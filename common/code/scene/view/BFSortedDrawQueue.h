#pragma once

#include "common/code/scene/view/BFDrawInstance.h"

#include <optional>

// Draws later what the nodes of a camera hand over: by priority, the highest first, and then from back to
// front.
class BFSortedDrawQueue {
public:
    void Reset() { mUsed = 0; }
    void Add(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node, int category);
    void Flush(BFCamera& camera); // draws all and is empty again

private:
    struct BFQueuedDraw {
        std::optional<BFDrawInstance> instance;
        bool alternateVision = false;
        std::vector<BFPassEntry> lights;
    };
    struct Place {
        std::uint32_t priority;
        float distance; // of the nearest point
        std::uint32_t index;
    };
    static void Draw(const BFQueuedDraw& item, BFCamera& camera);

    // Kept from frame to frame, so that a frame like the last one needs no memory.
    std::vector<BFQueuedDraw> mItems;
    std::vector<Place> mOrder;
    std::size_t mUsed = 0;
};
