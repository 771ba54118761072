#pragma once

#include "tools/makedata/heads/Face.h"
#include "tools/makedata/heads/HeadGrid.h"
#include "tools/makedata/pictures/Painter.h"

// The skin of a head, and what covers it closely: hair, caps and masks.

struct HeadLight { // how much light comes to each corner of the grid, from near and from far
    std::vector<float> near, far;
};
HeadLight FindLight(const HeadGrid& grid, const Clay& clay);

// The upper part of the texture, down to kSkinEnd, shows the skin; the rest has room for eyes and gear.
constexpr float kSkinEnd = 0.8f;
void PaintFace(PaintedPicture& picture, const HeadGrid& grid, const HeadLight& light, const Face& face);
// An eye as seen from in front, so far from the middle of its iris.
BFVector3 GetEyeColour(const Face& face, float aside, float above);
