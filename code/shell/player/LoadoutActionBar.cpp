#include "code/shell/player/LoadoutActionBar.h"

#include "code/data/GunFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/LoadoutMenu.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/LoadoutView.h"
#include "code/shell/player/SquadMemberBar.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kSave, kLoad, kApplyToAll };

bool IsGrenadeLauncher(const Loadout::Slot& thing) // only the leader may have one
{
    const auto* const gun =
        thing.kind == Loadout::kFirearm ? OzeDataMgr::Get()->FindDataFile<GunFile>(thing.file) : nullptr;
    return gun && gun->mWeaponClass == WeaponClass::GrenadeLauncher;
}

} // namespace

void LoadoutActionBar::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    if (GetChildCount() > kApplyToAll) {
        GetChild(kSave)->SetTextId(TextId(103, 334));
        GetChild(kLoad)->SetTextId(TextId(103, 335));
    }
}

void LoadoutActionBar::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (BFComponent* const button = GetChild(kApplyToAll)) {
        button->SetVisible(!OzeStateMgr::Get()->IsMultiplayer());
    }
}

LoadoutView* LoadoutActionBar::FindView() const
{
    return GetOwner() ? dynamic_cast<LoadoutView*>(GetOwner()->FindPanel(ShellRoot::kLoadoutView)) : nullptr;
}

void LoadoutActionBar::Update()
{
    const LoadoutView* const view = FindView();
    const bool isSlotSelected = view && view->GetLoadout() && view->GetSelectedSlot() >= 0;
    ShellPanel* const squad = view ? GetOwner()->FindPanel(ShellRoot::kSquadPanel) : nullptr;
    const BFComponent* const secondMember = squad ? squad->GetChild(1) : nullptr;
    const bool mayApply =
        isSlotSelected && secondMember && secondMember->IsVisible() &&
        !IsGrenadeLauncher(view->GetLoadout()->mSlots[std::size_t(view->GetSelectedSlot())]);
    if (BFComponent* const button = GetChild(kApplyToAll); button && button->IsEnabled() != mayApply) {
        button->SetEnabled(mayApply);
    }
    ShellPanel::Update();
}

void LoadoutActionBar::ApplyToAll()
{
    const LoadoutView* const view = FindView();
    if (!view || !view->GetLoadout() || view->GetSelectedSlot() < 0) {
        return;
    }
    const auto slot = std::size_t(view->GetSelectedSlot());
    const Loadout::Slot thing = view->GetLoadout()->mSlots[slot];
    auto* const squad = dynamic_cast<SquadMemberBar*>(GetOwner()->FindPanel(ShellRoot::kSquadPanel));
    for (std::size_t member = 0; member < SimInventories::kSquadSize; ++member) {
        OzeSimulationMgr::Get()->GetSquadLoadout(member).mSlots[slot] = thing;
        if (squad) {
            squad->RefreshMemberSlots(member);
        }
    }
}

bool LoadoutActionBar::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    const BFRef<LoadoutMenu> menu = dynamic_cast<LoadoutMenu*>(GetOwner());
    if (!clicked || !menu) {
        return ShellPanel::HandleMessage(message);
    }
    switch (clicked->GetId()) {
    case kSave:
        menu->OpenLoadoutListForSave();
        break;
    case kLoad:
        menu->OpenLoadoutListForLoad();
        break;
    case kApplyToAll:
        ApplyToAll();
        break;
    default:
        break;
    }
    return true;
}
