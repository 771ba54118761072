#pragma once

#include "code/shell/hud/HUDTextBox.h"

// Shows hints, unless the player has disabled them. In a hint, "%perform_action%" stands for the key of that
// action.
class HUDHintBox : public HUDTextBox {
public:
    void Subscribe() override;
    void Unsubscribe() override;

private:
    static const BFHandlerRow<HUDHintBox> kRows[1];
    void OnHint(const BFGameMessage& message);
};

BFString FillInKeyNames(const BFString& text);
