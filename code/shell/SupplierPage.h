#pragma once

#include "code/shell/ShellPage.h"

// Pictures of the squad's equipment suppliers, one at a time.
class SupplierPage final : public ShellPage {
public:
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void Refresh();

    int mPicture = 0;
};
