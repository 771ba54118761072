#pragma once

#include "common/code/ui/BFContainer.h"

class BFLabel;
template <class T> struct BFHandlerRow;

// Black bars above and below a cut-scene. They slide in and out, and hold two captions.
class BFLetterbox : public BFContainer {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    void Show(bool on, int aspectWidth = 16, int aspectHeight = 9); // aspect ratio between the bars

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
    bool mFades = true;          // the bars fade while sliding
    float mStart = 0;            // game time in seconds
    float mBarHeight = 0;        // as a fraction of the screen
    float mPart = 0;             // visible fraction of the bars
    float mCaptionHeight = 0.1f; // above the lower edge, as a fraction of the screen
};
