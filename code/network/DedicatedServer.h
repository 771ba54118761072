#pragma once

#include "common/code/framework/BFRunnable.h"

class BFGameMessage;

// Hosts matches without a local player, by doing what a host's player would do in the menus. Plays the
// mission given on the command line or, without one, random missions.
class DedicatedServer final : public BFRunnable {
public:
    void Begin(); // starts the network, then hosts a game once the network is up

    void Update() override;
    const char* GetName() const override { return "Server"; }
    std::uint16_t GetClassID() const override { return 0; }

private:
    int InitHandlers() override;
    bool ChooseMissions() const; // false if the named mission isn't a multiplayer mission
    void HandleNetworkStarted(const BFGameMessage& message);
    void HandleGameState(const BFGameMessage& message);
    void HandleComing(const BFGameMessage& message);
    void StartWhenReady();
    void FollowAddress();
    void ForgetAbandonedMatch();

    // Both times come from GetTickMs, as each match resets the game's own clocks.
    std::uint32_t mRoundEnd = 0;
    std::uint32_t mAddressTime = 0; // last check for a new address
    bool mHasToldOfSides = false;   // players were told why the match can't start yet
    bool mIsAbandoned = false;      // all players have left since the match began
};
