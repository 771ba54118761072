#pragma once

#include "code/shell/hud/HUDTextBox.h"

// Tells how to play, unless the player doesn't want that. "%perform_action%" in a text is the name of its
// key.
class HUDHintBox : public HUDTextBox {
public:
    void Subscribe() override;
    void Unsubscribe() override;

private:
    static const BFHandlerRow<HUDHintBox> kRows[1];
    void OnHint(const BFGameMessage& message);
};

BFString FillInKeyNames(const BFString& text);
