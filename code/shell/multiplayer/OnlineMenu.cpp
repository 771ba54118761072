#include "code/shell/multiplayer/OnlineMenu.h"

#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/HostSettingsPage.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kCommunityPanel,     kPlayerRecordPanel,   kHostSettingsPanel,
                                     kHostSearchPanel,    kGameSettingsPanel,   kOptionsMenu,
                                     kCharacterEditPanel, kCustomCharacterPanel};

enum Button : std::uint16_t { kCommunity = 2, kHost, kFind, kOptions, kCharacters, kStart };

BFString GetText(std::uint32_t text)
{
    return BFStrMgr::Get()->GetString(text);
}

} // namespace

OnlineMenu::OnlineMenu() : ShellMenu(kPanels) {}

void OnlineMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    Listen(on);
    if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
        client->SetInMenu(on);
    }
    if (on) {
        SelectButton(kCommunity);
        Show({kCommunityPanel});
    }
}

void OnlineMenu::Show(std::initializer_list<std::uint16_t> panels)
{
    DeactivatePanelsExcept(panels.size() == 1 ? std::int32_t(*panels.begin()) : -1);
    for (const std::uint16_t panel : panels) {
        ShowPanel(panel, true);
    }
    GetChild(kStart)->SetEnabled(false);
}

void OnlineMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kCommunity:
        Show({kCommunityPanel});
        break;
    case kHost:
        Show({kHostSettingsPanel});
        GetChild(kStart)->SetEnabled(true);
        break;
    case kFind:
        Show({kHostSearchPanel, kGameSettingsPanel});
        break;
    case kOptions:
        Show({kOptionsMenu});
        break;
    case kCharacters:
        Show({kCharacterEditPanel, kCustomCharacterPanel});
        break;
    case kStart:
        RevertSelection();
        StartOnlineHost();
        break;
    default:
        break;
    }
}

void OnlineMenu::StartOnlineHost()
{
    constexpr std::uint32_t kCreating = TextId(113, 0);
    if (ShellPanel* const pages = FindPanel(kHostSettingsPanel)) {
        ApplyHostSettings(*pages);
    }
    OzeStateMgr::Get()->GetGameInfo().NewMatch();
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    if (client && client->CreateGame()) {
        LobbyBox::Wait(kCreating, GetId(), [] {
            if (OzeLobbyClient* const lobby = OzeLobbyClient::Get()) {
                lobby->LeaveRoom();
            }
        });
    }
}

void OnlineMenu::OnLeave(std::uint16_t next)
{
    if (next == kNoScreen && std::exchange(mIsHosting, false)) {
        OzeStateMgr::Get()->HostGame();
    }
}

void OnlineMenu::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    if (event == kLobbyGameCreated) {
        LobbyBox::Close();
        if (IsLobbyEventDone(message)) {
            mIsHosting = true;
            GoTo(kNoScreen, false);
        } else {
            LobbyBox::Tell(GetLobbyError(message), GetId());
        }
    } else if (event == kLobbyLost || event == kLobbyRouterLost) {
        constexpr std::uint32_t kServiceLost = TextId(113, 37);
        PostToLocalSlot(kMsgReturnToShell, std::uint16_t(kMainMenu));
        LobbyBox::Tell(GetText(kServiceLost), kMainMenu);
    }
}

void OnlineMenu::ReturnToLinked()
{
    constexpr std::uint32_t kLeaveQuestion = TextId(104, 38);
    if (const ShellPanel* const record = FindPanel(kPlayerRecordPanel); record && record->IsVisible()) {
        Show({kCommunityPanel}); // where the record was opened
        return;
    }
    ShellRoot::Get()->ShowQuestionBox({.text = GetText(kLeaveQuestion),
                                       .owner = GetId(),
                                       .onYes = [menu = BFRef<OnlineMenu>(this)](BFDialogBox&) {
                                           if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
                                               client->DisconnectAll();
                                           }
                                           menu->ShellMenu::ReturnToLinked();
                                       }});
}
