#pragma once

#include "common/code/ui/BFButton.h"

template <class T> struct BFHandlerRow;

// A button of the HUD, in the HUD colours that the player has chosen.
class BFTeamColourButton : public BFButton {
public:
    BFTeamColourButton() { mClickSound = kSilent; }
    void Read(std::istream& in) override;
    void Subscribe() override;
    void Unsubscribe() override;

    BFColor GetColor() const override;
    void UpdateScreenRect() override;
    void UpdateLabelColour() override;

private:
    void HandleForeground(const BFGameMessage& message);
    void HandleBackground(const BFGameMessage& message);
    BFColor Fade(BFColor colour) const;

    static const BFHandlerRow<BFTeamColourButton> kRows[2];

    BFColor mForeground = kNoColour, mDisabledForeground = kNoColour; // label colours
    BFColor mHighlight = kNoColour, mNormal = kNoColour;              // face colours
};
