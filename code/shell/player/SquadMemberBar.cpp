#include "code/shell/player/SquadMemberBar.h"

#include "code/data/CharacterGameSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/CharacterView.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/ThingFacts.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/ui/BFSlotButton.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::uint32_t kFirstIcon = 2; // index among a member's children

} // namespace

using enum ShellRoot::Screen;

void SquadMemberBar::Read(std::istream& in)
{
    ShellPanel::Read(in);
    for (std::uint32_t i = 0; i < SimInventories::kSquadSize; ++i) {
        BFComponent* const member = GetChild(i);
        if (!member || !dynamic_cast<BFSlotButton*>(member->GetChild(0))) {
            in.setstate(std::ios::failbit);
            return;
        }
    }
}

void SquadMemberBar::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    for (std::size_t member = 0; member < SimInventories::kSquadSize; ++member) {
        auto& button = static_cast<BFSlotButton&>(GetButton(member));
        for (std::uint32_t slot = 0; slot < 4; ++slot) {
            button.LinkIcon(slot, GetChild(std::uint32_t(member))->GetChild(kFirstIcon + slot));
        }
    }
}

void SquadMemberBar::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        PlayMenuMusic(0.5f);
        FillFromMission();
        SelectMember(0);
    }
}

void SquadMemberBar::FillFromMission()
{
    if (!TakeRebuild()) {
        return;
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    const auto* const missions =
        dynamic_cast<const MissionSelectPanel*>(BFScreen::Get()->GetChild(kMissionSelectPanel));
    const UIMissionData* const mission =
        missions ? data.FindUIMissionData(missions->GetChoice().mMission) : nullptr;
    if (!mission) {
        return;
    }
    // The kind of mission limits what the squad may carry.
    OzeStateMgr::Get()->mMissionKind = std::uint32_t(missions->GetMissionKind());
    OzeSimulationMgr::Get()->PrepareSquad(*mission);
    for (std::size_t i = 0; i < mission->mSquad.size(); ++i) {
        const CorvaleTeamSlot& member = mission->mSquad[i];
        const bool isThere = i < missions->GetSquadSize() && !member.mGameFile.IsEmpty();
        const auto* const person =
            isThere ? data.FindDataFile<CharacterGameSetFile>(member.mGameFile) : nullptr;
        GetChild(std::uint32_t(i))->SetVisible(person);
        if (person) {
            GetButton(i).SetText(person->mLastName);
            RefreshMemberSlots(i);
        }
    }
}

void SquadMemberBar::RefreshMemberSlots(std::size_t member)
{
    const Loadout& loadout = OzeSimulationMgr::Get()->GetSquadLoadout(member);
    auto& button = static_cast<BFSlotButton&>(GetButton(member));
    for (std::size_t slot = 0; slot < loadout.mSlots.size(); ++slot) {
        button.SetIcon(slot, GetThingLook(loadout.mSlots[slot]).picture);
    }
}

void SquadMemberBar::SelectMember(std::size_t member)
{
    for (std::size_t i = 0; i < SimInventories::kSquadSize; ++i) {
        GetButton(i).SetState(i == member ? BFButton::kSelectedState : BFButton::kNormalState);
    }
    const ShellMenu* const menu = GetOwner();
    if (!menu) {
        return;
    }
    if (auto* const soldier = dynamic_cast<CharacterView*>(menu->FindPanel(kCharacterView))) {
        soldier->ShowMember(member);
    }
    if (auto* const view = dynamic_cast<LoadoutView*>(menu->FindPanel(kLoadoutView))) {
        view->ShowLoadout(int(member), OzeSimulationMgr::Get()->GetSquadLoadout(member), true);
    }
}

bool SquadMemberBar::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || !clicked->GetParent() || clicked->GetParent()->GetParent() != this) {
        return ShellPanel::HandleMessage(message);
    }
    SelectMember(clicked->GetParent()->GetId());
    return true;
}
