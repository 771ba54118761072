#pragma once

#include "platform/graphics/Types.h"

// Vertex layouts are identified by number: 8 and 9 are for skinned people; from 11 on, a second stream holds
// tangents.
constexpr int kVertexFormatCount = 16;

std::vector<gfx::Element> GetVertexElements(int format);
int GetElementSize(gfx::ElementType type); // in bytes
int GetVertexSize(int format, int stream); // in bytes; 0: no such stream
