#pragma once

#include "tools/makedata/Level.h"

// All flat faces of a room that can be seen or touched: floor, walls, ceiling and blocks.
struct RoomPanel {
    // At the edges of what is cut out, and further so that no piece is longer than this.
    std::vector<float> GetCuts(const BFVector3& side, float longest) const;
    bool IsHole(const BFVector3& point) const;

    Panel panel;
    const LevelSurface* surface;
    bool isWalkable = false;
    std::vector<BFBox> holes;
};

std::vector<RoomPanel> GetPanels(const Level& level, const LevelRoom& room);
