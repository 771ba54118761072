#pragma once

#include "common/code/ui/BFArea.h"

// The size of the screen that the interface is drawn on, in pixels.
struct BFScreenMetrics {
    static BFScreenMetrics& Get();

    void SetDisplaySize(float width, float height); // after a mode change; resets the viewport
    void Refresh();                                 // reads the renderer's viewport; once per drawing pass

    BFArea view = {0, 0, 640, 480}; // the viewport
    float displayWidth = 640, displayHeight = 480;

    float GetViewWidth() const { return view.right - view.left; }
    float GetViewHeight() const { return view.bottom - view.top; }
    float GetPixelWidth() const { return 1 / displayWidth; } // as a fraction of the display
    float GetPixelHeight() const { return 1 / displayHeight; }
};
