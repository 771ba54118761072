#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;

// Which mods count. The game's data follow when the page is left.
class ModsPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    static void DeactivateAll(); // as for ranked games

private:
    void Fill();
    void Switch(BFTable& from, bool on);   // the selected one
    void ShowModInfo(BFTable& list) const; // of the selected one

    BFTable *mAvailable = nullptr, *mActive = nullptr; // children
    bool mIsChanged = false;
};
