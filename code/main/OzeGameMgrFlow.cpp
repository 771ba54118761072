#include "code/main/OzeGameMgr.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFDisplayMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFMovieSequence.h"
#include "common/code/ui/BFRootContainer.h"

// What follows what: the front end, missions and their rounds, and the end of the program.

namespace {

constexpr std::uint8_t kFrontEnd = 3; // game types
constexpr std::uint8_t kSynchronizing = 4;
constexpr std::uint8_t kLoading = 5;
constexpr std::uint8_t kPlaying = 7;
constexpr std::uint8_t kEnded = 9;

constexpr std::uint16_t kMovieScreen = 19;
constexpr std::uint16_t kMainMenuScreen = 20;
constexpr std::uint8_t kWholeGame = 0; // rules teams
constexpr std::uint8_t kPlayers = 1;

BFRef<BFGameMessage> MakeStateMessage(std::uint32_t state)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgSetGameState);
    message->AddUInt(state);
    return message;
}

BFRef<BFGameMessage> MakeResetMessage(bool notifyValue, bool keep)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgResetMission);
    message->AddBool(notifyValue);
    message->AddBool(keep);
    return message;
}

void PostGameType(std::uint8_t type) // in place of the current one
{
    const std::uint32_t state = BFGameStateMgr::Get()->GetStateValue();
    const BFRef<BFGameMessage> message = MakeStateMessage((state & 0xFFFFFF) | std::uint32_t(type) << 24);
    message->AddUInt(state);
    PostToLocalSlot(*message);
}

void PostFrontEndState(std::uint8_t detail = 0)
{
    const std::uint8_t mode = BFGameStateMgr::Get()->GetGameMode();
    PostToLocalSlot(*MakeStateMessage(BFGameStateMgr::MakeState(kFrontEnd, mode, detail)));
}

void PostReturnToShell()
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgReturnToShell);
    message->AddUShort(kMainMenuScreen);
    PostToLocalSlot(*message);
}

void QueueLogo()
{
    BFRootContainer* const root = BFRootContainer::Get();
    auto* const movies = root ? dynamic_cast<BFMovieSequence*>(root->GetChild(kMovieScreen)) : nullptr;
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    constexpr const char* kLogo = "Qev_CorporateLogo.bik";
    constexpr int kMargin = 15; // beyond the left and right edges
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
        {kMsgRoundEvent, &G::HandleRoundEvent, -2}, // last: everyone else sees the round end first
        {kMsgQuit, &G::HandleQuit},
        {kMsgReturnToShell, &G::HandleReturnToShell},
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
    if (state.TestFlags(BFGameStateMgr::kMissionNamed)) {
        state.SetActiveMission(state.mMissionName);
        state.PushState();
        OzeMessageMgr::Get()->Post(*MakeStateMessage(BFGameStateMgr::MakeState(
            kLoading, BFGameStateMgr::kAlone, 0x1F, std::uint8_t(state.GetStateValue()))));
        return;
    }
    if (state.TestFlags(BFGameStateMgr::kSplitScreen)) {
        state.mIsWaiting = true;
        return;
    }
    PostToLocalSlot(*BFGameMessage::Create(kMsgResetSession));
    PostFrontEndState();
    QueueLogo();
    const BFRef<BFGameMessage> show = BFGameMessage::Create(kMsgShowScreen);
    show->AddUShort(kMovieScreen);
    show->AddBool(false);
    DispatchMessageToLocal(*show);
}

void OzeGameMgr::Notify(std::int32_t what)
{
    const BFRef<BFGameMessage> reset = MakeResetMessage(what != 0, OzeStateMgr::Get()->mKeep);
    reset->SetDestinationTeamMask3(kPlayers);
    reset->SetLocalOnly(false);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayers, *reset);
    BFRunnable::Notify(what);
    Unhold();
}

void OzeGameMgr::HandleNotifyMessage(const BFGameMessage& message)
{
    bool what = false;
    message.GetBool(0, what);
    message.GetBool(1, OzeStateMgr::Get()->mKeep);
    Notify(what);
}

void OzeGameMgr::HandleRoundEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    message.GetInt(0, event);
    switch (event) {
    case 1:
        PostToLocalSlot(*MakeResetMessage(false, false));
        PostFrontEndState(0x10);
        break;
    case 2:
        PostGameType(BFGameStateMgr::Get()->IsGameType3() ? kSynchronizing : kLoading);
        break;
    case 3:
        PostGameType(kPlaying);
        break;
    case 5: {
        const std::uint32_t state = BFGameStateMgr::Get()->GetStateValue();
        PostMessageToTeamMask0(kWholeGame,
                               *MakeStateMessage((state & 0xFFFFFF) | std::uint32_t(kEnded) << 24));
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
        PostReturnToShell();
    }
    Stop();
}

void OzeGameMgr::HandleReturnToShell(const BFGameMessage& message)
{
    std::uint16_t screen = kMainMenuScreen;
    if (message.GetPayloadCount() > 0) {
        message.GetUShort(0, screen);
    }
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const BFRef<BFGameMessage> reset = MakeResetMessage(false, false);
    if (state.IsServer()) {
        PostMessageToTeamMask2(kPlayers, *reset);
    } else {
        PostToLocalSlot(*reset);
    }
    if (BFRootContainer* const root = BFRootContainer::Get()) {
        root->CloseAll();
        root->UpdateFrontEndLayers();
    }
    if (state.IsMultiplayer()) {
        PostToLocalSlot(*MakeStateMessage(BFGameStateMgr::MakeState(kFrontEnd, 4, 0x0F)));
    }
    PostToLocalSlot(*BFGameMessage::Create(kMsgResetSession));
    PostFrontEndState();
    if (!state.TestFlags(BFGameStateMgr::kUnattended)) {
        const BFRef<BFGameMessage> show = BFGameMessage::Create(kMsgShowScreen);
        show->AddUShort(screen);
        DispatchMessageToLocal(*show);
    }
}
