#pragma once

#include "common/code/ui/BFContainer.h"

// Black bars above and below the picture of a cut-scene. They slide in and out, and hold two captions.
class BFLetterbox : public BFContainer {
public:
    void Show(bool on, int aspectWidth = 16, int aspectHeight = 9); // of the picture between them

    std::uint32_t GetFrameCount() const override { return 2; }
    void Update() override;
    void BuildGeometry() override;

private:
    bool mSlidesIn = false;
    float mStart = 0;  // game time in seconds
    float mHeight = 0; // of a bar, as a part of the screen
    float mPart = 0;   // that is visible now
};
