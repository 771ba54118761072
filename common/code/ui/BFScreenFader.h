#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>

template <class T> struct BFHandlerRow;

// Fades a colour over the whole screen. kMsgFadeScreen starts a fade and replaces the current one.
class BFScreenFader : public BFContainer {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    void Update() override;
    void BuildGeometry() override;

    // Called when a kFadeThrough has covered the screen.
    static void SetCoveredCallback(std::function<void()> callback);

    void SetBelowMenu(bool on) { mIsBelowMenu = on; } // hides fades while a menu covers a running match

    // For saved games. A loaded fade resumes when the mission starts.
    void ReadState(std::istream& in);
    void WriteState(std::ostream& out) const;

private:
    enum Mode : std::uint8_t {
        kIdle,
        kFadeOut, // the colour disappears
        kFadeIn,
        kFadeThrough, // in, hold, out
        kFixed,
        kStop,
        kModeCount
    };
    struct Fade { // layout of the saved game
        BFColor colour = {0, 0, 0, 1};
        float fixedAlpha = 1;
        float start = 0; // game time; all times are in seconds
        float time = 0, holdTime = 0, outTime = 0;
        std::uint16_t mode = kIdle;
        std::uint8_t hasCovered = 0; // the callback has run, or isn't needed
        std::uint8_t isOverText = 0;
    };
    static const BFHandlerRow<BFScreenFader> kRows[3];

    void HandleFade(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage& message);
    void Cover();
    float GetCover(float time); // current opacity; sets kIdle at the end

    Fade mFade;
    Fade mSaved; // read from the saved game that is being loaded
    bool mIsBelowMenu = false;
};
