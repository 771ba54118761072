#pragma once

#include "common/code/ui/BFContainer.h"

class BFLabel;
template <class T> struct BFHandlerRow;

// Black bars above and below the picture of a cut-scene. They slide in and out, and hold two captions.
class BFLetterbox : public BFContainer {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    void Show(bool on, int aspectWidth = 16, int aspectHeight = 9); // of the picture between them

    std::uint32_t GetFrameCount() const override { return 2; }
    void Update() override;
    void BuildGeometry() override;

private:
    static const BFHandlerRow<BFLetterbox> kRows[4];

    void HandleLook(const BFGameMessage& message);
    void HandleCaption(const BFGameMessage& message);
    void HandleReset(const BFGameMessage& message);
    void PlaceCaptions(const BFLabel& first);

    bool mSlidesIn = false;
    bool mFades = true;          // while it slides
    float mStart = 0;            // game time in seconds
    float mBarHeight = 0;        // as a part of the screen
    float mPart = 0;             // that is visible now
    float mCaptionHeight = 0.1f; // above the lower edge, as a part of the screen
};
