#pragma once

// The area that the pointer is confined to, in display pixels, including its edges.
class BFScreenRegion {
public:
    static void Set(int left, int top, int right, int bottom);
    static void SetFullScreen();
    static void Confine(int& x, int& y);
};
