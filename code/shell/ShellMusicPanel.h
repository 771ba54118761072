#pragma once

#include "code/shell/ShellMusic.h"
#include "code/shell/ShellPanel.h"

// Brings the music of the main menu back, when a mission's was playing.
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
