#include "code/shell/player/ClassListPanel.h"

#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/MatchChoices.h"
#include "code/shell/player/CharacterView.h"
#include "code/shell/player/EquipmentChooser.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

using enum ShellRoot::Screen;

namespace {

bool HasClasses()
{
    return OzeStateMgr::Get()->GetGameInfo().mAllowClasses;
}

} // namespace

const BFHandlerRow<ClassListPanel> ClassListPanel::kRows[] = {
    {kMsgAssignTeam, &ClassListPanel::HandleTeam, -10}, // after the tables have changed
    {kMsgPlayerLoadout, &ClassListPanel::HandleLoadout, -10}};

void ClassListPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (!dynamic_cast<BFTable*>(GetChild(1))) {
        in.setstate(std::ios::failbit);
    }
}

void ClassListPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(1));
}

void ClassListPanel::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    ShellPanel::Unsubscribe();
}

void ClassListPanel::Enter()
{
    if (!OzeStateMgr::Get()->IsMultiplayer() || EnterOnce()) {
        return;
    }
    RegisterHandlers(*this, kRows);
    if (!OzeStateMgr::Get()->IsGameType7()) { // keeps a class chosen for the next life
        TakeLastClass();
    }
    FillClassList();
}

void ClassListPanel::Leave()
{
    if (LeaveOnce()) {
        UnregisterHandlers(*this, kRows);
        mList->ClearRows();
    }
}

void ClassListPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on && HasClasses());
    if (on && OzeStateMgr::Get()->IsMultiplayer()) {
        RefreshView(true);
    }
}

void ClassListPanel::FillClassList()
{
    constexpr std::uint32_t kFirstName = TextId(103, 293), kFirstNote = TextId(103, 297);
    constexpr std::uint32_t kClasses[] = {clsAssault, clsSniper, clsRecon, clsDemo};
    BFStrMgr& texts = *BFStrMgr::Get();
    mList->ClearRows();
    for (std::uint32_t i = 0; HasClasses() && i < std::size(kClasses); ++i) {
        mList->AddRow(kClasses[i]).cells = {texts.GetString(kFirstName + i), texts.GetString(kFirstNote + i)};
    }
    mList->SelectKey(GetOwnDetails().mPlayerClass);
    mList->Refill(false);
}

// The table of players resets newcomers, and players who change teams, to assault soldiers.
void ClassListPanel::TakeLastClass()
{
    const std::uint32_t last = ShellRoot::Get()->GetMatchChoices().playerClass;
    if (HasClasses() && GetOwnDetails().mPlayerClass != last) {
        GetOwnDetails().mPlayerClass = last;
        SubmitOwnDetails();
    }
    LoadoutProfile::LoadClassEquipment();
}

void ClassListPanel::SetPlayerClass(std::uint32_t playerClass)
{
    ShellRoot::Get()->GetMatchChoices().playerClass = playerClass;
    if (playerClass != GetOwnDetails().mPlayerClass) {
        GetOwnDetails().mPlayerClass = playerClass;
        SubmitOwnDetails(); // first, since the host checks the load-out by class
        LoadoutProfile::LoadClassEquipment();
        RefreshView(true);
    }
}

void ClassListPanel::RefreshView(bool clicksFirst)
{
    const ShellMenu* const menu = GetOwner();
    if (!menu) {
        return;
    }
    if (auto* const chooser = dynamic_cast<EquipmentChooser*>(menu->FindPanel(kEquipmentChooser))) {
        chooser->SetClassFilter(HasClasses() ? GetOwnDetails().mPlayerClass : 0);
    }
    if (auto* const view = dynamic_cast<LoadoutView*>(menu->FindPanel(kLoadoutView))) {
        view->ShowLoadout(-1, GetOwnDetails().mLoadout, clicksFirst);
    }
    if (auto* const soldier = dynamic_cast<CharacterView*>(menu->FindPanel(kCharacterView))) {
        soldier->ShowGun();
    }
}

bool ClassListPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || clicked->GetParent() != mList) {
        return ShellPanel::HandleMessage(message);
    }
    if (const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem())) {
        SetPlayerClass(row->key);
    }
    return true;
}

void ClassListPanel::HandleLoadout(const BFGameMessage& message)
{
    if (IsAboutOwnPlayer(message)) {
        RefreshView(false);
    }
}

void ClassListPanel::HandleTeam(const BFGameMessage& message)
{
    if (IsAboutOwnPlayer(message)) {
        TakeLastClass();
        RefreshView(true);
    }
}
