#pragma once

#include "common/code/ui/BFNumberBox.h"

// Shows its number in the child "value"; the buttons "prev" and "next" change it.
class BFSpinBox : public BFNumberBox {
public:
    BFSpinBox() { mClickSound = kSilent; }
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetUserValue(std::uint32_t value) override;
    void Step(int direction) override;
};
