#pragma once

// A rectangle on the screen or in a texture. Files store the fields in this order.
struct BFArea {
    float left = 0, top = 0, right = 0, bottom = 0;
};
