#pragma once

#include "code/shell/ShellMenu.h"
#include "code/shell/multiplayer/LobbyListener.h"

// The menu of players signed in to the online service.
class OnlineMenu final : public ShellMenu, public LobbyListener<OnlineMenu> {
public:
    OnlineMenu();
    void SetVisible(bool on) override;
    void ReturnToLinked() override; // asks first, as it ends the session

    void OnLobbyEvent(LobbyEvent event, const BFGameMessage& message);

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void Show(std::initializer_list<std::uint16_t> panels);
    void StartOnlineHost();

    bool mIsHosting = false; // the game starts once the menu has closed
};
