#pragma once

#include "code/shell/ShellPanel.h"

class LoadoutView;

// Saves a load-out under a name, loads one, and gives the selected item to the whole squad.
class LoadoutActionBar final : public ShellPanel {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void ApplyToAll();
    LoadoutView* FindView() const; // null without one
};
