#pragma once

#include "common/code/ui/BFContainer.h"

// The buttons "prev" and "next" with a draggable "thumb" between them. It asks its parent to scroll with
// kMsgUiScrollStep; the parent then sets the new position with SetUserValue, which moves the thumb.
class BFScrollBar : public BFContainer {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void OnClick(int x, int y, bool withSound) override; // a click beside the thumb scrolls by one step
    void OnChildMoved(BFComponent& child) override;      // scrolls when the thumb is dragged

    void SetUserValue(std::uint32_t position) override;
    void SetCount(int positions);
    void EnableArrows(bool up, bool down);
    void Step(int delta);

private:
    void PlaceThumb(int x, int y); // relative to the bar

    // mThumb is null unless all three exist.
    BFComponent *mUp = nullptr, *mDown = nullptr, *mThumb = nullptr;
    int mCount = 1;
    int mTrackStart = 0, mTrackLength = 1; // pixels that the thumb can travel
    int mStep = 0;                         // pixels per position; 0: more positions than pixels
};
