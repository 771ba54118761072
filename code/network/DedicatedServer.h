#pragma once

#include "common/code/framework/BFRunnable.h"

class BFGameMessage;

// Hosts matches where nobody sits, by doing what a host's player would do in the menus. It plays the mission
// of the command line, or any of its kind.
class DedicatedServer final : public BFRunnable {
public:
    void Begin(); // starts the network, and with it the game

    void Update() override;
    const char* GetName() const override { return "Server"; }
    std::uint16_t GetClassID() const override { return 0; }

private:
    int InitHandlers() override;
    bool ChooseMissions() const; // false where the named one is none for several players
    void HandleNetworkStarted(const BFGameMessage& message);
    void HandleGameState(const BFGameMessage& message);
    void HandleComing(const BFGameMessage& message);
    void StartWhenReady();
    void FollowAddress();
    void ForgetAbandonedMatch();

    float mRoundEnd = 0;          // of the system's time, as the next one
    float mAddressTime = 0;       // when it last looked for another one
    bool mHasToldOfSides = false; // since all have been ready
    bool mIsAbandoned = false;    // everybody has left since the match began
};
