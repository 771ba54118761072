#include "code/shell/multiplayer/LadderPanel.h"

#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/OnlineAccount.h"
#include "code/shell/multiplayer/PlayerRecordPanel.h"
#include "common/code/core/BFText.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <istream>

namespace {

enum Child : std::uint32_t {
    kGroups = 1,
    kList,
    kMyPlace,
    kFriendsButton,
    kEverybody,
    kRecord,
    kNext,
    kPrevious
};

constexpr int kPageSize = 16, kGroupCount = 3;
constexpr const char* kProduct = "ZUREZUVU";

int GetLadder(bool isGlobal, int group)
{
    constexpr int kLadders[2][kGroupCount] = {{6, 4, 5}, {3, 1, 2}};
    return kLadders[isGlobal][group];
}

} // namespace

void LadderPanel::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() <= kPrevious || !dynamic_cast<BFDropDown*>(GetChild(kGroups)) ||
        !dynamic_cast<BFTable*>(GetChild(kList))) {
        in.setstate(std::ios::failbit);
    }
}

void LadderPanel::ResetImageSize()
{
    ShellPage::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
}

void LadderPanel::SetVisible(bool on)
{
    constexpr std::uint32_t kFirstType = TextId(103, 129);
    ShellPage::SetVisible(on);
    Listen(on);
    if (!on || !mList) {
        return;
    }
    auto& groups = static_cast<BFDropDown&>(*GetChild(kGroups));
    groups.ClearItems();
    for (std::uint32_t group = 0; group < kGroupCount; ++group) {
        groups.SetItemById(group, kFirstType + group, group);
    }
    groups.SelectByKey(std::uint32_t(mGroup));
    mFriendNames.clear();
    mHasFriendNames = mIsBusy = false;
    mIsGlobal = mShowsEverybody = true;
    mFirst = 0;
    mRows.clear();
    ShowRows(0);
    OpenLadder();
    Query(0, kTop, kSamePage);
}

void LadderPanel::OpenLadder()
{
    if (OzeLobbyClient* const client = OzeLobbyClient::Get()) {
        client->ReleaseResult(std::exchange(mRequest, 0));
        client->SetLadder(kProduct, 0, GetLadder(mIsGlobal, mGroup));
    }
}

void LadderPanel::Query(int first, Type type, Page page)
{
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    const bool isPageFull = mRows.size() >= kPageSize;
    if (mIsBusy || !client || (page == kPreviousPage && first == 0) || (page == kNextPage && !isPageFull)) {
        return;
    }
    mFirst = page == kPreviousPage ? std::max(0, first - kPageSize)
             : page == kNextPage   ? first + kPageSize
                                   : first;
    mType = type;
    const bool isGlobal = type == kTop || (type == kFindMe && mIsGlobal);
    if (mIsGlobal != isGlobal) {
        mIsGlobal = isGlobal;
        OpenLadder();
    }
    client->ReleaseResult(std::exchange(mRequest, 0));
    if (type == kFindMe || type == kFindMeAmongFriends) {
        client->SelectPlayer(GetAccountName().View(), kPageSize);
    } else {
        client->SelectRanks(mFirst + 1, kPageSize);
    }
    mRequest = client->SubmitLadderQuery();
    SetBusy(mRequest != 0);
}

// The service looks friends up by name, so their names have to be requested first.
void LadderPanel::QueryFriends()
{
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    if (mIsBusy || !client) {
        return;
    }
    mShowsEverybody = false;
    mFirst = 0;
    mType = kFriendsByName;
    if (mHasFriendNames) {
        SendFriendNames();
    } else {
        mFriendNames.clear();
        SetBusy(client->RequestFriendList());
    }
}

void LadderPanel::SendFriendNames()
{
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    const std::vector<std::string_view> names(mFriendNames.begin(), mFriendNames.end());
    client->ReleaseResult(std::exchange(mRequest, 0));
    client->SelectPlayers(names);
    mRequest = client->SubmitLadderQuery();
    SetBusy(mRequest != 0);
}

void LadderPanel::SetBusy(bool on)
{
    mIsBusy = on;
    GetChild(kMyPlace)->SetEnabled(!on);
    GetChild(kFriendsButton)->SetEnabled(!on && mShowsEverybody);
    GetChild(kEverybody)->SetEnabled(!on && !mShowsEverybody);
    GetChild(kRecord)->SetEnabled(!on && !mRows.empty());
    GetChild(kPrevious)->SetEnabled(!on && mFirst > 0 && mType != kFriendsByName);
    GetChild(kNext)->SetEnabled(!on && mRows.size() >= kPageSize && mType != kFriendsByName);
}

bool LadderPanel::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgUiSelectionChanged) {
        const std::uint32_t group = static_cast<BFDropDown&>(*GetChild(kGroups)).GetSelectedKey();
        mGroup = group < std::uint32_t(kGroupCount) ? int(group) : 0;
        mShowsEverybody = true;
        mIsBusy = false; // ignores the pending answer
        OpenLadder();
        Query(0, mIsGlobal ? kTop : kFriends, kSamePage);
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    if (clicked->GetParent() != this) {
        return true;
    }
    switch (clicked->GetId()) {
    case kMyPlace:
        mShowsEverybody = false;
        Query(0, kFindMe, kSamePage);
        break;
    case kEverybody:
        mShowsEverybody = true;
        Query(0, kTop, kSamePage);
        break;
    case kFriendsButton:
        QueryFriends();
        break;
    case kRecord:
        ShowRecord();
        break;
    case kNext:
    case kPrevious:
        Query(mFirst, mType, clicked->GetId() == kNext ? kNextPage : kPreviousPage);
        break;
    default:
        break;
    }
    return true;
}

void LadderPanel::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    const bool isCollecting = mType == kFriendsByName && !mHasFriendNames;
    if (event == kLobbyFriendChanged && isCollecting) {
        BFString name;
        message.Get(1, name);
        if (std::ranges::count(mFriendNames, name.View()) == 0) { // a friend who signs in is reported twice
            mFriendNames.emplace_back(name.View());
        }
    } else if (event == kLobbyFriendListEnd && isCollecting) {
        mFriendNames.emplace_back(GetAccountName().View());
        mHasFriendNames = true;
        SendFriendNames();
    } else if (event == kLobbyLadderAnswered) {
        std::uint8_t isDone = 0;
        std::uint32_t request = 0;
        if (!message.Get(1, isDone) || !message.Get(3, request) || request != mRequest) {
            return;
        }
        mRows.clear();
        isDone ? ReadRows() : ShowRows(0);
    }
}

void LadderPanel::ReadRows()
{
    OzeLobbyClient* const client = OzeLobbyClient::Get();
    std::uint32_t count = 0;
    client->GetRowCount(mRequest, count);
    const bool wantsMe = mType == kFindMe || mType == kFindMeAmongFriends;
    int selected = 0;
    for (std::uint32_t row = 0; row < count && (wantsMe || row < kPageSize); ++row) {
        OzeLadderEntry entry;
        if (client->SelectRow(mRequest, row) && client->ReadLadderRow(mRequest, entry)) {
            if (wantsMe && EqualsAnyCase(entry.mAlias.View(), GetAccountName().View())) {
                selected = int(mRows.size());
            }
            mRows.push_back(entry);
        }
    }
    if (mType == kTop || mType == kFindMe || mType == kFriendsByName) {
        for (const OzeLadderEntry& entry : mRows) {
            client->AskFriend(entry.mAlias.GetText(), kWhatDoesFriendPlay);
        }
    }
    if (wantsMe) { // paging continues from here
        mFirst = mRows.empty() ? 0 : std::max(0, mRows.front().mGlobalRank - 1);
        mType = mIsGlobal ? kTop : kFriends;
    }
    ShowRows(selected);
}

void LadderPanel::ShowRows(int selected)
{
    mList->ClearRows();
    for (std::uint32_t i = 0; i < mRows.size(); ++i) {
        const OzeLadderEntry& entry = mRows[i];
        mList->AddRow(i).cells = {std::to_string(entry.mGlobalRank), RatingText(entry.mGameRank),
                                  entry.mAlias, std::to_string(entry.mScore)};
    }
    mList->SetEnabled(true);
    mList->SelectIndex(mRows.empty() ? -1 : selected);
    mList->Refill(false);
    SetBusy(false);
}

void LadderPanel::ShowRecord()
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    auto* const menu = dynamic_cast<ShellMenu*>(ShellRoot::Get()->GetChild(ShellRoot::kOnlineMenu));
    auto* const record =
        menu ? dynamic_cast<PlayerRecordPanel*>(menu->FindPanel(ShellRoot::kPlayerRecordPanel)) : nullptr;
    if (row && record && !mIsBusy) {
        record->ShowRecord(mRows.at(row->key), mGroup);
        menu->DeactivatePanelsExcept(ShellRoot::kPlayerRecordPanel);
        menu->ShowPanel(ShellRoot::kPlayerRecordPanel, false);
    }
}
