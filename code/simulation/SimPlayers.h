#pragma once

#include <cstdint>

class BFGameMessage;

// Players: they take their humans, die, come back, and watch others meanwhile.
class SimPlayers {
public:
    static void ApplyMovementSpeedOption();
    // The next one of the viewer's own side. False: there is nobody else.
    static bool SpectateNextPlayer(std::uint8_t viewer, std::uint8_t current, bool isForward);
    std::int32_t GetObservedHuman() const { return mObserved; } // whom keys step through; -1: none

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
