#include "code/simulation/SimMissionLoad.h"

#include "code/ai/OzeAIMgr.h"
#include "code/data/MissionFile.h"
#include "code/main/GameTrackerLog.h"
#include "code/main/OzeAdClientMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimMemoryLog.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/BFUsageEvents.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndMgr.h"

namespace {

using State = BFGameStateMgr;

constexpr float kNewestVersion = 2.5f;
constexpr std::uint8_t kReady = 0x1F, kWarm = 0x0F; // details of the states that machines wait for

// Starts waiting until all machines are ready for a state. kMsgMasterSynchDone then returns that state.
void StartSynch(std::uint32_t state)
{
    const float timeout = State::Get()->GetOptions()->mMultiplayer.mGameSyncTimeout;
    SendMessageToTeamMask0(kPlayersTeam, kMsgStartMasterSynch, kPlayersTeam, std::uint8_t(1), state, timeout,
                           true);
}

BFString GetAdZone() // selects the advertisements on the map's posters
{
    return OzeAdClientMgr::Get() ? OzeAdClientMgr::Get()->GetSession() : BFString();
}

// Prefers the version in the player's language.
BFString FindMovie(const BFString& file)
{
    const BFString folder = OzeGameMgr::Instance()->GetLanguagePrefix();
    BFString path;
    const bool isSpoken = !file.IsEmpty() && BFFileSystem::Get().FindFile(folder + "/" + file, path);
    return isSpoken ? path : file;
}

void LoadScript(BFString path, const BFString& encoded) // encoded: from the mission file
{
    OzeScriptMgr& scripts = *OzeScriptMgr::Get();
    path.SetExtension("rsc");
    BFString found; // a mod may replace only the script or only the mission
    if (encoded.IsEmpty() && BFFileSystem::Get().FindFile(path, found)) {
        path = found;
    }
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
        {kMsgAnnounceObjects, &L::HandleAnnounceObjects, -1}, // after BFGameObjectMgr has handled it
        {kMsgCheckMapIdentity, &L::HandleCheckMapIdentity},
        {kMsgLoadMission, &L::HandleLoadMission},
        {kMsgStartPreActionSynch, &L::HandlePreActionSynch},
        {kMsgMasterSynchDone, &L::HandleMasterSynchDone},
        {kMsgWarmUpWorld, &L::HandleWarmUpWorld},
        {kMsgStartPlay, &L::HandleStartPlay},
        {kMsgSetCounter, &L::HandleSetCounter},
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
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    simulation.CancelSynchTimer();
    mIsSaveLoaded = false;
    mCounter = 0;
    MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    if (!mission.IsLoaded()) {
        BFErrorRecord("OzeSimulationMgr::HandleLoadMission", 2164) << "MissionEnvironment failed to load\n";
    }
    if (State::Get()->IsMultiplayerOrMode5()) {
        OzeStateMgr::Get()->SendAwardState(); // guests still have the last round's awards
        PostToLocalSlot(kMsgEnterAdZone, GetAdZone());
    }
    GameTrackerLog::OpenGameTrackerLog("Brimwall");
    GameTrackerLog::WriteStartOfRound();
    SetLoadProgress(-1);
    LogMemory("HandleLoadMission", "Mission file loaded");
    if (!LoadMissionInitEnvironment(path) || State::Get()->TestFlags(State::kUnattended)) {
        return;
    }
    simulation.CreateMissionObjects(mission.mLists);
    SetLoadProgress(-1);
    simulation.CreateAdvertisements(mission.mLists);
    SetLoadProgress(-1);
    LoadScript(path, mission.mObjectives.mScriptCompiled);
    SetLoadProgress(-1);
    UnitPlace squad;
    if (simulation.CreatePlayerControlledTeam(squad, true)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamPosition, std::uint8_t(OzeRulesMgr::kPlayersSide),
                               squad.mCompany, squad.mPlatoon, squad.mFireTeam);
    }
    SetLoadProgress(-1);
    simulation.BuildInsertionZoneDrawTable();
    if (State::Get()->IsMultiplayerOrMode5()) {
        CreateTeamsOfPlayers(squad);
    } else {
        simulation.CreateCorvaleTeamSinglePlayer(mission, squad);
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgMissionBuilt, simulation.GetHumanCount());
    simulation.ActivateMissionSpecificEffects(mission.mLists);
    OzeAIMgr::Get()->CollectStartingHumanIds();
    LoadMissionSoundBanks(mission);
    if (!PlayIntroMovie(FindMovie(mission.mPreActionMovie))) {
        PostToLocalSlot(kMsgStartPreActionSynch);
    }
    if (State::Get()->IsMultiplayer()) {
        constexpr std::uint32_t kWaitingText = 108003681;
        SetLoadStatusText(kWaitingText);
        SetLoadProgress(-1);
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
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!simulation.IsWorldReady() || State::Get()->TestFlags(State::kUnattended)) {
        return simulation.IsWorldReady();
    }
    simulation.PrecreatePooledProjectiles();
    simulation.PrecreatePooledExplosives();
    simulation.CreateSpawnPools(mission.mSpawnPools);
    simulation.SendMissionEffectNames(mission.mLists);
    SetLoadProgress(-1);
    simulation.CreateMissionSpecificCompanies(mission.mLists);
    SetLoadProgress(-1);
    return true;
}

void SimMissionLoad::CreateTeamsOfPlayers(const UnitPlace& squad)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& info = state.GetGameInfo();
    const auto getSlots = [&info](OzeGameInfo::TeamId team) { return info.mTeams[team].slots; };
    simulation.CreateTeamPlayerSide(getSlots(OzeGameInfo::kCorvale), squad, OzeGameInfo::kCorvale, false);
    if (!info.HasOneTeam()) {
        UnitPlace others;
        if (simulation.CreatePlayerControlledTeam(others, false)) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamPosition, std::uint8_t(OzeGameInfo::kMercenaries),
                                   others.mCompany, others.mPlatoon, others.mFireTeam);
        }
        simulation.CreateTeamPlayerSide(getSlots(OzeGameInfo::kMercenaries), others,
                                        OzeGameInfo::kMercenaries, false);
    }
    const std::uint64_t players = getSlots(OzeGameInfo::kCorvale) | getSlots(OzeGameInfo::kMercenaries);
    const auto watched = std::uint8_t(players != 0 ? std::countr_zero(players) : kNoPlayerSlot);
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot) && getSlots(OzeGameInfo::kSpectators) >> slot & 1) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgSpectateSlot, slot, watched);
        }
    }
    SendMessageToTeamMask3(kPlayersTeam, kMsgEnterAdZone, GetAdZone());
}

void SimMissionLoad::LoadMissionSoundBanks(const MissionFile& mission)
{
    for (const BFString& bank : mission.mUnloadBanks) {
        if (SndMgr* const sounds = SndMgr::Get()) {
            sounds->UnLoadBank(bank);
        }
    }
    for (const BFString& bank : mission.mLoadBanks) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgQueueSoundBank, bank);
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgPrepareSoundBanks);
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
    StartSynch(State::MakeState(State::kTypePlaying, State::Get()->GetGameMode(), kReady));
    LogMemory("HandlePreActionSynch", "Done loading mission");
    State::Get()->mIsLoading = false;
    if (State::Get()->IsGameMode1() && !std::exchange(mIsSaveLoaded, false)) {
        OzeSimulationMgr::Get()->RequestAutosave();
    }
}

void SimMissionLoad::HandleAnnounceObjects(const BFGameMessage&)
{
    PostToLocalSlot(kMsgWarmUpWorld);
    PostToLocalSlot(kMsgSetStateBroadcast, true);
}

void SimMissionLoad::HandleCheckMapIdentity(const BFGameMessage& message)
{
    constexpr std::int16_t kOtherMap = 8;
    std::uint32_t identity = 0;
    if (State::Get()->IsMultiplayerOrMode5() && message.Read(identity) && BFSimScene::Get() &&
        identity != BFSimScene::Get()->GetMapIdentity()) {
        PostToLocalSlot(kMsgDropMachine, std::int8_t(message.GetSource()), kOtherMap);
    }
}

void SimMissionLoad::HandleMasterSynchDone(const BFGameMessage& message)
{
    constexpr std::uint8_t kReplay = 5;
    const auto warmUp = [] {
        const BFRef<BFGameMessage> warming = BFGameMessage::Create(kMsgWarmUpWorld);
        warming->SetDestinationTeamMask1(kPlayersTeam);
        OzeMessageMgr::Get()->SendIfAuthority(kPlayersTeam, *warming);
    };
    if (!State::Get()->IsMultiplayer()) {
        TellLevelStart(OzeDataMgr::Get()->GetActiveMission().GetKey().GetText());
    }
    std::uint32_t state = 0;
    message.Get(1, state);
    switch (state) {
    case State::MakeState(State::kTypePlaying, State::kAlone, kReady):
        PostToLocalSlot(kMsgSetGameState, state);
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetStateBroadcast, true);
        warmUp();
        break;
    case State::MakeState(State::kTypeSynchronizing, State::kHost, kReady):
        SendMessageToTeamMask1(kPlayersTeam, kMsgRoundEvent, std::int32_t(State::kRoundLoading));
        PostToLocalSlot(kMsgRoundStarted);
        break;
    case State::MakeState(State::kTypePlaying, State::kHost, kReady):
        SendMessageToTeamMask0(kPlayersTeam, kMsgPushObjectStates);
        warmUp();
        break;
    case State::MakeState(State::kTypePlaying, State::kHost, kReady, kWarm):
        // Long frames are clamped while loading, so the machines' clocks have drifted apart.
        BFClockMgr::Get()->SendTimers(
            BFGameRulesMgr::Get()->GetMachineMask(kPlayersTeam, BFGameRulesMgr::kOthers));
        SendMessageToTeamMask1(kPlayersTeam, kMsgRoundEvent, std::int32_t(State::kRoundStarted));
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetStateBroadcast, true);
        SendMessageToTeamMask1(kPlayersTeam, kMsgBlockGameInput, false);
        break;
    case State::MakeState(State::kTypePlaying, kReplay, kReady):
        PostToLocalSlot(kMsgSetGameState, state);
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetStateBroadcast, true);
        break;
    default:
        break;
    }
}

void SimMissionLoad::HandleWarmUpWorld(const BFGameMessage&)
{
    if (State::Get()->IsMultiplayerOrMode5() && BFSimScene::Get()) {
        PostToLocalSlot(kMsgBlockGameInput, true);
        PostMessageToTeamMask2(kPlayersTeam, kMsgCheckMapIdentity, BFSimScene::Get()->GetMapIdentity());
    }
    DispatchMessageToLocal(kMsgStartPlay);
}

void SimMissionLoad::HandleStartPlay(const BFGameMessage&)
{
    State& state = *State::Get();
    state.mIsWaiting = false;
    SimPlayers::ApplyMovementSpeedOption();
    if (state.IsServer()) {
        StartSynch(State::MakeState(State::kTypePlaying, State::kHost, kReady, kWarm));
        return;
    }
    const SinglePlayerMissionType kind = OzeDataMgr::Get()->GetActiveMission().mSinglePlayerMissionType;
    const bool isInfiltration = kind == SinglePlayerMissionType::Infiltrator;
    if (mCounter != 0 && (isInfiltration || kind == SinglePlayerMissionType::TerroristHunt)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetCounter, std::int32_t(isInfiltration), mCounter);
    }
    OzeRulesMgr::Get()->ShowGameTimer();
    OzeSimulationMgr::Get()->ShowScriptMarks();
}

void SimMissionLoad::HandleSetCounter(const BFGameMessage& message)
{
    std::int32_t kind = 0, count = 0;
    if (message.Read(kind, count)) {
        mCounter = count >= 0 ? count : std::max(mCounter - 1, 0); // negative: decrement
    }
}
