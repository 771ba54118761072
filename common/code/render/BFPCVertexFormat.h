#pragma once

#include "platform/graphics/Types.h"

// The layouts that vertex buffers can have. A batch names its own by number; 8 and 9 are for people, and from
// 11 on a second buffer holds tangents.
constexpr int kVertexFormatCount = 16;

std::vector<gfx::Element> GetVertexElements(int format);
int GetElementSize(gfx::ElementType type); // in bytes
int GetVertexSize(int format, int stream); // in bytes; 0: the format has no such stream
