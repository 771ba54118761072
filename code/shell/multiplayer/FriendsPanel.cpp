#include "code/shell/multiplayer/FriendsPanel.h"

#include "code/main/OzeGameInfo.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "code/shell/multiplayer/OnlineAccount.h"
#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFText.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kName, kAdd, kList, kRemove, kJoin };

constexpr std::int32_t kOnlineStatus = 1, kFirstPlaying = 8, kPlaying = 10, kLastPlaying = 11;

BFString GetText(std::uint32_t text)
{
    return BFStrMgr::Get()->GetString(text);
}

void Ask(std::uint32_t question, const BFString& name, BFDialogBox::Action onYes)
{
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->FormatString(question, {name.GetText()}), .onYes = std::move(onYes)});
}

} // namespace

void AskToAddFriend(const BFString& name)
{
    constexpr std::uint32_t kYourself = TextId(104, 53), kAskHim = TextId(104, 133);
    if (EqualsAnyCase(name.View(), GetAccountName().View())) {
        LobbyBox::Tell(GetText(kYourself), BFComponent::kNone);
        return;
    }
    Ask(kAskHim, name, [name](BFDialogBox&) {
        if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
            client->AddFriend(name.View(), "", 0);
        }
    });
}

void TellFriendRefused(const BFGameMessage& message)
{
    if (BFString text; !IsLobbyEventDone(message) && message.Get(4, text)) {
        LobbyBox::Tell(text, BFComponent::kNone);
    }
}

FriendsPanel::~FriendsPanel()
{
    ListenToHosts(false);
}

void FriendsPanel::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() <= kJoin || !dynamic_cast<BFEditField*>(GetChild(kName)) ||
        !dynamic_cast<BFTable*>(GetChild(kList))) {
        in.setstate(std::ios::failbit);
    }
}

void FriendsPanel::ResetImageSize()
{
    ShellPage::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
}

void FriendsPanel::ListenToHosts(bool on)
{
    if (std::exchange(mHearsHosts, on) == on) {
        return;
    }
    if (on) {
        OzeMessageMgr::Get()->RegisterHandler(kMsgHostInfoChanged,
                                              BFMemberCallback(this, &FriendsPanel::HandleHostInfo));
    } else if (OzeMessageMgr* const messages = OzeMessageMgr::Get()) {
        messages->UnregisterHandler(kMsgHostInfoChanged, this);
    }
}

void FriendsPanel::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    BFGameInfoMgr* const hosts = BFGameInfoMgr::Get();
    if (!hosts || !mList) {
        return;
    }
    Listen(on || mIsJoining);
    ListenToHosts(on);
    if (on) { // browsing stops with the network, not on hiding, as the server list may already rely on it
        hosts->StartBrowsing(false);
        RefreshFriends();
    }
}

void FriendsPanel::RefreshFriends()
{
    mFriends.clear();
    ShowFriends();
    if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
        client->RequestFriendList(); // friends are reported one by one
    }
}

void FriendsPanel::ShowFriends()
{
    const int selected = std::max(0, mList->GetSelectedItem());
    mList->ClearRows();
    for (std::uint32_t i = 0; i < mFriends.size(); ++i) {
        mList->AddRow(i).cells = {mFriends[i].name, GetStatusText(mFriends[i])};
    }
    mList->SetEnabled(true);
    mList->SelectIndex(std::min(selected, int(mFriends.size()) - 1));
    mList->Refill(false);
    const Friend* const chosen = GetSelected();
    GetChild(kRemove)->SetEnabled(chosen != nullptr);
    GetChild(kJoin)->SetEnabled(chosen && chosen->isJoinable);
}

BFString FriendsPanel::GetStatusText(const Friend& mate) const
{
    constexpr std::uint32_t kAwayText = TextId(104, 45), kOnlineText = TextId(104, 46),
                            kBusyText = TextId(104, 47), kPlaysText = TextId(109, 3);
    if (mate.status >= kFirstPlaying && mate.status <= kLastPlaying) {
        return mate.isJoinable ? GetText(kPlaysText) + " " + mate.game : GetText(kBusyText);
    }
    return GetText(mate.status == kOnlineStatus ? kOnlineText : kAwayText);
}

FriendsPanel::Friend* FriendsPanel::FindFriend(const BFString& name)
{
    const auto found = std::ranges::find_if(
        mFriends, [&name](const Friend& mate) { return EqualsAnyCase(mate.name.View(), name.View()); });
    return found == mFriends.end() ? nullptr : &*found;
}

FriendsPanel::Friend* FriendsPanel::GetSelected()
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    return row && row->key < mFriends.size() ? &mFriends[row->key] : nullptr;
}

bool FriendsPanel::HandleMessage(const BFGameMessage& message)
{
    if (IsTextConfirmed(message)) {
        AddFriend();
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        ShowFriends();
    } else if (clicked == GetChild(kAdd)) {
        AddFriend();
    } else if (clicked == GetChild(kRemove)) {
        RemoveFriend();
    } else if (clicked == GetChild(kJoin)) {
        JoinFriend();
    }
    return true;
}

void FriendsPanel::AddFriend()
{
    constexpr std::uint32_t kKnown = TextId(104, 131);
    auto& field = static_cast<BFEditField&>(*GetChild(kName));
    const BFString name = field.GetText();
    field.SetText({});
    if (name.IsEmpty()) {
        return;
    }
    if (FindFriend(name)) {
        LobbyBox::Tell(BFStrMgr::Get()->FormatString(kKnown, {name.GetText()}), kNone);
    } else {
        AskToAddFriend(name);
    }
}

void FriendsPanel::RemoveFriend()
{
    constexpr std::uint32_t kRemoveQuestion = TextId(104, 13);
    const Friend* const mate = GetSelected();
    if (!mate) {
        return;
    }
    Ask(kRemoveQuestion, mate->name, [panel = BFRef<FriendsPanel>(this), name = mate->name](BFDialogBox&) {
        if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
            client->RemoveFriend(name.View());
        }
        std::erase_if(panel->mFriends, [&name](const Friend& other) { return other.name == name; });
        panel->ShowFriends();
    });
}

void FriendsPanel::JoinFriend()
{
    const Friend* const mate = GetSelected();
    const auto* const game =
        mate && mate->isJoinable
            ? dynamic_cast<const OzeGameInfo*>(BFGameInfoMgr::Get()->GetActiveHostInfo(mate->host))
            : nullptr;
    if (!game) {
        return;
    }
    mTarget = mate->host;
    if (game->mFlags[OzeGameInfo::kHasPassword]) {
        LobbyBox::AskPassword(
            kNone, [panel = BFRef<FriendsPanel>(this)](const BFString& text) { panel->Join(text); });
    } else {
        Join({});
    }
}

void FriendsPanel::Join(const BFString& password)
{
    constexpr std::uint32_t kJoiningText = TextId(104, 32);
    const auto [server, room, parent] = BFGameInfoMgr::Get()->GetHostValues(mTarget);
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    mIsJoining = client != nullptr; // set first, as JoinRoom may report a failure at once
    if (client && client->JoinRoom(room, parent, server, password)) {
        LobbyBox::Wait(kJoiningText, kNone, [panel = BFRef<FriendsPanel>(this)] {
            panel->mIsJoining = false;
            if (OzeLobbyClient* const lobby = OzeLobbyClient::Get()) {
                lobby->LeaveRoom();
            }
            panel->RefreshFriends();
        });
    }
}

void FriendsPanel::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    switch (event) {
    case kLobbyGameJoined:
        OnJoined(message);
        break;
    case kLobbyFriendChanged:
        OnFriendChanged(message);
        break;
    case kLobbyFriendGame:
        OnFriendGame(message);
        break;
    case kLobbyFriendLocation:
        OnFriendLocation(message);
        break;
    case kLobbyFriendAdded:
        if (IsLobbyEventDone(message)) {
            RefreshFriends();
            break;
        }
        [[fallthrough]];
    case kLobbyFriendRemoved:
        TellFriendRefused(message);
        break;
    default:
        break;
    }
}

void FriendsPanel::OnJoined(const BFGameMessage& message)
{
    if (!std::exchange(mIsJoining, false)) {
        return; // another screen requested it
    }
    LobbyBox::Close();
    if (IsLobbyEventDone(message)) {
        LobbyBox::EnterGame(mTarget, kNone);
    } else {
        LobbyBox::Tell(GetLobbyError(message), kNone);
        RefreshFriends();
    }
}

void FriendsPanel::OnFriendChanged(const BFGameMessage& message)
{
    Friend told;
    if (!message.Get(1, told.name) || !message.Get(2, told.status)) {
        return;
    }
    if (Friend* const known = FindFriend(told.name)) {
        known->status = told.status;
        known->game = {}; // the game may have changed
        known->isJoinable = false;
    } else {
        mFriends.push_back(told);
    }
    if (OzeLobbyClient* const client = OzeLobbyClient::Get(); client && told.status == kPlaying) {
        client->AskFriend(told.name.GetText(), kWhatDoesFriendPlay);
    }
    ShowFriends();
}

void FriendsPanel::OnFriendGame(const BFGameMessage& message)
{
    BFString name;
    LobbyFriendGame game;
    message.Get(2, name);
    Friend* const mate = FindFriend(name);
    if (!mate) {
        return;
    }
    mate->game = {};
    if (ReadLobbyRecord(message, game) && game.isInGame) {
        game.name[sizeof(game.name) - 1] = '\0';
        mate->game = game.name;
        OzeLobbyClient::Get()->AskFriend(name.GetText(), kWhereIsFriend);
    }
    ShowFriends();
}

void FriendsPanel::OnFriendLocation(const BFGameMessage& message)
{
    BFString name;
    LobbyLocation location;
    message.Get(2, name);
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    Friend* const mate = FindFriend(name);
    if (mate && client && ReadLobbyRecord(message, location) && client->JoinSearchResult(location)) {
        mate->host =
            client->MakeAddress({location.address, location.port, location.innerAddress, location.innerPort});
    }
}

void FriendsPanel::HandleHostInfo(const BFGameMessage& message)
{
    BFRef<BFAddressObject> host;
    bool isActive = false;
    if (!message.Get(0, host) || !message.Get(1, isActive)) {
        return;
    }
    for (Friend& mate : mFriends) {
        if (!mate.game.IsEmpty() && mate.host.Matches(*host->GetAddress())) {
            mate.isJoinable = isActive;
        }
    }
    ShowFriends();
}
