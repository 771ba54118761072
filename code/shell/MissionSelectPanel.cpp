#include "code/shell/MissionSelectPanel.h"

#include "code/data/CampaignFile.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionTexts.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/SinglePlayerMenu.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <utility>

namespace {

using Kind = SinglePlayerMissionType;

enum Child : std::uint16_t {
    kModeList = 1,
    kMissionList,
    kPicture,
    kLocation,
    kDate,
    kNormalLevel = 7,
    kChallengeLevel,
    kFirstHuntOption,
    kSquadSize,
    kOpponents = 12
};

bool IsUnlocked(const CampaignMission& mission) // completing the previous mission unlocks it
{
    const auto previous = std::uint32_t(mission.mMissionNumber) - 2;
    return mission.mMissionNumber == 1 || OzeDataMgr::Get()->GetUserProfile().IsMissionCompleted(previous);
}

} // namespace

struct MissionSelectPanel::Mode {
    std::uint32_t text; // also the row's key in the list
    CampaignFile::Missions CampaignFile::* missions;
    std::uint32_t squadSize; // 0: the player's choice
    Kind kind;
    std::string_view direction = {}; // part of a hunt's file name

    bool IsHunt() const { return kind == Kind::TerroristHunt; }
    bool IsTraining() const { return kind == Kind::Training; }
    bool IsOfCampaign() const { return missions == &CampaignFile::mCampaign; } // has briefings
};
const MissionSelectPanel::Mode MissionSelectPanel::kModes[] = {
    {TextId(103, 249), &CampaignFile::mCampaign, 4, Kind::Campaign},
    {TextId(103, 250), &CampaignFile::mTerroristHuntNormal, 0, Kind::TerroristHunt, "_nor"},
    {TextId(103, 251), &CampaignFile::mTerroristHuntReversed, 0, Kind::TerroristHunt, "_rev"},
    {TextId(103, 252), &CampaignFile::mCampaign, 1, Kind::LoneRush},
    {TextId(103, 253), &CampaignFile::mTraining, 4, Kind::Training},
};

void MissionSelectPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kOpponents) {
        in.setstate(std::ios::failbit);
    }
}

void MissionSelectPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = dynamic_cast<BFTable*>(GetChild(kMissionList));
}

void MissionSelectPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        PlayMenuMusic(0.5f);
    }
}

void MissionSelectPanel::Enter()
{
    struct Level {
        std::uint32_t text, key;
    };
    constexpr Level kLevels[] = {{TextId(103, 246), 3}, {TextId(103, 247), 1}, {TextId(103, 248), 2}};
    if (EnterOnce()) {
        return;
    }
    const SinglePlayerChoice last =
        std::exchange(mStartsAnew, false) ? SinglePlayerChoice() : OzeRulesMgr::Get()->mChoice;
    if (auto* const modes = dynamic_cast<BFDropDown*>(GetChild(kModeList))) {
        for (std::size_t i = 0; i < std::size(kModes); ++i) {
            modes->SetItemById(i, kModes[i].text, kModes[i].text);
        }
        modes->Select(FindMode(last));
    }
    if (auto* const levels = dynamic_cast<BFDropDown*>(GetChild(kOpponents))) {
        for (std::size_t i = 0; i < std::size(kLevels); ++i) {
            levels->SetItemById(i, kLevels[i].text, kLevels[i].key);
        }
        levels->SelectByKey(last.mEnemies);
    }
    constexpr std::uint32_t kWholeSquad = 4;
    GetChild(kSquadSize)->SetUserValue(last.mIsAlone ? kWholeSquad : last.mSquadSize);
    OnModeChanged();
}

void MissionSelectPanel::Leave()
{
    if (LeaveOnce() && mList) {
        mList->ClearRows();
    }
}

std::size_t MissionSelectPanel::FindMode(const SinglePlayerChoice& choice)
{
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(choice.mMission);
    const Kind kind = choice.mIsAlone ? Kind::LoneRush
                      : mission       ? mission->mSinglePlayerType
                                      : Kind::Campaign;
    const auto found = std::ranges::find_if(kModes, [&](const Mode& mode) {
        return mode.kind == kind && choice.mMission.View().find(mode.direction) != std::string_view::npos;
    });
    return found == std::end(kModes) ? 0 : std::size_t(found - kModes);
}

const MissionSelectPanel::Mode& MissionSelectPanel::GetMode() const
{
    const auto* const modes = dynamic_cast<const BFDropDown*>(mChildren[kModeList].Get());
    const auto mode = std::ranges::find(kModes, modes ? modes->GetSelectedKey() : 0, &Mode::text);
    return mode == std::end(kModes) ? kModes[0] : *mode;
}

std::uint32_t MissionSelectPanel::GetSquadSize() const
{
    const std::uint32_t size = GetMode().squadSize;
    return size != 0 ? size : mChildren[kSquadSize]->GetUserValue();
}

std::uint8_t MissionSelectPanel::GetDifficulty() const
{
    return IsTicked(*mChildren[kNormalLevel]) ? UserProfile::kNormal : UserProfile::kChallenge;
}

SinglePlayerMissionType MissionSelectPanel::GetMissionKind() const
{
    return GetMode().kind;
}

SinglePlayerChoice MissionSelectPanel::GetChoice() const
{
    const Mode& mode = GetMode();
    SinglePlayerChoice choice;
    choice.mMission = mode.IsHunt() ? FindHunt(mode) : mMissionName;
    choice.mNumber = std::int32_t(mMissionNumber);
    choice.mIsCampaign = mode.IsOfCampaign();
    choice.mIsAlone = mode.kind == Kind::LoneRush;
    choice.mSquadSize = std::uint8_t(GetSquadSize());
    choice.mRow = OzeRulesMgr::Get()->mChoice.mRow;
    if (const auto* const enemies = dynamic_cast<const BFDropDown*>(mChildren[kOpponents].Get())) {
        choice.mEnemies = enemies->GetSelectedKey();
    }
    return choice;
}

BFString MissionSelectPanel::FindHunt(const Mode& mode) const // a map has one hunt for each direction
{
    const std::string_view map = mMissionName.View().substr(0, mMissionName.View().find('_'));
    for (const UIMissionData& mission : OzeDataMgr::Get()->GetUIMissions()) {
        if (mission.mSinglePlayerType == Kind::TerroristHunt && mission.mFileName.View().starts_with(map) &&
            mission.mFileName.View().find(mode.direction) != std::string_view::npos) {
            return mission.mFileName;
        }
    }
    return {};
}

void MissionSelectPanel::OnModeChanged()
{
    const Mode& mode = GetMode();
    for (std::uint32_t option = kFirstHuntOption; option <= kOpponents; ++option) {
        GetChild(option)->SetVisible(mode.IsHunt());
    }
    FillMissionList(mode);
    if (auto* const menu = dynamic_cast<SinglePlayerMenu*>(GetOwner())) {
        menu->EnableButtons(mode.IsOfCampaign(), !mMissionName.IsEmpty());
    }
    for (const std::uint32_t level : {kNormalLevel, kChallengeLevel}) {
        GetChild(level)->SetEnabled(true);
    }
    const bool isHard = OzeDataMgr::Get()->GetUserProfile().mDifficultyLevel == UserProfile::kChallenge;
    ClickComponent(isHard && !mode.IsTraining() ? kChallengeLevel : kNormalLevel);
    for (const std::uint32_t level : {kNormalLevel, kChallengeLevel}) {
        GetChild(level)->SetEnabled(!mode.IsTraining()); // training has a single level
    }
}

void MissionSelectPanel::OnLevelChosen(std::uint8_t level)
{
    OzeDataMgr& data = *OzeDataMgr::Get();
    if (!GetMode().IsTraining() && std::exchange(data.GetUserProfile().mDifficultyLevel, level) != level) {
        data.SaveUserProfile();
    }
}

void MissionSelectPanel::FillMissionList(const Mode& mode)
{
    if (!mList) {
        return;
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    mList->ClearRows();
    mMissionFiles.clear();
    for (const CampaignMission& mission : data.GetCampaign().*mode.missions) {
        const UIMissionData* const shown = data.FindUIMissionData(mission.GetFile());
        if (shown && IsUnlocked(mission)) {
            mList->AddRow(std::uint32_t(mission.mMissionNumber)).cells = {mode.IsHunt() ? shown->mMapName
                                                                                        : shown->mName};
            mMissionFiles.push_back(shown->mFileName);
        }
    }
    if (BFComponent* const notice = FindChildByName("Empty")) {
        notice->SetVisible(mMissionFiles.empty());
    }
    const int last = int(mMissionFiles.size()) - 1, row = OzeRulesMgr::Get()->mChoice.mRow;
    mMissionName.Clear();
    ShowMission(); // hides the previous mission, as the new list may be empty
    mList->SetEnabled(true);
    mList->SelectIndex(!mode.IsOfCampaign()                 ? std::min(0, last)
                       : row == SinglePlayerChoice::kNewest ? last
                                                            : std::min(row, last));
    mList->Refill(false);
    ChooseMission();
}

void MissionSelectPanel::ChooseMission()
{
    const int row = mList->GetSelectedItem();
    if (row < 0) {
        return;
    }
    mMissionName = mMissionFiles[std::size_t(row)];
    mMissionNumber = mList->GetRow(row)->key;
    OnSquadChanged();
    ShowMission();
}

void MissionSelectPanel::ShowMission()
{
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(mMissionName);
    for (const Child part : {kPicture, kLocation, kDate}) {
        GetChild(part)->SetVisible(mission);
    }
    if (!mission) {
        return;
    }
    SetPicture(*GetChild(kPicture), GetMissionPicture(int(mMissionNumber), *mission));
    GetChild(kLocation)->SetText(mission->mLocation);
    GetChild(kDate)->SetText(mission->mDate);
}

void MissionSelectPanel::StartAnew()
{
    OzeRulesMgr::Get()->mChoice.mRow = SinglePlayerChoice::kNewest;
    mStartsAnew = true;
    OnSquadChanged();
}

void MissionSelectPanel::OnSquadChanged()
{
    BFComponent* const panel = BFScreen::Get()->GetChild(ShellRoot::kSquadPanel);
    if (auto* const squad = dynamic_cast<ShellPanel*>(panel)) {
        squad->MarkForRebuild();
    }
}

bool MissionSelectPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (clicked && mList && clicked->GetParent() == mList) {
        if (GetMode().IsOfCampaign()) {
            OzeRulesMgr::Get()->mChoice.mRow = mList->GetSelectedItem();
        }
        ChooseMission();
        return true;
    }
    if (clicked && (clicked == GetChild(kNormalLevel) || clicked == GetChild(kChallengeLevel))) {
        OnLevelChosen(GetDifficulty());
        return true;
    }
    std::uint16_t child = 0;
    message.Get(0, child);
    if (message.GetID() == kMsgUiSelectionChanged && child == kModeList) {
        OnModeChanged();
        return true;
    }
    if (message.GetID() == kMsgUiValueChanged && child == kSquadSize) {
        OnSquadChanged();
        return true;
    }
    return ShellPanel::HandleMessage(message);
}
