#pragma once

#include <cstdint>

class BFGameMessage;
class BFString;
class MissionFile;
struct UnitPlace;

// Starts a mission: from loading its file to the moment when the players may move.
class SimMissionLoad {
public:
    void SetSaveLoaded() { mIsSaveLoaded = true; } // the next start continues a saved game
    static void LoadMissionSoundBanks(const MissionFile& mission);

protected:
    SimMissionLoad() = default;
    void RegisterMissionHandlers();
    std::int32_t& GetCounter() { return mCounter; }
    std::int32_t GetCounter() const { return mCounter; }

private:
    void HandleAnnounceObjects(const BFGameMessage& message);
    void HandleCheckMapIdentity(const BFGameMessage& message);
    void HandleLoadMission(const BFGameMessage& message);
    static bool LoadMissionInitEnvironment(const BFString& path);
    static void CreateTeamsOfPlayers(const UnitPlace& squad);
    static bool PlayIntroMovie(const BFString& file);
    void HandlePreActionSynch(const BFGameMessage& message);
    void HandleMasterSynchDone(const BFGameMessage& message);
    void HandleWarmUpWorld(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    void HandleSetCounter(const BFGameMessage& message);

    bool mIsSaveLoaded = false;
    std::int32_t mCounter = 0; // enemies or alarms left, as shown on the HUD
};
