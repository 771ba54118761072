#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

// The vertex attribute for a semantic, which declarations and translated shaders must agree on. -1: none.
constexpr int VertexSlot(Semantic semantic, int index)
{
    constexpr struct {
        int first, count;
    } kSlots[] = {{0, 1}, {1, 1}, {2, 2}, {4, 8}, {12, 1}, {13, 1}, {14, 1}, {15, 1}}; // in Semantic's order
    const auto& slot = kSlots[std::size_t(semantic)];
    return index >= 0 && index < slot.count ? slot.first + index : -1;
}

} // namespace gfx
