#pragma once

#include "code/shell/ShellMusic.h"
#include "code/shell/ShellPanel.h"

// Switches to the main menu's music when it opens.
class ShellMusicPanel final : public ShellPanel {
public:
    void SetVisible(bool on) override
    {
        ShellPanel::SetVisible(on);
        if (on) {
            PlayShellMusic(1);
        }
    }
};
