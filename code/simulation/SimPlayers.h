#pragma once

#include <cstdint>

class BFGameMessage;

// Handles players who take control of their humans, die, respawn and spectate.
class SimPlayers {
public:
    static void ApplyMovementSpeedOption();
    // Switches to the next player on the viewer's side. False if there is none.
    static bool SpectateNextPlayer(std::uint8_t viewer, std::uint8_t current, bool isForward);
    std::int32_t GetObservedHuman() const { return mObserved; } // chosen with the observe keys; -1: none

protected:
    SimPlayers() = default;
    void RegisterPlayerHandlers();
    void ForgetObservedHuman() { mObserved = -1; }

private:
    void HandleMissionBuilt(const BFGameMessage& message);
    void HandleTakeObject(const BFGameMessage& message);
    void HandleGiveObject(const BFGameMessage& message);
    void HandleRequestRespawn(const BFGameMessage& message);
    void HandleHumanDied(const BFGameMessage& message);
    void HandleHumanOut(const BFGameMessage& message);
    void HandleLeaveTeam(const BFGameMessage& message);
    void HandleSpectate(const BFGameMessage& message);
    void HandleObserve(const BFGameMessage& message);

    std::int32_t mObserved = -1;
};
