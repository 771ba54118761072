#pragma once

#include "code/shell/ShellMenu.h"

// The way to games with others: by the online service, or in the local network. Both need the network, which
// starts in the background.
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
    bool mMustRestart = false; // once the network of before is down
};
