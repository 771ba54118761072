#pragma once

#include "code/shell/ShellMenu.h"

// Base of the menus with equipment panels. The list of saved load-outs replaces those panels while it is
// open.
class LoadoutMenu : public ShellMenu {
public:
    using ShellMenu::ShellMenu;

    void ReturnToLinked() override; // with the list open, only closes the list
    void OpenLoadoutListForSave() { OpenLoadoutList(true); }
    void OpenLoadoutListForLoad() { OpenLoadoutList(false); }
    void CloseLoadoutList();

private:
    void OpenLoadoutList(bool saves);

    std::vector<std::uint16_t> mHiddenByList; // indices of panels
};
