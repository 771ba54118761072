#include "code/shell/MissionBrowser.h"

#include "code/data/CampaignFile.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFPagedList.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "common/code/ui/OzeUIMgr.h"

#include <algorithm>

namespace {

enum Child : std::uint32_t { kMaps, kVariants, kOthers, kBackButton, kStartButton };

constexpr int kFirstRow = 2; // after the paging buttons

BFString GetFileTitle(const UIMissionData& mission)
{
    BFString name = mission.mFileName.GetBaseName();
    name.MakeLower();
    return name;
}

std::string_view GetMap(const BFString& mission)
{
    return mission.View().substr(0, mission.View().find('_'));
}

// The game's own hunts are named after their map, so they are listed under a general title instead.
BFString GetVariantTitle(const UIMissionData& mission)
{
    constexpr std::uint32_t kHunt = TextId(103, 250), kReversedHunt = TextId(103, 251);
    if (mission.mSinglePlayerType != SinglePlayerMissionType::TerroristHunt ||
        mission.mName != mission.mMapName) {
        return mission.mName;
    }
    const bool isReversed = mission.mFileName.View().find("_rev") != std::string_view::npos;
    return BFStrMgr::Get()->GetString(isReversed ? kReversedHunt : kHunt);
}

bool IsOwnMap(std::string_view map)
{
    static constexpr std::string_view kPrefixes[] = {"mp0", "m0", "m1"};
    return std::ranges::any_of(kPrefixes, [map](std::string_view prefix) { return map.starts_with(prefix); });
}

} // namespace

void MissionBrowser::Read(std::istream& in)
{
    BFContainer::Read(in);
    for (const std::uint32_t list : {kMaps, kVariants, kOthers}) {
        auto* const pages = dynamic_cast<BFPagedList*>(GetChild(list));
        if (!pages) {
            in.setstate(std::ios::failbit);
            return;
        }
        pages->SetFirstRow(kFirstRow);
    }
}

BFPagedList& MissionBrowser::GetList(std::uint32_t list) const
{
    return static_cast<BFPagedList&>(*mChildren[list]);
}

void MissionBrowser::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    if (OzeUIMgr* const ui = OzeUIMgr::Get()) {
        ui->ShowCursor(on);
    }
    if (on) {
        PlayBriefingScreenMusic(1);
        SetFocusedChild(GetChild(kMaps));
        Fill();
    }
}

void MissionBrowser::Fill()
{
    mNames.clear();
    const auto& missions = OzeDataMgr::Get()->GetUIMissions();
    for (std::uint32_t i = 0; i < missions.size(); ++i) {
        const bool isForOne = missions[i].mSinglePlayerType != SinglePlayerMissionType::NotAvailable;
        if (isForOne && BFFileSystem::Get().Exists(missions[i].mFileName)) { // it may have been deleted
            mNames.emplace(GetFileTitle(missions[i]), i);
        }
    }
    for (const std::uint32_t list : {kMaps, kVariants, kOthers}) {
        GetList(list).Clear();
        GetList(list).SetFocusedChild(nullptr); // no paging button is highlighted at first
    }
    std::string_view lastMap;
    for (const auto& [name, mission] : mNames) {
        const std::string_view map = GetMap(name);
        if (!IsOwnMap(map)) {
            Add(kOthers, missions[mission].mName, mission);
        } else if (map != lastMap) {
            Add(kMaps, missions[mission].mMapName, mission);
            lastMap = map;
        }
    }
    GetList(kMaps).Refill(false);
    Choose(kMaps);
}

void MissionBrowser::FillVariants()
{
    const auto& missions = OzeDataMgr::Get()->GetUIMissions();
    const BFPagedList& maps = GetList(kMaps);
    GetList(kVariants).Clear();
    mMap = maps.GetSelectedItem();
    if (mMap < 0) {
        return;
    }
    const BFString first = GetFileTitle(missions[maps.GetItemValue(mMap)]);
    for (const auto& [name, mission] : mNames) {
        if (name.View().starts_with(GetMap(first))) {
            Add(kVariants, GetVariantTitle(missions[mission]), mission);
        }
    }
}

// A mission without a name, or with the name of another one, is listed by its file name.
void MissionBrowser::Add(std::uint32_t list, const BFString& title, std::uint32_t mission)
{
    BFPagedList& items = GetList(list);
    bool isTaken = title.IsEmpty();
    for (int item = 0; item < items.GetCount(); ++item) {
        isTaken |= items.GetItemText(item) == title;
    }
    items.AddItem(isTaken ? GetFileTitle(*OzeDataMgr::Get()->GetUIMissionData(mission)) : title, mission);
}

// Highlights the mission that would start, and its map.
void MissionBrowser::Choose(std::uint32_t list)
{
    if (list == kMaps) {
        FillVariants();
        GetList(kVariants).Refill(false);
        list = kVariants; // its first row is selected
    } else if (list == kVariants && GetList(kMaps).GetSelectedItem() < 0) {
        GetList(kMaps).Select(mMap);
    }
    if (const int row = GetList(list).GetSelectedItem(); row >= 0) {
        mChosen = GetList(list).GetItemValue(row);
    }
    if (list == kOthers) {
        GetList(kMaps).Deselect();
        GetList(kVariants).Deselect();
    } else {
        GetList(kOthers).Deselect();
    }
}

bool MissionBrowser::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (message.GetID() == kMsgUiActivate || (clicked && clicked == GetChild(kStartButton))) {
        Launch();
        return true;
    }
    if (message.GetID() == kMsgUiBackKey || (clicked && clicked == GetChild(kBackButton))) {
        PlayShellMusic(1);
        ReturnToLinked();
        return true;
    }
    for (const std::uint32_t list : {kMaps, kVariants, kOthers}) {
        if (clicked && clicked->GetParent() == GetChild(list)) {
            Choose(list);
            return true;
        }
    }
    return BFContainer::HandleMessage(message);
}

void MissionBrowser::Launch()
{
    const UIMissionData* const mission = OzeDataMgr::Get()->GetUIMissionData(mChosen);
    if (!mission || mNames.empty()) {
        return;
    }
    EndMusicWith(kMissionStartSound);
    SinglePlayerChoice choice;
    choice.mMission = mission->mFileName;
    choice.mNumber = OzeDataMgr::Get()->GetCampaign().FindNumber(mission->mFileName);
    OzeRulesMgr::Get()->mChoice = choice;
    OzeRulesMgr::Get()->mDifficultyLevel = OzeDataMgr::Get()->GetUserProfile().mDifficultyLevel;
    OzeStateMgr::Get()->mMissionKind = std::uint32_t(mission->mSinglePlayerType);
    OzeStateMgr::Get()->SetActiveMission(mission->mFileName);
    OzeSimulationMgr::Get()->PrepareSquad(*mission);
    BFGameStateMgr::Get()->SetFlags(BFGameStateMgr::kPlayReplay, false);
    LaunchMission();
}
