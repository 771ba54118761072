#pragma once

#include "code/shell/hud/HUDPanel.h"

// A framed text that disappears automatically: an animation of its label fades it out.
class HUDTextBox : public HUDPanel {
public:
    HUDTextBox() : HUDPanel(kFrameQuads) {}
    void Subscribe() override;
    void Unsubscribe() override;
    void ResetImageSize() override;
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    bool HandleMessage(const BFGameMessage& message) override; // kMsgShowHudText and kMsgShowTimedText

protected:
    struct Notice {
        BFString text;
        float seconds = -1; // below 0: same as the previous one
    };
    static bool ReadNotice(const BFGameMessage& message, Notice& notice);
    void Show(const Notice& notice);
    void Refresh() override;
    void DrawPieces() override;

private:
    static const BFHandlerRow<HUDTextBox> kRows[3];
    static void Hide(BFComponent& box);
    void HandleReset(const BFGameMessage&);

    float mFade = 1;
};
