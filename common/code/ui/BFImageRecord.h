#pragma once

#include "common/code/ui/BFArea.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <vector>

// One piece of a component's picture.
struct BFImageFrame {
    BFArea texture; // from 0 to 1
    BFArea place;   // design pixels from the corner of the component
    std::array<bool, 8> isVisibleIn = {0, 0, 0, 0, 0, 0, 1, 1}; // by the state of the component

    bool IsVisibleIn(std::uint16_t state) const { return state >= isVisibleIn.size() || isVisibleIn[state]; }
};

// How the components that name it look: pieces of a texture and where they go.
struct BFImageRecord {
    std::vector<BFImageFrame> frames;
    std::uint16_t width = 0, height = 0; // of the texture in pixels; no width: a white one

    void Read(std::istream& in);
};
