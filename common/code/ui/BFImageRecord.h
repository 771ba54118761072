#pragma once

#include "common/code/ui/BFArea.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <vector>

// One piece of a component's picture.
struct BFImageFrame {
    BFArea texture;                                             // from 0 to 1
    BFArea place;                                               // pixels from the corner of the component
    std::array<bool, 8> isVisibleIn = {0, 0, 0, 0, 0, 0, 1, 1}; // by the state of the component

    bool IsVisibleIn(std::uint16_t state) const { return state >= isVisibleIn.size() || isVisibleIn[state]; }
};

// An image that components can share: pieces of a texture and where they go.
struct BFImageRecord {
    std::vector<BFImageFrame> frames;
    std::uint16_t width = 0, height = 0; // texture size in pixels; width 0: plain white

    void Read(std::istream& in);
};
