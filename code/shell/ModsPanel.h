#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;

// Activates and deactivates mods. The game's data is reloaded when the page closes.
class ModsPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    static void DeactivateAll(); // required for ranked games

private:
    void Fill();
    void Switch(BFTable& from, bool on);   // moves the selected mod
    void ShowModInfo(BFTable& list) const; // describes the selected mod

    BFTable *mAvailable = nullptr, *mActive = nullptr; // child components
    bool mIsChanged = false;
};
