#pragma once

class BFGameMessage;
class BFString;

// The order in which a mission starts, from its file to the moment when the players may move.
class SimMissionLoad {
protected:
    SimMissionLoad() = default;
    void RegisterMissionHandlers();

private:
    void HandleLoadMission(const BFGameMessage& message);
    static bool LoadMissionInitEnvironment(const BFString& path);
    static bool PlayIntroMovie(const BFString& file);
    void HandlePreActionSynch(const BFGameMessage& message);
    void HandleMasterSynchDone(const BFGameMessage& message);
    void HandleWarmUpWorld(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
};
