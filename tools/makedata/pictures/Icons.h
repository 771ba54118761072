#pragma once

#include "tools/makedata/pictures/Painter.h"

struct ModelSource;

// A thing as one sees it from its right side, as large as fits: white with a dark rim, like all pictures of
// things, so that it can take any colour. Lines show where one part stands out before another.
PaintedPicture DrawIcon(const ModelSource& model, std::uint32_t width, std::uint32_t height);
