#pragma once

// Where the pointer may go, in pixels of the display. The edges belong to it.
class BFScreenRegion {
public:
    static void Set(int left, int top, int right, int bottom);
    static void SetFullScreen();
    static void Confine(int& x, int& y);
};
