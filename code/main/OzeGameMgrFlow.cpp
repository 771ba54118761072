#include "code/data/CampaignFile.h"
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/ui/BFMovieSequence.h"

#include <optional>

// The flow of the game: the front end, missions and their rounds, and the end of the program.

namespace {

using State = BFGameStateMgr;

void PostGameType(std::uint8_t type) // keeps the rest of the state
{
    const std::uint32_t state = BFGameStateMgr::Get()->GetStateValue();
    PostToLocalSlot(kMsgSetGameState, State::ReplaceGameType(state, type), state);
}

void PostFrontEndState(std::uint8_t detail = 0)
{
    const std::uint8_t mode = BFGameStateMgr::Get()->GetGameMode();
    PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, mode, detail));
}

BFMovieSequence* GetMovies() // null without screens
{
    ShellRoot* const root = ShellRoot::Get();
    return root ? dynamic_cast<BFMovieSequence*>(root->GetChild(ShellRoot::kMovieScreen)) : nullptr;
}

void QueueLogo()
{
    BFMovieSequence* const movies = GetMovies();
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    constexpr const char* kLogo = "Qev_CorporateLogo.bik";
    constexpr int kMargin = 15; // pixels beyond the left and right edges
    if (movies && BFFileSystem::Get().Exists(kLogo)) {
        movies->Add({.file = kLogo,
                     .x = -kMargin,
                     .width = display.GetWidth() + 2 * kMargin,
                     .height = display.GetHeight()});
    }
}

} // namespace

int OzeGameMgr::InitHandlers()
{
    using G = OzeGameMgr;
    static constexpr BFHandlerRow<G> kRows[] = {
        {kMsgResetMission, &G::HandleNotifyMessage},
        {kMsgRoundEvent, &G::HandleRoundEvent, -2}, // last: all others see the end of the round first
        {kMsgQuit, &G::HandleQuit},
        {kMsgReturnToShell, &G::HandleReturnToShell},
        {kMsgMissionTransition, &G::HandleMissionTransition},
        {kMsgConnectionLost, &G::HandleConnectionScreen},
        {kMsgConnectFailed, &G::HandleConnectionScreen},
    };
    return RegisterHandlers(*this, kRows);
}

void OzeGameMgr::Setup()
{
    OzeStateMgr::Get()->Setup();
    StartGameFlow();
}

void OzeGameMgr::StartGameFlow() const
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.TestFlags(State::kServer)) {
        OzeNetworkMgr::Get()->BeginServer();
        return;
    }
    if (state.TestFlags(State::kMissionNamed)) {
        state.SetActiveMission(state.mMissionName);
        OzeRulesMgr::Get()->mChoice.mNumber = OzeDataMgr::Get()->GetCampaign().FindNumber(state.mMissionName);
        const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
        if (mission.mTrainingMode) { // offers all weapons
            state.mMissionKind = std::uint32_t(SinglePlayerMissionType::Training);
        }
        OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(mission.mCorvaleTeam);
        state.PushState();
        PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeLoading, State::kAlone, 0x1F,
                                                           std::uint8_t(state.GetStateValue())));
        return;
    }
    state.mIsWaiting = state.TestFlags(State::kSplitScreen); // true until a mission is loaded
    if (state.TestFlags(State::kJoinServer)) {
        BFClockMgr::Get()->Update();
        state.JoinHostByAddress(state.mServerAddress);
        return;
    }
    PostToLocalSlot(kMsgResetSession);
    PostFrontEndState();
    QueueLogo();
    DispatchMessageToLocal(kMsgShowScreen, std::uint16_t(ShellRoot::kMovieScreen), false);
}

void OzeGameMgr::Notify(std::int32_t what)
{
    SendMessageToTeamMask3(kPlayersTeam, kMsgResetMission, what != 0, OzeStateMgr::Get()->mKeep);
    BFRunnable::Notify(what);
    Unhold();
}

void OzeGameMgr::HandleNotifyMessage(const BFGameMessage& message)
{
    if (bool what = false; message.Read(what, OzeStateMgr::Get()->mKeep)) {
        Notify(what);
    }
}

void OzeGameMgr::HandleRoundEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    message.Read(event);
    switch (event) {
    case State::kRoundReset:
        PostToLocalSlot(kMsgResetMission, false, false);
        PostFrontEndState(0x10);
        break;
    case State::kRoundLoading:
        PostGameType(BFGameStateMgr::Get()->IsGameType3() ? State::kTypeSynchronizing : State::kTypeLoading);
        break;
    case State::kRoundStarted:
        PostGameType(State::kTypePlaying);
        break;
    case State::kRoundEnded: {
        const std::uint32_t state = BFGameStateMgr::Get()->GetStateValue();
        PostMessageToTeamMask0(kWholeGameTeam, kMsgSetGameState,
                               State::ReplaceGameType(state, State::kTypeEnded));
        break;
    }
    default:
        break;
    }
}

void OzeGameMgr::HandleQuit(const BFGameMessage&)
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.IsGameType7() || state.IsGameType9()) {
        PostToLocalSlot(kMsgReturnToShell, std::uint16_t(ShellRoot::kMainMenu));
    } else if (ShellRoot* const root = ShellRoot::Get()) { // null on a server
        root->CloseAll();                                  // saves changes made on the screens
    }
    Stop();
}

void OzeGameMgr::HandleConnectionScreen(const BFGameMessage&)
{
    PostToLocalSlot(kMsgReturnToShell, OzeNetworkMgr::Get()->GetReturnScreen());
}

void OzeGameMgr::HandleReturnToShell(const BFGameMessage& message)
{
    std::optional<std::uint16_t> screen;
    if (!message.Read(screen)) {
        return;
    }
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.IsServer()) {
        if (OzeStateMgr::Get()->GetGameInfo().mIsRanked) { // otherwise nobody's kills would count
            constexpr bool kSubmitsResult = true, kShowsScores = false;
            OzeRulesMgr::Get()->EndRound(kSubmitsResult, kShowsScores);
        }
        PostMessageToTeamMask2(kPlayersTeam, kMsgResetMission, false, false);
    } else {
        PostToLocalSlot(kMsgResetMission, false, false);
    }
    BFMovieSequence* const movies = GetMovies();
    const bool isMoviePlaying = movies && movies->IsVisible();
    const bool changesScreens = !state.TestFlags(State::kUnattended | State::kServer) && !isMoviePlaying;
    if (changesScreens) {
        ShellRoot::Get()->CloseAll();
        ShellRoot::Get()->UpdateFrontEndLayers();
    }
    if (state.IsMultiplayer()) {
        PostToLocalSlot(kMsgSetGameState, State::MakeState(State::kTypeFrontEnd, 4, 0x0F));
    }
    PostToLocalSlot(kMsgResetSession);
    PostFrontEndState();
    const std::uint16_t next = screen.value_or(ShellRoot::kMainMenu);
    if (changesScreens) {
        constexpr std::uint16_t kHome = ShellRoot::kMainMenu, kMatches = ShellRoot::kMultiplayerMenu;
        const bool isOfMatches = next == ShellRoot::kLanMenu || next == ShellRoot::kOnlineMenu;
        ShellRoot::Get()->SetLink(kMatches, kHome); // the link is missing if the game began in a match
        next == kHome ? DispatchMessageToLocal(kMsgShowScreen, next)
                      : DispatchMessageToLocal(kMsgShowScreen, next, true, isOfMatches ? kMatches : kHome);
    } else if (isMoviePlaying) {
        movies->SetNextScreen(next);
    }
}

// Continues with the next map of a mission. People keep their wounds.
void OzeGameMgr::HandleMissionTransition(const BFGameMessage&)
{
    const BFString next = OzeDataMgr::Get()->GetActiveMission().mMissionTransition;
    if (!BFFileSystem::Get().Exists(next)) {
        BFErrorRecord("OzeGameMgr::HandleMissionTransition", 1593)
            << "Mission transition failed... Couldn't find file " << next << '\n';
        return;
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    rules.mChoice.mMission = next;
    rules.StopGameTimer();
    if (state.IsMultiplayer()) {
        SendMessageToTeamMask1(kWholeGameTeam, kMsgSetMissionName, next);
        state.AutoBalanceTeams();
        rules.PromoteWaitingMachines();
        state.NumberTeamPlayers();
    }
    OzeSimulationMgr::Get()->SaveCarriedOverHumans();
    state.mIsTransition = true;
    SendMessageToTeamMask0(kPlayersTeam, kMsgResetMission, false, true);
    SendMessageToTeamMask1(kPlayersTeam, kMsgCloseAllScreens);
    state.SetActiveMission(next);
    ++rules.mChoice.mPart;
    if (state.IsMultiplayer()) {
        OzeGameInfo& game = state.GetGameInfo();
        if (game.mGameType == OzeGameInfo::kCoOpMission) {
            game.mMissionCounter = std::max(game.mMissionCounter, 1) + 1; // 0 and 1 both mean the first map
            rules.mChoice.mPart = game.mMissionCounter;
        }
        state.BroadcastPlayerTable();
    }
    state.PushState();
    if (state.IsGameMode1() || state.IsGameMode5()) {
        PostToLocalSlot(kMsgSetGameState, State::ReplaceGameType(state.GetStateValue(), State::kTypeLoading));
    } else {
        SendMessageToTeamMask1(kPlayersTeam, kMsgRoundEvent, std::int32_t(State::kRoundLoading));
    }
}
