#include "code/shell/multiplayer/ServerFilterPanel.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t {
    kType = 1,
    kMaps,
    kPassword,
    kRespawns = 5,
    kRounds = 7,
    kMinutes = 9,
    kRankedTitle,
    kRanked,
    kPlayers
};
constexpr std::uint32_t kAnyText = TextId(103, 13), kYes = TextId(103, 14), kNo = TextId(103, 15);
constexpr auto kAny = std::uint32_t(-1);

struct Item {
    BFString text;
    std::uint32_t key;
};

BFString GetText(std::uint32_t text)
{
    return BFStrMgr::Get()->GetString(text);
}

void Fill(BFDropDown& list, const std::vector<Item>& items)
{
    list.ClearItems();
    for (std::size_t i = 0; i < items.size(); ++i) {
        list.SetItem(i, items[i].text, items[i].key);
    }
    list.Select(0);
}

} // namespace

void ServerFilterPanel::Read(std::istream& in)
{
    ShellPage::Read(in);
    bool isWhole = dynamic_cast<BFTable*>(GetChild(kMaps)) && dynamic_cast<BFTable*>(GetChild(kPlayers));
    for (const Child list : {kType, kRespawns, kRounds, kMinutes, kRanked}) {
        isWhole = isWhole && dynamic_cast<BFDropDown*>(GetChild(list));
    }
    if (!isWhole) {
        in.setstate(std::ios::failbit);
    }
}

BFDropDown& ServerFilterPanel::GetChoice(std::uint32_t child)
{
    return static_cast<BFDropDown&>(*GetChild(child));
}

void ServerFilterPanel::Enter()
{
    std::vector<Item> types = {{GetText(kAnyText), kAny}};
    for (std::uint32_t type = 0; type <= kTerroristHunt; ++type) {
        types.push_back({GetGameTypeName(std::int32_t(type)), type});
    }
    Fill(GetChoice(kType), types);
    std::vector<Item> rounds = {{GetText(kAnyText), kAny}};
    for (const std::uint32_t count : {1, 3, 5, 7, 9}) {
        rounds.push_back({std::to_string(count), count});
    }
    rounds.push_back({GetText(TextId(104, 102)), 10});
    Fill(GetChoice(kRounds), rounds);
    SetGameType(-1);
    SetTicked(*GetChild(kPassword), true);
    ApplyFilters();
}

void ServerFilterPanel::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    for (const Child child : {kPassword, kRankedTitle, kRanked}) { // these filters only apply online
        GetChild(child)->SetVisible(!IsLanGame());
    }
}

void ServerFilterPanel::SetGameType(std::int32_t type)
{
    const bool isOneTeam = OzeGameInfo::IsOneTeamType(type);
    const std::vector<Item> anyYesNo = {{GetText(kAnyText), kAny}, {GetText(kYes), 1}, {GetText(kNo), 0}};
    mGameType = type;
    const bool hasRespawns = type == kRivalry || type == kRetrieval; // can't be turned off
    Fill(GetChoice(kRespawns), hasRespawns ? std::vector<Item>{{GetText(kYes), 1}} : anyYesNo);
    Fill(GetChoice(kRanked), isOneTeam ? std::vector<Item>{{GetText(kNo), 0}} : anyYesNo);
    std::vector<Item> minutes = {{GetText(isOneTeam ? TextId(103, 121) : kAnyText), 0}};
    for (std::uint32_t time = 5; !isOneTeam && time <= 60; time += 5) {
        minutes.push_back({std::to_string(time), time});
    }
    Fill(GetChoice(kMinutes), minutes);
    GetChoice(kMinutes).SetEnabled(!isOneTeam);
    FillPlayers();
    FillMaps();
}

void ServerFilterPanel::FillPlayers()
{
    constexpr std::uint32_t kMost = 16;
    const bool isOneTeam = OzeGameInfo::IsOneTeamType(mGameType);
    const std::uint32_t step = mGameType == kFreeForAll ? 1 : isOneTeam ? 2 : 4;
    auto& list = static_cast<BFTable&>(*GetChild(kPlayers));
    list.ClearRows();
    list.AddRow(OzeServerFilter::kAny).cells = {GetText(kAnyText)};
    for (std::uint32_t count = step; count <= (isOneTeam ? 4 : kMost); count += step) {
        list.AddRow(count).cells = {std::to_string(count)};
    }
    list.SetEnabled(true);
    list.Refill(false);
}

void ServerFilterPanel::FillMaps()
{
    auto& list = static_cast<BFTable&>(*GetChild(kMaps));
    mMissions.clear();
    if (mGameType >= 0) {
        OzeDataMgr::Get()->GetMissionsForGameType(mGameType, mMissions, true);
    }
    list.ClearRows();
    list.AddRow(0).cells = {GetText(kAnyText)};
    for (std::uint32_t i = 0; i < mMissions.size(); ++i) {
        list.AddRow(i + 1).cells = {mMissions[i]->mMapName};
    }
    list.SetEnabled(true);
    list.Refill(false);
}

void ServerFilterPanel::ApplyFilters()
{
    OzeServerFilter& filter = OzeStateMgr::Get()->mServerFilter;
    auto& maps = static_cast<BFTable&>(*GetChild(kMaps));
    auto& players = static_cast<BFTable&>(*GetChild(kPlayers));
    const BFTable::Row* const map = maps.GetRow(maps.GetSelectedItem());
    const BFTable::Row* const count = players.GetRow(players.GetSelectedItem());
    filter.Reset();
    filter.mGameType = std::int32_t(GetChoice(kType).GetSelectedKey());
    filter.mAllowRespawns = std::uint8_t(GetChoice(kRespawns).GetSelectedKey());
    filter.mNumberOfRounds = std::uint8_t(GetChoice(kRounds).GetSelectedKey());
    filter.mTimeLimit = float(GetChoice(kMinutes).GetSelectedKey() * 60);
    filter.mMaxPlayers = count ? std::uint8_t(count->key) : OzeServerFilter::kAny;
    filter.mIsRanked =
        IsLanGame() ? OzeServerFilter::kAny : std::uint8_t(GetChoice(kRanked).GetSelectedKey());
    filter.mHasPassword = IsTicked(*GetChild(kPassword)) ? OzeServerFilter::kAny : std::uint8_t(0);
    filter.SetMap(map && map->key > 0 ? mMissions[map->key - 1] : nullptr);
}

bool ServerFilterPanel::HandleMessage(const BFGameMessage& message)
{
    std::uint16_t child = 0;
    if (message.GetID() == kMsgUiSelectionChanged && message.Get(0, child)) {
        if (const auto type = std::int32_t(GetChoice(kType).GetSelectedKey());
            child == kType && type != mGameType) {
            SetGameType(type);
        }
        return true;
    }
    return GetClicked(message) || ShellPage::HandleMessage(message);
}
