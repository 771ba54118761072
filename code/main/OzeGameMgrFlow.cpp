#include "code/main/OzeGameMgr.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/ui/BFMovieSequence.h"
#include "common/code/ui/BFRootContainer.h"

// What follows what: the front end, missions and their rounds, and the end of the program.

namespace {

using State = BFGameStateMgr;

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
    const BFRef<BFGameMessage> message = MakeStateMessage(State::ReplaceGameType(state, type));
    message->AddUInt(state);
    PostToLocalSlot(*message);
}

void PostFrontEndState(std::uint8_t detail = 0)
{
    const std::uint8_t mode = BFGameStateMgr::Get()->GetGameMode();
    PostToLocalSlot(*MakeStateMessage(State::MakeState(State::kTypeFrontEnd, mode, detail)));
}

void PostReturnToShell()
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgReturnToShell);
    message->AddUShort(BFRootContainer::kMainMenu);
    PostToLocalSlot(*message);
}

void QueueLogo()
{
    BFRootContainer* const root = BFRootContainer::Get();
    auto* const movies =
        root ? dynamic_cast<BFMovieSequence*>(root->GetChild(BFRootContainer::kMovieScreen)) : nullptr;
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
    if (state.TestFlags(State::kMissionNamed)) {
        state.SetActiveMission(state.mMissionName);
        state.PushState();
        OzeMessageMgr::Get()->Post(*MakeStateMessage(
            State::MakeState(State::kTypeLoading, State::kAlone, 0x1F, std::uint8_t(state.GetStateValue()))));
        return;
    }
    if (state.TestFlags(State::kSplitScreen)) {
        state.mIsWaiting = true;
        return;
    }
    PostToLocalSlot(*BFGameMessage::Create(kMsgResetSession));
    PostFrontEndState();
    QueueLogo();
    const BFRef<BFGameMessage> show = BFGameMessage::Create(kMsgShowScreen);
    show->AddUShort(BFRootContainer::kMovieScreen);
    show->AddBool(false);
    DispatchMessageToLocal(*show);
}

void OzeGameMgr::Notify(std::int32_t what)
{
    const BFRef<BFGameMessage> reset = MakeResetMessage(what != 0, OzeStateMgr::Get()->mKeep);
    reset->SetDestinationTeamMask3(kPlayersTeam);
    reset->SetLocalOnly(false);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayersTeam, *reset);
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
        PostGameType(BFGameStateMgr::Get()->IsGameType3() ? State::kTypeSynchronizing : State::kTypeLoading);
        break;
    case 3:
        PostGameType(State::kTypePlaying);
        break;
    case 5: {
        const std::uint32_t state = BFGameStateMgr::Get()->GetStateValue();
        PostMessageToTeamMask0(kWholeGameTeam,
                               *MakeStateMessage(State::ReplaceGameType(state, State::kTypeEnded)));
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
    std::uint16_t screen = BFRootContainer::kMainMenu;
    if (message.GetPayloadCount() > 0) {
        message.GetUShort(0, screen);
    }
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const BFRef<BFGameMessage> reset = MakeResetMessage(false, false);
    if (state.IsServer()) {
        PostMessageToTeamMask2(kPlayersTeam, *reset);
    } else {
        PostToLocalSlot(*reset);
    }
    if (BFRootContainer* const root = BFRootContainer::Get()) {
        root->CloseAll();
        root->UpdateFrontEndLayers();
    }
    if (state.IsMultiplayer()) {
        PostToLocalSlot(*MakeStateMessage(State::MakeState(State::kTypeFrontEnd, 4, 0x0F)));
    }
    PostToLocalSlot(*BFGameMessage::Create(kMsgResetSession));
    PostFrontEndState();
    if (!state.TestFlags(State::kUnattended)) {
        const BFRef<BFGameMessage> show = BFGameMessage::Create(kMsgShowScreen);
        show->AddUShort(screen);
        DispatchMessageToLocal(*show);
    }
}
