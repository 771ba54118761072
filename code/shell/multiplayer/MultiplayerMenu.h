#pragma once

#include "code/shell/ShellMenu.h"

// The menu for playing online or on the local network. Either choice starts the network in the background.
class MultiplayerMenu final : public ShellMenu {
public:
    MultiplayerMenu();
    ~MultiplayerMenu() override;
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void Listen(bool on);
    void StartNetwork();
    void CancelNetwork();
    void HandleNetworkStarted(const BFGameMessage& message);
    void HandleNetworkStopped(const BFGameMessage& message);

    bool mIsListening = false;
    bool mInLan = false;
    bool mMustRestart = false; // once the old network has stopped
};
