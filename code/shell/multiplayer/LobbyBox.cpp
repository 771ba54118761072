#include "code/shell/multiplayer/LobbyBox.h"

#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

BFDialogBox::Action ToAction(std::function<void()> action)
{
    return action ? [action = std::move(action)](BFDialogBox&) { action(); } : BFDialogBox::Action();
}

} // namespace

void LobbyBox::Wait(std::uint32_t text, std::uint16_t owner, std::function<void()> onCancel)
{
    Close();
    ShellRoot::Get()->ShowWaitBox(BFStrMgr::Get()->GetString(text), owner, ToAction(std::move(onCancel)));
}

void LobbyBox::Tell(const BFString& text, std::uint16_t owner)
{
    Close();
    ShellRoot::Get()->ShowMessageBox(text, owner);
}

void LobbyBox::TellPortIsTaken(bool inLan, std::uint16_t owner)
{
    constexpr std::uint32_t kIsTaken = TextId(104, 160);
    const BFMultiplayerOptions& options = OzeStateMgr::Get()->GetOptions()->mMultiplayer;
    const std::string port = std::to_string(inLan ? options.mLANPortNumber : options.mQEVDotComPortNumber);
    Tell(BFStrMgr::Get()->FormatWithText(kIsTaken, port.c_str()), owner);
}

void LobbyBox::AskPassword(std::uint16_t owner, std::function<void(const BFString&)> onPassword,
                           std::function<void()> onCancel, std::int16_t longest)
{
    constexpr std::uint32_t kPassword = TextId(103, 171);
    BFDialogBox* const box = ShellRoot::Get()->ShowTextEntryBox(
        owner, longest,
        [onPassword = std::move(onPassword)](BFDialogBox&, const BFString& text) { onPassword(text); },
        ToAction(std::move(onCancel)));
    if (box) {
        box->SetText(BFStrMgr::Get()->GetString(kPassword));
    }
}

// If the host no longer answers, leaves its room again, as the player couldn't join another game otherwise.
void LobbyBox::EnterGame(const BFAddress& host, std::uint16_t owner)
{
    constexpr std::uint32_t kHasEnded = TextId(113, 78);
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.JoinListedHost(host);
    if (!state.IsClient()) {
        if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
            client->LeaveRoom();
        }
        Tell(BFStrMgr::Get()->GetString(kHasEnded), owner);
    }
}

void LobbyBox::Close()
{
    ShellRoot& root = *ShellRoot::Get();
    BFComponent* const box = root.GetChild(ShellRoot::kWaitBox);
    if (box && box->IsVisible()) {
        root.CloseBox(box->AsContainer());
    }
}
