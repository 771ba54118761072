#pragma once

#include "code/shell/ShellMenu.h"

// The menu for hosting and finding games on the local network.
class HostGameMenu final : public ShellMenu {
public:
    HostGameMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void Show(std::initializer_list<std::uint16_t> panels);
    void Start();

    bool mIsHosting = false; // the game starts once the menu has closed
};
