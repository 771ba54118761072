#pragma once

#include "code/shell/ShellPanel.h"

// The user's options, in five pages. Leaving it applies what was changed, too.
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

    void NoteChange(bool mayApply); // with the button; leaving applies it all the same

private:
    void ApplyAll();

    bool mIsChanged = false;
};
