#pragma once

#include "code/shell/ShellMenu.h"

// The menu after a mission: shows the results and leads back to the other menus.
class DebriefMenu final : public ShellMenu {
public:
    DebriefMenu();
    void SetVisible(bool on) override;
    void ReturnToLinked() override; // returns to the main menu

private:
    void OnButton(std::uint16_t child) override;
    void ShowResults(bool slides);
    void LoadNewestSave();
    void LoadAutosave();
    void Continue();
};
