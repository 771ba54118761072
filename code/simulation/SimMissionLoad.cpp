#include "code/simulation/SimMissionLoad.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimMemoryLog.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

using State = BFGameStateMgr;

constexpr float kNewestVersion = 2.5f;

// The state in which everybody is ready; the synchronisation hands it back.
std::uint32_t GetReadyState()
{
    return State::MakeState(State::kTypePlaying, State::Get()->GetGameMode(), 0x1F);
}

void LoadScript(BFString path, const BFString& encoded) // encoded: in the mission file
{
    OzeScriptMgr& scripts = *OzeScriptMgr::Get();
    path.SetExtension("rsc");
    if (!scripts.LoadScriptFromFile(path)) {
        BFErrorRecord("OzeSimulationMgr::HandleLoadMission", 2224)
            << "Failed to load script file: " << path << ", trying mission encoded script.\n";
        if (encoded.IsEmpty() || !scripts.LoadScriptFromText(encoded.View())) {
            BFErrorRecord("OzeSimulationMgr::HandleLoadMission", 2234)
                << "Failed to load script for mission!\n";
            scripts.Reset();
        }
    }
    scripts.BindMissionIds();
}

} // namespace

void SimMissionLoad::RegisterMissionHandlers()
{
    using L = SimMissionLoad;
    static constexpr BFHandlerRow<L> kRows[] = {
        {kMsgLoadMission, &L::HandleLoadMission},
        {kMsgStartPreActionSynch, &L::HandlePreActionSynch},
        {kMsgMasterSynchDone, &L::HandleMasterSynchDone},
        {kMsgWarmUpWorld, &L::HandleWarmUpWorld},
        {kMsgStartPlay, &L::HandleStartPlay},
    };
    RegisterHandlers(*this, kRows);
}

void SimMissionLoad::HandleLoadMission(const BFGameMessage& message)
{
    BFString path;
    if (!message.Read(path)) {
        return;
    }
    if (!IsAuthority(kPlayersTeam)) {
        BFErrorRecord("OzeSimulationMgr::HandleLoadMission", 2151)
            << "Client tried handle kMsgID_LoadMission. Only SERVER can do that!\n";
        return;
    }
    MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    if (!mission.IsLoaded()) {
        BFErrorRecord("OzeSimulationMgr::HandleLoadMission", 2164) << "MissionEnvironment failed to load\n";
    } else {
        LogMemory("HandleLoadMission", "Mission file loaded");
    }
    if (!LoadMissionInitEnvironment(path) || State::Get()->TestFlags(State::kUnattended)) {
        return;
    }
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    simulation.CreateMissionSpecificCompanies(mission.mLists);
    simulation.CreateMissionObjects(mission.mLists);
    LoadScript(path, mission.mObjectives.mScriptCompiled);
    UnitPlace squad;
    if (simulation.CreatePlayerControlledTeam(squad, true)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamPosition, std::uint8_t(OzeRulesMgr::kPlayersSide),
                               squad.mCompany, squad.mPlatoon, squad.mFireTeam);
    }
    simulation.BuildInsertionZoneDrawTable();
    simulation.CreateCorvaleTeamSinglePlayer(mission, squad);
    SendMessageToTeamMask1(kPlayersTeam, kMsgMissionBuilt, simulation.GetHumanCount());
    if (!PlayIntroMovie(mission.mPreActionMovie)) {
        PostToLocalSlot(kMsgStartPreActionSynch);
    }
}

bool SimMissionLoad::LoadMissionInitEnvironment(const BFString& path)
{
    constexpr unsigned kNotLoaded = 2484, kTooNew = 2496;
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    if (!mission.IsLoaded()) {
        BFErrorRecord("OzeSimulationMgr::LoadMissionInitEnvironment", kNotLoaded)
            << "Could not load mission file " << path << '\n';
        SendMessageToTeamMask1(kPlayersTeam, kMsgMissionLoadFailed, 0u);
        return false;
    }
    if (mission.mVersion > kNewestVersion) {
        BFErrorRecord("OzeSimulationMgr::LoadMissionInitEnvironment", kTooNew)
            << "You need a more recent version of the game for this mission(.mis) file: " << path << '\n';
        SendMessageToTeamMask1(kPlayersTeam, kMsgMissionLoadFailed, 0u);
        return false;
    }
    LogMemory("LoadMissionInitEnvironment", "Mission file loaded");
    SendMessageToTeamMask1(kPlayersTeam, kMsgLoadEnvironment, mission.mEnvironment);
    SetLoadProgress(-1);
    LogMemory("HandleLoadMission", "Environment loaded");
    return OzeSimulationMgr::Get()->IsWorldReady();
}

bool SimMissionLoad::PlayIntroMovie(const BFString& file)
{
    State& state = *State::Get();
    if (file.IsEmpty() || (!state.IsGameMode1() && !state.IsGameMode5()) || state.IsMultiplayer()) {
        return false;
    }
    constexpr std::uint8_t kMovie = 6;
    state.PushState();
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetGameState,
                           State::ReplaceGameType(state.GetStateValue(), kMovie));
    SendMessageToTeamMask1(kPlayersTeam, kMsgPlayMovie, true, file);
    return true;
}

void SimMissionLoad::HandlePreActionSynch(const BFGameMessage&)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgWorldPopulated);
    const float timeout = State::Get()->GetOptions()->mMultiplayer.mGameSyncTimeout;
    SendMessageToTeamMask0(kPlayersTeam, kMsgStartMasterSynch, kPlayersTeam, std::uint8_t(1), GetReadyState(),
                           timeout, true);
    LogMemory("HandlePreActionSynch", "Done loading mission");
    State::Get()->mIsLoading = false;
}

void SimMissionLoad::HandleMasterSynchDone(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    if (!message.Get(1, state) || state != State::MakeState(State::kTypePlaying, State::kAlone, 0x1F)) {
        return; // games on several machines have other stations
    }
    PostToLocalSlot(kMsgSetGameState, state);
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetStateBroadcast, true);
    OzeMessageMgr::Get()->SendIfAuthority(kPlayersTeam, *BFGameMessage::Create(kMsgWarmUpWorld));
}

void SimMissionLoad::HandleWarmUpWorld(const BFGameMessage&)
{
    DispatchMessageToLocal(kMsgStartPlay);
}

void SimMissionLoad::HandleStartPlay(const BFGameMessage&)
{
    State& state = *State::Get();
    state.mIsWaiting = false;
    OzeGameConstants::Get().SetAlternateMovementSpeed(state.IsGameMode1() &&
                                                      state.GetOptions()->mGame.mSpAlternateMovementSpeed);
}
