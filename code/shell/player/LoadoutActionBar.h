#pragma once

#include "code/shell/ShellPanel.h"

class LoadoutView;

// Keeps what somebody carries under a name, and gives it to others.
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
