#pragma once

#include "common/code/scene/view/BFDrawInstance.h"

#include <optional>

// Defers drawing the geometry of a camera's nodes and sorts it: highest priority first, then back to front.
class BFSortedDrawQueue {
public:
    void Reset() { mUsed = 0; }
    void Add(const BFCamera& camera, BFSceneNode& geometry, BFXformObject& node, int category);
    void Flush(BFCamera& camera); // draws and removes everything

private:
    struct BFQueuedDraw {
        std::optional<BFDrawInstance> instance;
        bool alternateVision = false;
        std::vector<BFPassEntry> lights;
    };
    struct Place {
        std::uint32_t priority;
        float distance; // measured to the nearest point
        std::uint32_t index;
    };
    static void Draw(const BFQueuedDraw& item, BFCamera& camera);

    // Kept between frames to avoid allocations.
    std::vector<BFQueuedDraw> mItems;
    std::vector<Place> mOrder;
    std::size_t mUsed = 0;
};
