#pragma once

#include "code/shell/ShellPanel.h"

// The user's options, on five tabs. Closing it applies all changes, as the Apply button does.
class OptionsMenu final : public ShellPanel {
public:
    enum Child : std::uint16_t {
        kVideoTab = 5,
        kAudioTab,
        kGameTab,
        kControlsTab,
        kMultiplayerTab,
        kApplyButton
    };

    OptionsMenu();
    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void Enter() override;

    void NoteChange(bool mayApply); // mayApply enables the button; closing applies changes anyway

private:
    void ApplyAll();

    bool mIsChanged = false;
};
