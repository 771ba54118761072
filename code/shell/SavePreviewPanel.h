#pragma once

#include "code/shell/ShellPanel.h"

class OzeSaveGameHeader;

// What the chosen saved game is about.
class SavePreviewPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void Show(const OzeSaveGameHeader* game); // null: the running one
    void Clear() { ShowAll(false); }          // none is chosen

private:
    void ShowAll(bool on);
};
