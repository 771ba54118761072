#pragma once

#include "tools/makedata/Level.h"

// All flat faces of a room that can be seen or touched: floor, walls, ceiling and blocks.
struct RoomPanel {
    std::vector<float> GetCuts(const BFVector3& side) const; // at the edges of what is cut out, from 0 to 1
    bool IsHole(const BFVector3& point) const;

    Panel panel;
    const LevelSurface* surface;
    bool isWalkable = false, isSolid = true;
    std::vector<BFBox> holes;
};

std::vector<RoomPanel> GetPanels(const Level& level, const LevelRoom& room);
