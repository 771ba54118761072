#pragma once

#include "code/simulation/SimBlasts.h"
#include "code/simulation/SimDebris.h"
#include "code/simulation/SimEnvironmentLoad.h"
#include "code/simulation/SimGasClouds.h"
#include "code/simulation/SimInventories.h"
#include "code/simulation/SimInvincibility.h"
#include "code/simulation/SimMapLoad.h"
#include "code/simulation/SimMissionLoad.h"
#include "code/simulation/SimMissionObjects.h"
#include "code/simulation/SimObjectList.h"
#include "code/simulation/SimPlayerEyes.h"
#include "code/simulation/SimPlayerView.h"
#include "code/simulation/SimPlayers.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/SimSeenPeople.h"
#include "code/simulation/SimShots.h"
#include "code/simulation/SimTeams.h"
#include "code/simulation/SimThrows.h"
#include "code/simulation/SimWorldEvents.h"
#include "code/simulation/objects/PooledObjects.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <memory>

class MissionSounds;
class PerceptionManager;
class SimCamera;
class SoundPropagationManager;

// The simulated world of a mission. Each base class handles one subject, with its own state and messages;
// this class combines them and updates them every frame.
class OzeSimulationMgr : public BFRunnable,
                         public BFSingleton<OzeSimulationMgr>,
                         public SimObjectList,
                         public SimMissionLoad,
                         public SimEnvironmentLoad,
                         public SimMapLoad,
                         public SimTeams,
                         public SimPlayers,
                         public SimInventories,
                         public SimInvincibility,
                         public SimGasClouds,
                         public SimShots,
                         public SimThrows,
                         public SimBlasts,
                         public SimQueries,
                         public SimSeenPeople,
                         public SimPlayerEyes,
                         public SimPlayerView,
                         public SimDebris,
                         public SimMissionObjects,
                         public PooledObjects,
                         public SimWorldEvents {
public:
    ~OzeSimulationMgr() override;

    void Startup();       // before a map is loaded
    void QuickStartup();  // reuses the map of the last mission
    void QuickShutdown(); // keeps the map for the next mission
    void Shutdown();
    bool IsWorldReady() const { return mIsWorldReady; }
    void SetWorldReady() { mIsWorldReady = true; }
    // A countdown to the next mission. Play continues until it ends.
    void StartSynchTimer(float seconds) { mSynchTimer = seconds; }
    void CancelSynchTimer() { mSynchTimer = 0; }
    void ShowScriptMarks() const;               // puts the target and the timer back on the HUD after a load
    void SetFrozen(bool on) { mIsFrozen = on; } // cut-scenes: one view for all, and people stand still
    bool IsFrozen() const { return mIsFrozen; }
    static bool IsInScene() { return Get() && Get()->IsFrozen(); } // also works without a world
    void RequestAutosave() { mWantsAutosave = true; }              // saves at the next update
    BFRandom& GetRandom() { return mRandom; }
    SimCamera* GetCamera(std::size_t player) const // null if there is none
    {
        return player < mCameras.size() ? mCameras[player].get() : nullptr;
    }

    PerceptionManager& GetPerception() { return *mPerception; }
    SoundPropagationManager& GetSoundPropagation() { return *mSoundPropagation; }
    MissionSounds& GetSounds() { return *mSounds; }

    using SimTeams::BuildInsertionZoneDrawTable;

    void DrawWorld(); // draws a view for each player on this machine

    int Initialize() override;
    void Update() override;
    void Notify(std::int32_t what) override; // the mission has ended; non-zero: the same map follows
    void Release() override;
    const char* GetName() const override { return "Simulation"; }
    std::uint16_t GetClassID() const override { return 30; }
    void ReadBin(std::istream& in) override; // in OzeSimulationMgrSave.cpp
    void WriteBin(std::ostream& out) const override;

protected:
    int InitChildren() override;
    int InitCreators() override; // in SimObjectCreators.cpp
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeSimulationMgr>;
    OzeSimulationMgr();
    bool IsPlaying() const;
    void RunBatch(); // loads the mission from the command line, then quits
    void UpdateWorld(float frameTime);
    void StepPhysics(float frameTime);
    void UpdateSynchTimer(float frameTime);
    void Autosave();
    void RebindPlayers(); // after a game has been loaded
    void HandleReplayStarted(const BFGameMessage& message);
    void CreateCameras();

    BFRandom mRandom;
    std::vector<std::unique_ptr<SimCamera>> mCameras; // one for each player on this machine
    const std::unique_ptr<PerceptionManager> mPerception;
    const std::unique_ptr<SoundPropagationManager> mSoundPropagation;
    const std::unique_ptr<MissionSounds> mSounds;
    bool mIsWorldReady = false; // the map is loaded
    bool mHasMoved = false;     // updated since the map was loaded; people have no pose before
    bool mIsFrozen = false;
    bool mWantsAutosave = false;
    float mUnspentTime = 0; // seconds that the physics has yet to simulate
    float mSynchTimer = 0;  // seconds left; 0: not running
};
