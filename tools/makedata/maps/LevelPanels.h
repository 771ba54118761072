#pragma once

#include "tools/makedata/maps/Level.h"

// A flat face of a room that can be seen or touched: a part of its floor, walls, ceiling or blocks.
struct RoomPanel {
    void AddTo(Mesh& mesh) const; // leaves out the holes

    Panel panel;
    const LevelSurface* surface;
    bool isWalkable = false, isSolid = true;
    std::vector<BFBox> holes;
};

std::vector<RoomPanel> GetPanels(const Level& level, const LevelRoom& room);
