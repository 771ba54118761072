#pragma once

#include "tools/makedata/pictures/Painter.h"

struct ModelSource;

// Draws a model from its right side, as large as fits: white with a dark rim, so that it can be tinted like
// all icons. Lines show where one part is in front of another.
PaintedPicture DrawIcon(const ModelSource& model, std::uint32_t width, std::uint32_t height);
