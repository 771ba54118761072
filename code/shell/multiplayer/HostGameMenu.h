#pragma once

#include "code/shell/ShellMenu.h"

// Games in the local network: to find one, or to host one.
class HostGameMenu final : public ShellMenu {
public:
    HostGameMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void Show(std::initializer_list<std::uint16_t> panels);
    void Start();

    bool mIsHosting = false; // on his way out
};
