#include "code/network/DedicatedServer.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/network/OzeNetworkMgr.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFLog.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/net/Socket.h"
#include "platform/os/Clock.h"

namespace {

using State = BFGameStateMgr;

constexpr std::uint8_t kMostPlayers = 16; // the score table has no more rows
constexpr std::uint8_t kMostInSquad = 4;  // limit for missions against the computer

} // namespace

int DedicatedServer::InitHandlers()
{
    static constexpr BFHandlerRow<DedicatedServer> kRows[] = {
        {kMsgNetworkStarted, &DedicatedServer::HandleNetworkStarted},
        {kMsgGameStateChanged, &DedicatedServer::HandleGameState, -1}, // after the state manager's handler
        {kMsgSlotJoinsTeam, &DedicatedServer::HandleComing, -1},       // after the player tables are updated
        {kMsgSlotLeavesTeam, &DedicatedServer::HandleComing, -1},
    };
    return RegisterHandlers(*this, kRows);
}

void DedicatedServer::Begin()
{
    Initialize();
    OzeNetworkMgr::Get()->SetDedicatedServer(true);
    if (!ChooseMissions()) {
        PostToLocalSlot(kMsgQuit);
        return;
    }
    const BFMultiplayerOptions& options = OzeStateMgr::Get()->GetOptions()->mMultiplayer;
    const auto port = std::uint16_t(options.mLANPortNumber);
    if (options.mLANIPAddress == "0.0.0.0") {
        PostToLocalSlot(kMsgStartNetwork, false, port);
    } else {
        PostToLocalSlot(kMsgStartNetwork, false, port, options.mLANIPAddress);
    }
}

bool DedicatedServer::ChooseMissions() const
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    OzeGameInfo& game = state.GetGameInfo();
    game.Reset();
    game.mGameName = state.GetOptions()->mMultiplayer.mGameName;
    game.mMaxPlayers = kMostPlayers;
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(state.mMissionName);
    if (mission && mission->mMultiPlayerType <= kTerroristHunt) {
        game.mGameType = mission->mMultiPlayerType;
        std::ranges::fill(game.mMapList, mission->mFileName);
        OzeRulesMgr::Get()->mPlaysNormalHunts = !mission->mFileName.EndsWith("_th_rev.mis");
    } else if (!state.mMissionName.IsEmpty()) {
        BFErrorRecord("DedicatedServer::ChooseMissions")
            << "Not a multiplayer mission: " << state.mMissionName << '\n';
        return false;
    }
    if (game.HasOneTeam()) {
        game.mMaxPlayers = kMostInSquad;
        game.mTimeLimit = 0; // the mission itself decides when it ends
    }
    game.mAutoTeams = game.mGameType <= OzeGameInfo::kRetrieval;
    game.SetCurrentRound(0);
    return true;
}

void DedicatedServer::HandleNetworkStarted(const BFGameMessage& message)
{
    bool isStarted = false;
    if (!message.Read(isStarted)) {
        return;
    }
    if (!isStarted) {
        BFErrorRecord("DedicatedServer::HandleNetworkStarted")
            << "Port " << OzeStateMgr::Get()->GetOptions()->mMultiplayer.mLANPortNumber
            << " can't be opened: another program seems to use it. Set another one in data/options.xml\n";
        PostToLocalSlot(kMsgQuit);
        return;
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.HostGame();
    const BFString commands = state.GetPaths()->mRoot + "data/server.cfg";
    BFConsole::Get().SetAccessLevel(1);
    BFConsole::Get().Exec(commands.GetText()); // the file is optional
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    OzeNetworkMgr::Get()->GetNetworkInfo()->GetLocalAddress(BFAddress::kRaw).ToSockaddr(address, port);
    BFLog::Printf("Players can join at %s:%d\n", net::Format(address).c_str(), int(port));
}

// Takes the steps that the loading screen takes on other machines.
void DedicatedServer::HandleGameState(const BFGameMessage& message)
{
    std::uint32_t state = 0, old = 0;
    if (!message.Read(state, old) || State::GetGameType(state) == State::GetGameType(old)) {
        return;
    }
    switch (State::GetGameType(state)) {
    case State::kTypeSynchronizing:
        PostToLocalSlot(kMsgSetGameState, State::ReplaceGameType(state, State::kTypeLoading));
        break;
    case State::kTypeLoading:
        SendMessageToTeamMask0(kPlayersTeam, kMsgLoadMission,
                               OzeDataMgr::Get()->GetActiveMission().GetPath());
        break;
    case State::kTypeEnded:
        mRoundEnd = GetTickMs();
        break;
    default:
        break;
    }
}

// Keeps the teams balanced in the ready room: otherwise a match could never begin.
void DedicatedServer::HandleComing(const BFGameMessage& message)
{
    std::uint8_t team = 0;
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!message.Get(1, team) || team != kPlayerTableTeam) {
        return;
    }
    mIsAbandoned |= message.GetID() == kMsgSlotLeavesTeam && state.CountPlayers() == 0;
    if (state.IsGameType3() && !state.mIsRoundStarting) {
        ForgetAbandonedMatch();
        state.AutoBalanceTeams();
    }
}

// Resets the match once all players have left.
void DedicatedServer::ForgetAbandonedMatch()
{
    if (std::exchange(mIsAbandoned, false)) {
        OzeStateMgr::Get()->GetGameInfo().NewMatch();
        OzeStateMgr::Get()->BroadcastPlayerTable();
    }
}

void DedicatedServer::Update()
{
    constexpr std::uint32_t kScoresShown = 15000; // in ms
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsServer()) {
        return;
    }
    if (state.IsGameType9() && GetTickMs() - mRoundEnd > kScoresShown) {
        state.AdvanceMatch();
        ForgetAbandonedMatch();
    } else if (state.IsGameType3() && !state.mIsRoundStarting) {
        StartWhenReady();
        FollowAddress();
    }
}

// The machine's address may become available or change while the server runs. Players who are connected have
// already found it, so only an empty server checks.
void DedicatedServer::FollowAddress()
{
    constexpr std::uint32_t kPause = 2000; // in ms
    constexpr std::uint8_t kNobodyYet = 4;
    if (OzeStateMgr::Get()->CountPlayers() > 0 || GetTickMs() - mAddressTime < kPause) {
        return;
    }
    mAddressTime = GetTickMs();
    OzeNetworkMgr& network = *OzeNetworkMgr::Get();
    if (network.GetNetworkInfo()->HasMoved()) {
        PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, kNobodyYet, 0));
        network.FollowAddress();
    }
}

void DedicatedServer::StartWhenReady()
{
    constexpr std::uint32_t kBothSides = TextId(104, 147);
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsEverybodyReady()) {
        mHasToldOfSides = false;
    } else if (OzeRulesMgr::Get()->GetStartCondition() == OzeRulesMgr::kMayStart) {
        state.LaunchMatch();
    } else if (!std::exchange(mHasToldOfSides, true)) {
        OzeNetworkMgr::Get()->SendServerText(BFStrMgr::Get()->GetString(kBothSides));
    }
}
