#include "code/shell/multiplayer/MapRotationPage.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/multiplayer/HostSettingsPage.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kAvailable, kAddButton, kFillButton, kRotation, kRemoveButton, kClearButton };

std::size_t GetRoundCount()
{
    return OzeStateMgr::Get()->GetGameInfo().GetNumberOfRounds();
}

} // namespace

void MapRotationPage::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() <= kClearButton || !dynamic_cast<BFTable*>(GetChild(kAvailable)) ||
        !dynamic_cast<BFTable*>(GetChild(kRotation))) {
        in.setstate(std::ios::failbit);
    }
}

void MapRotationPage::ResetImageSize()
{
    ShellPage::ResetImageSize();
    mAvailable = static_cast<BFTable*>(GetChild(kAvailable));
    mChosen = static_cast<BFTable*>(GetChild(kRotation));
}

void MapRotationPage::FillAvailable(std::int32_t gameType, bool normalHunts)
{
    mGameType = gameType;
    mMissions.clear();
    OzeDataMgr::Get()->GetMissionsForGameType(gameType, mMissions, normalHunts);
    mAvailable->ClearRows();
    for (std::uint32_t i = 0; i < mMissions.size(); ++i) {
        mAvailable->AddRow(i).cells = {GetTitle(i)};
    }
    mAvailable->SetEnabled(true);
    mAvailable->Refill(false);
    ClearRotation();
}

const BFString& MapRotationPage::GetTitle(std::size_t mission) const
{
    return mGameType == kCoOpMission ? mMissions[mission]->mName : mMissions[mission]->mMapName;
}

void MapRotationPage::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    BFComponent* const head = FindChildByName("ColOne");
    if (!on || !head) {
        return;
    }
    BFStrMgr& texts = *BFStrMgr::Get();
    const std::string rounds = std::to_string(GetRoundCount());
    const std::uint32_t unit = GetRoundCount() == 1 ? TextId(104, 130) : TextId(103, 141);
    head->SetText(texts.GetString(TextId(104, 129)) + " (" + rounds + " " + texts.GetString(unit) + ")");
    ShowRotation();
}

void MapRotationPage::ShowRotation()
{
    constexpr std::uint32_t kAnyMap = TextId(104, 86);
    mChosen->ClearRows();
    for (const std::size_t mission : mRotation) {
        mChosen->AddRow(std::uint32_t(mission)).cells = {GetTitle(mission)};
    }
    if (mRotation.empty()) {
        mChosen->AddRow(0).cells = {BFStrMgr::Get()->GetString(kAnyMap)};
    }
    mChosen->SetEnabled(true);
    mChosen->SelectIndex(int(std::max(mRotation.size(), std::size_t(1))) - 1);
    mChosen->Refill(false);
    const bool hasRoom = !mMissions.empty() && mRotation.size() < GetRoundCount();
    GetChild(kAddButton)->SetEnabled(hasRoom);
    GetChild(kFillButton)->SetEnabled(!mMissions.empty());
    GetChild(kRemoveButton)->SetEnabled(!mRotation.empty());
    GetChild(kClearButton)->SetEnabled(!mRotation.empty());
}

void MapRotationPage::AddSelected()
{
    const BFTable::Row* const selected = mAvailable->GetRow(mAvailable->GetSelectedItem());
    if (selected && mRotation.size() < GetRoundCount()) {
        mRotation.push_back(selected->key);
        ShowRotation();
    }
}

void MapRotationPage::FillRotation()
{
    mRotation.clear();
    for (std::size_t round = 0; !mMissions.empty() && round < GetRoundCount(); ++round) {
        mRotation.push_back(round % mMissions.size());
    }
    ShowRotation();
}

void MapRotationPage::RemoveSelected()
{
    const int selected = mChosen->GetSelectedItem();
    if (selected >= 0 && std::size_t(selected) < mRotation.size()) {
        mRotation.erase(mRotation.begin() + selected);
        ShowRotation();
    }
}

void MapRotationPage::ClearRotation()
{
    mRotation.clear();
    ShowRotation();
}

void MapRotationPage::ApplyRotation() const
{
    OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    for (std::uint32_t round = 0; round < game.GetNumberOfRounds(); ++round) {
        game.mMapList[round] = mRotation.empty() ? BFString(OzeGameInfo::kRandomMission)
                                                 : mMissions[mRotation[round % mRotation.size()]]->mFileName;
    }
}

void MapRotationPage::TakeRotation(const OzeGameInfo& game)
{
    mRotation.clear();
    for (const BFString& file : game.mMapList) {
        const auto mission = std::ranges::find(mMissions, file, &UIMissionData::mFileName);
        if (mission != mMissions.end()) { // skips random maps, and maps of inactive mods
            mRotation.push_back(std::size_t(mission - mMissions.begin()));
        }
    }
    ShowRotation();
}

bool MapRotationPage::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    if (clicked->GetParent() != this) { // a row
        return true;
    }
    switch (clicked->GetId()) {
    case kAddButton:
        AddSelected();
        break;
    case kFillButton:
        FillRotation();
        break;
    case kRemoveButton:
        RemoveSelected();
        break;
    case kClearButton:
        ClearRotation();
        break;
    default:
        break;
    }
    return true;
}
