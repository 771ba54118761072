#pragma once

#include "code/shell/ShellPanel.h"

class OzeSaveGameHeader;

// A summary of the game selected in SaveGamePanel.
class SavePreviewPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void Show(const OzeSaveGameHeader* game); // null: the running game
    void Clear() { ShowAll(false); }          // when no game is selected

private:
    void ShowAll(bool on);
};
