#pragma once

#include "tools/makedata/heads/Face.h"
#include "tools/makedata/heads/HeadGrid.h"
#include "tools/makedata/pictures/Painter.h"

// Paints the skin of a head and what covers it closely: hair, caps and masks.

struct HeadLight { // ambient light at each grid corner, after near and far occlusion
    std::vector<float> near, far;
};
HeadLight FindLight(const HeadGrid& grid, const Clay& clay);

// The texture shows the skin down to kSkinEnd, and eyes and gear below that.
constexpr float kSkinEnd = 0.8f;
void PaintFace(PaintedPicture& picture, const HeadGrid& grid, const HeadLight& light, const Face& face);
// The colour of an eye at this distance from the middle of its iris, in metres as seen from the front.
BFVector3 GetEyeColour(const Face& face, float aside, float above);
