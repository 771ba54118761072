#include "code/main/OzeStateMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzePaths.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/StatisticsSnapshot.h"
#include "code/network/OzeNetworkMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFText.h"
#include "common/code/core/BFTextTokenizer.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <sstream>

namespace {

struct Option {
    const char* name;
    std::uint32_t flags;
    void (*read)(OzeStateMgr& state, const BFString& value) = nullptr; // null: no value follows
};

constexpr Option kOptions[] = {
    {"-exportxml", BFGameStateMgr::kExportXML},
    {"-reporterrors", BFGameStateMgr::kReportErrors},
    {"-mission", BFGameStateMgr::kMissionNamed,
     [](OzeStateMgr& state, const BFString& value) { state.mMissionName = MakeFilePath(value); }},
    {"-corvaleteamsize", 0,
     [](OzeStateMgr& state, const BFString& value) {
         state.mSquadSize = std::uint8_t(std::clamp<std::int64_t>(ParseInt(value), 1, 4));
     }},
    {"-autoserve", BFGameStateMgr::kAutoServe},
    {"-server", BFGameStateMgr::kServer},
    {"-client", BFGameStateMgr::kJoinServer,
     [](OzeStateMgr& state, const BFString& value) { state.mServerAddress = value; }},
    {"-password", 0,
     [](OzeStateMgr&, const BFString& value) {
         BFGameRulesMgr::Get()->SetTeamPassword(kWholeGameTeam, value);
         if (OzeNetworkMgr* const network = OzeNetworkMgr::Get()) {
             network->SetOwnPassword(value);
         }
     }},
    {"-buildbinary", BFGameStateMgr::kBuildCaches},
    {"-exit", BFGameStateMgr::kBuildCaches | BFGameStateMgr::kUnattended},
    {"-splitscreen", BFGameStateMgr::kSplitScreen},
};

} // namespace

int OzeStateMgr::InitClasses()
{
    BFClassUtils& classes = *BFClassUtils::Get();
    classes.RegisterClass<OzeGameInfo>();
    classes.RegisterClass<OzePlayerDetails>();
    classes.RegisterClass<OzePlayerLook>();
    classes.RegisterClass<Loadout>();
    classes.RegisterClass<StatisticsSnapshot>();
    return 0;
}

void OzeStateMgr::ProcessCmdLine()
{
    std::istringstream line(GetCommandLine());
    BFTextTokenizer words(line);
    BFString word;
    while (words.NextWord(word)) {
        word.MakeLower();
        const auto option = std::ranges::find(kOptions, word, &Option::name);
        if (option == std::end(kOptions)) {
            continue; // unknown, or read by StartOptions
        }
        if (option->read) {
            BFString value;
            if (!words.NextWord(value)) {
                BFErrorRecord("OzeStateMgr::ProcessCmdLine", 565)
                    << "Could not parse command-line; boy are we in trouble!\n";
                return;
            }
            option->read(*this, value);
        }
        SetFlags(mIsDemo ? option->flags & ~kAutoServe : option->flags, true);
    }
    if (TestFlags(kJoinServer)) { // the password is for joining, not for games hosted later
        BFGameRulesMgr::Get()->SetTeamPassword(kWholeGameTeam, "");
    }
}

int OzeStateMgr::InitPaths()
{
    mPaths = std::make_unique<OzePaths>();
    mPaths->Initialize();
    return 0;
}

int OzeStateMgr::InitOptions()
{
    mOptions = std::make_unique<BFBaseOptions>(mIsDemo);
    mWereOptionsReset = !mOptions->LoadOrReset(mPaths->mRoot);
    mOptionsFile->SetKnown(*mOptions);
    return 0;
}

int OzeStateMgr::InitPlayers()
{
    ClearPlayerTable();
    return 0;
}

void OzeStateMgr::PauseGame()
{
    mIsGamePaused = true;
    PostToLocalSlot(kMsgGamePaused);
}

void OzeStateMgr::ResumeGame()
{
    mIsGamePaused = false;
    PostToLocalSlot(kMsgGameResumed, mLocalSlot);
}

void OzeStateMgr::SetState(std::uint32_t state)
{
    BFGameStateMgr::SetState(state);
    if (IsGameType3()) {
        mIsTransition = false;
    }
}

void OzeStateMgr::Update()
{
    BFGameStateMgr::Update();
    if (IsMultiplayerOrMode5()) {
        UpdateGameTime();
        UpdateAwards();
        UpdateHostTimers();
    }
}

void OzeStateMgr::UpdateGameTime()
{
    const BFClockMgr& clock = *BFClockMgr::Get();
    mSinceGameTime += clock.GetFrameTime();
    if (mSinceGameTime >= 1) {
        const float passed = std::exchange(mSinceGameTime, 0.0f);
        const OzeRulesMgr* const rules = OzeRulesMgr::Get();                    // null in some tests
        const float played = rules ? rules->GetMissionTime() : clock.GetTime(); // excludes loading
        const std::uint64_t waiting =
            BFGameRulesMgr::Get()->GetSlotMask(kWaitingTeam, BFGameRulesMgr::kOthers);
        const bool isWaiting = (waiting >> GetOwnSlot() & 1) != 0; // the player waits for the end of a round
        const float watched = isWaiting ? mGameInfo.mGameTime + passed : 0;
        mGameInfo.mGameTime = IsGameType7() ? played : watched;
    }
}

void OzeStateMgr::SetActiveMission(const BFString& name)
{
    if (!IsAuthority(kPlayersTeam)) {
        BFErrorRecord("OzeStateMgr::SetActiveMission", 3589) << "Only server can set the active mission!\n";
        return;
    }
    SendMessageToTeamMask1(kWholeGameTeam, kMsgLockMission, name);
}

void OzeStateMgr::StartRound()
{
    if (!IsServer() || !IsGameType3()) {
        return;
    }
    mIsRoundStarting = true;
    SendMessageToTeamMask1(kPlayersTeam, kMsgRoundStarting);
    const std::uint32_t next = MakeState(kTypeSynchronizing, GetGameMode(), 0x1F); // once all have answered
    SendMessageToTeamMask0(kPlayersTeam, kMsgStartMasterSynch, kPlayersTeam, std::uint8_t(1), next,
                           mOptions->mMultiplayer.mGameSyncTimeout, true);
    ResetAwards();
}

void OzeStateMgr::WriteBin(std::ostream& out) const
{
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    mEnvironmentFile.WriteBin(out);
    mMapFile.WriteBin(out);
    mission.GetKey().WriteBin(out);
    WriteBytes(out, mIsGamePaused);
    WriteBytes(out, mIsTransition);
    WriteBytes(out, mMissionKind);
    mission.mLists.WriteSpawnAreaStates(out);
    const auto start = out.tellp();
    if (GetGameMgr()) {
        GetGameMgr()->WriteBin(out);
    }
    if (out.tellp() == start) { // nothing was written, so this isn't a valid saved game
        out.setstate(std::ios::failbit);
    }
    WriteBytes(out, false);
    WriteBytes(out, mReserved);
    WriteBytes(out, mHasStateVector);
    WriteBytes(out, mStateVector);
    WriteBytes(out, mIsRunToggled);
}

void OzeStateMgr::ReadBin(std::istream& in)
{
    const auto readFlag = [&in] { return ReadBytes<std::uint8_t>(in) != 0; };
    BFString environmentFile, mapFile, mission;
    environmentFile.ReadBin(in);
    mapFile.ReadBin(in);
    mission.ReadBin(in);
    const bool isPaused = readFlag();
    const bool isTransition = readFlag();
    const auto missionKind = ReadBytes<std::uint32_t>(in);
    if (!in || !GetGameMgr()) {
        in.setstate(std::ios::failbit); // the running game hasn't been changed yet
        return;
    }
    mIsGamePaused = isPaused;
    PostToLocalSlot(kMsgResetMission, mapFile == mMapFile, false);
    mGameInfo.Reset(); // replays skip the loading state, which would forget the last match
    mIsTransition = isTransition;
    mMissionKind = missionKind;
    SetActiveMission(mission);
    OzeDataMgr::Get()->GetActiveMission().mLists.ReadSpawnAreaStates(in);
    PostToLocalSlot(kMsgLoadEnvironment, environmentFile);
    GetGameMgr()->ReadBin(in);
    readFlag(); // whether the simulation must create its people again; always false
    ReadBytes(in, mReserved);
    mHasStateVector = readFlag();
    ReadBytes(in, mStateVector);
    mIsRunToggled = readFlag();
}
