#pragma once

#include "code/shell/ShellMenu.h"

// A menu with the pages on which soldiers are equipped. The list of kept load-outs takes their place while it
// is open.
class LoadoutMenu : public ShellMenu {
public:
    using ShellMenu::ShellMenu;

    void ReturnToLinked() override; // from the list to these pages
    void OpenLoadoutListForSave() { OpenLoadoutList(true); }
    void OpenLoadoutListForLoad() { OpenLoadoutList(false); }
    void CloseLoadoutList();

private:
    void OpenLoadoutList(bool saves);

    std::vector<std::uint16_t> mHiddenByList; // panels
};
