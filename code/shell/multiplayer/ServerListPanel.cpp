#include "code/shell/multiplayer/ServerListPanel.h"

#include "code/main/OzeStateMgr.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/GameSettingsPanel.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/multiplayer/ServerFilterPanel.h"
#include "common/code/core/BFAddressObject.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <algorithm>

namespace {

enum Child : std::uint32_t { kList, kRefreshButton, kJoinButton };
constexpr std::size_t kPingColumn = 4;

const OzeGameInfo* FindGame(const BFAddress& host)
{
    return dynamic_cast<const OzeGameInfo*>(BFGameInfoMgr::Get()->GetActiveHostInfo(host));
}

std::vector<BFString> GetCells(const OzeGameInfo& game)
{
    const auto twoDigits = [](std::uint32_t number) { return BFString::FormatZeroPadded(int(number), 2); };
    return {game.mGameName, GetMapName(game.GetRoundMission()), GetGameTypeName(game.mGameType),
            twoDigits(game.CountTeamedSlots()) + "/" + twoDigits(game.mMaxPlayers),
            std::to_string(std::uint32_t(game.mPingTime))};
}

} // namespace

const BFHandlerRow<ServerListPanel> ServerListPanel::kRows[] = {
    {kMsgHostInfoChanged, &ServerListPanel::HandleHostUpdate, -1}};

void ServerListPanel::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() <= kJoinButton || !dynamic_cast<BFTable*>(GetChild(kList))) {
        in.setstate(std::ios::failbit);
    }
}

void ServerListPanel::ResetImageSize()
{
    ShellPage::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
    mList->SetNumeric(kPingColumn, true);
}

void ServerListPanel::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    ShellPage::Unsubscribe();
}

void ServerListPanel::Enter()
{
    RegisterHandlers(*this, kRows);
    Listen(true);
    mHosts.clear();
    Rebuild();
}

void ServerListPanel::Leave()
{
    UnregisterHandlers(*this, kRows);
    Listen(false);
    mHosts.clear();
    mList->ClearRows();
}

void ServerListPanel::SetVisible(bool on)
{
    constexpr std::uint32_t kFilter = 3; // sibling of this page
    ShellPage::SetVisible(on);
    if (!on) {
        return;
    }
    if (auto* const filter = dynamic_cast<ServerFilterPanel*>(mParent->GetChild(kFilter))) {
        filter->ApplyFilters();
    }
    BFGameInfoMgr::Get()->StartBrowsing(IsLanGame());
    Refresh();
}

void ServerListPanel::Refresh()
{
    if (IsLanGame()) {
        OzeNetworkMgr::Get()->FollowAddress();
        BFGameInfoMgr::Get()->StartBrowsing(true);   // again, if FollowAddress has restarted the network
        BFGameInfoMgr::Get()->BroadcastAndRefresh(); // also reports hosts that no longer answer
        mIsChanged = true;
        return;
    }
    mHosts.clear();
    Rebuild();
    BFGameInfoMgr::Get()->ClearHosts();
    const OzeServerFilter& filter = OzeStateMgr::Get()->mServerFilter;
    const auto orAny = [](std::uint8_t value) { return value == OzeServerFilter::kAny ? -1 : int(value); };
    std::uint32_t request = 0;
    if (OzeLobbyClient* const lobby = OzeLobbyClient::Get()) {
        lobby->SearchServers(request, filter.mMapHash, filter.mGameType, orAny(filter.mIsRanked),
                             orAny(filter.mMaxPlayers), orAny(filter.mAllowRespawns),
                             orAny(filter.mNumberOfRounds),
                             filter.mTimeLimit > 0 ? int(filter.mTimeLimit) : -1, orAny(filter.mHasPassword),
                             OzeLobbyClient::kWithOrWithoutSquad, OzeLobbyClient::kWithOrWithoutSquad);
    }
}

// Many hosts may answer at once, so the list is rebuilt in the next frame.
void ServerListPanel::HandleHostUpdate(const BFGameMessage& message)
{
    BFRef<BFAddressObject> host;
    bool isActive = false;
    if (!message.Read(host, isActive)) {
        return;
    }
    const BFAddress& address = *host->GetAddress();
    const auto isIt = [&address](const BFAddress& known) { return known.SameEndpoint(address); };
    if (isActive && std::ranges::none_of(mHosts, isIt)) {
        mHosts.push_back(address);
    }
    mIsChanged = true;
}

const BFAddress* ServerListPanel::GetSelectedHost() const
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    return row && row->key < mHosts.size() ? &mHosts[row->key] : nullptr;
}

void ServerListPanel::Rebuild()
{
    const BFAddress* const old = GetSelectedHost();
    const BFAddress selected = old ? *old : BFAddress();
    const int firstItem = mList->GetFirstItem();
    mIsChanged = false;
    std::erase_if(mHosts, [](const BFAddress& host) { // only here, as row keys are indices into mHosts
        const OzeGameInfo* const game = FindGame(host);
        return !game || !OzeStateMgr::Get()->ServerFilterMatches(*game);
    });
    mList->ClearRows();
    for (std::uint32_t i = 0; i < mHosts.size(); ++i) {
        mList->AddRow(i).cells = GetCells(*FindGame(mHosts[i]));
    }
    const auto stays = std::ranges::find_if(
        mHosts, [&](const BFAddress& host) { return old && host.SameEndpoint(selected); });
    if (const auto key = std::uint32_t(stays - mHosts.begin()); mList->FindRow(key)) {
        mList->SelectKey(key);
    }
    mList->ScrollTo(firstItem);
    mList->SetEnabled(true);
    mList->Refill(false);
    ShowHostInfo();
}

void ServerListPanel::ShowHostInfo()
{
    auto* const panel = dynamic_cast<ShellPanel*>(mParent);
    const ShellMenu* const menu = panel ? panel->GetOwner() : nullptr;
    auto* const settings =
        menu ? dynamic_cast<GameSettingsPanel*>(menu->FindPanel(ShellRoot::kGameSettingsPanel)) : nullptr;
    if (settings) {
        const BFAddress* const host = GetSelectedHost();
        settings->Show(host ? FindGame(*host) : nullptr);
    }
}

void ServerListPanel::Update()
{
    if (mIsChanged) {
        Rebuild();
    }
    const bool mayJoin = GetSelectedHost() != nullptr;
    if (GetChild(kJoinButton)->IsEnabled() != mayJoin) {
        GetChild(kJoinButton)->SetEnabled(mayJoin);
    }
    ShellPage::Update();
}

std::uint16_t ServerListPanel::GetMenuId() const
{
    const auto* const panel = dynamic_cast<const ShellPanel*>(mParent);
    return panel && panel->GetOwner() ? panel->GetOwner()->GetId() : kNone;
}

bool ServerListPanel::CanJoin()
{
    const BFAddress* const host = GetSelectedHost();
    const OzeGameInfo* const game = host ? FindGame(*host) : nullptr;
    if (!game || IsLanGame() || !game->mFlags[OzeGameInfo::kHasPassword]) {
        return game;
    }
    LobbyBox::AskPassword(GetMenuId(),
                          [self = BFRef<ServerListPanel>(this)](const BFString& text) { self->Join(text); });
    return false;
}

void ServerListPanel::Join(const BFString& password)
{
    constexpr std::uint32_t kJoining = TextId(104, 32);
    const BFAddress* const host = GetSelectedHost();
    if (!host) {
        return;
    }
    if (IsLanGame()) {
        OzeStateMgr::Get()->JoinListedHost(*host);
        return;
    }
    const auto [server, room, parent] = BFGameInfoMgr::Get()->GetHostValues(*host);
    OzeLobbyClient* const lobby = OzeLobbyClient::Get();
    mTarget = *host;
    mIsJoining = lobby != nullptr; // set first, as JoinRoom may report a failure at once
    if (lobby && lobby->JoinRoom(room, parent, server, password)) {
        LobbyBox::Wait(kJoining, GetMenuId(), [self = BFRef<ServerListPanel>(this)] {
            if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
                client->LeaveRoom();
            }
            self->EndJoining();
        });
    }
}

void ServerListPanel::EndJoining()
{
    mIsJoining = false;
    Refresh();
}

void ServerListPanel::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    if (event == kLobbyHostFound || event == kLobbyFriendLocation) {
        LobbyLocation location;
        if (ReadLobbyRecord(message, location)) {
            OzeLobbyClient::Get()->JoinSearchResult(location);
        }
        return;
    }
    if (event != kLobbyGameJoined || !mIsJoining) {
        return;
    }
    LobbyBox::Close();
    if (IsLobbyEventDone(message)) {
        mIsJoining = false;
        LobbyBox::EnterGame(mTarget, GetMenuId());
    } else {
        LobbyBox::Tell(GetLobbyError(message), GetMenuId());
        EndJoining();
    }
}

bool ServerListPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        ShowHostInfo();
    } else if (clicked->GetId() == kRefreshButton) {
        Refresh();
    } else if (clicked->GetId() == kJoinButton && CanJoin()) {
        Join({});
    }
    return true;
}
