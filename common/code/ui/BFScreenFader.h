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

    void SetBelowMenu(bool on) { mIsBelowMenu = on; } // a match goes on below it, and so do fades, unseen

    // In saved games. What was read goes on once the mission is played.
    void ReadState(std::istream& in);
    void WriteState(std::ostream& out) const;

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
    struct Fade { // as it stands in the file
        BFColor colour = {0, 0, 0, 1};
        float fixedAlpha = 1;
        float start = 0; // game time, as all here in seconds
        float time = 0, holdTime = 0, outTime = 0;
        std::uint16_t mode = kIdle;
        std::uint8_t hasCovered = 0; // and told it
        std::uint8_t isOverText = 0;
    };
    static const BFHandlerRow<BFScreenFader> kRows[3];

    void HandleFade(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage& message);
    void Cover();
    float GetCover(float time); // now; at the end it becomes idle

    Fade mFade;
    Fade mSaved; // of the game that is being loaded
    bool mIsBelowMenu = false;
};
