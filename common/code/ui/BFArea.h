#pragma once

// A part of the screen or of a texture. Files hold it in this order.
struct BFArea {
    float left = 0, top = 0, right = 0, bottom = 0;
};
