#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>

template <class T> struct BFHandlerRow;

// Covers the whole screen with a colour that comes and goes. kMsgFadeScreen starts a fade; a new one
// replaces it.
class BFScreenFader : public BFContainer {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    void Update() override;
    void BuildGeometry() override;

    // Called when a fade that comes and goes by itself has covered everything.
    static void SetCoveredCallback(std::function<void()> callback);

private:
    enum Mode : std::uint8_t {
        kIdle,
        kFadeOut, // of the cover
        kFadeIn,
        kFadeThrough, // in, a while, and out
        kFixed,
        kStop,
        kModeCount
    };
    static const BFHandlerRow<BFScreenFader> kRows[1];

    void HandleFade(const BFGameMessage& message);
    void Cover();
    float GetCover(float time); // now; at the end it becomes idle

    std::uint8_t mMode = kIdle;
    BFColor mColour = {0, 0, 0, 1};
    float mFixedAlpha = 1;
    float mStart = 0; // game time, as all here in seconds
    float mFadeTime = 0, mHoldTime = 0, mFadeOutTime = 0;
    bool mHasCovered = false; // and told it
};
