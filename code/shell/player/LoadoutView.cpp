#include "code/shell/player/LoadoutView.h"

#include "code/shell/ShellRoot.h"
#include "code/shell/player/EquipmentChooser.h"
#include "code/shell/player/ThingFacts.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFEquipButton.h"
#include "common/code/ui/BFWidgetMessage.h"

void LoadoutView::Read(std::istream& in)
{
    EquipmentPage::Read(in);
    for (std::uint32_t slot = 0; slot < kSlotCount; ++slot) {
        const BFComponent* const button = GetChild(slot);
        if (!button || !dynamic_cast<BFEquipButton*>(button->FindChildByName("Equip"))) {
            in.setstate(std::ios::failbit);
            return;
        }
    }
}

void LoadoutView::ResetImageSize()
{
    EquipmentPage::ResetImageSize();
    for (std::uint32_t slot = 0; slot < kSlotCount; ++slot) {
        const BFComponent& parts = *GetChild(slot);
        static_cast<BFEquipButton*>(parts.FindChildByName("Equip"))
            ->LinkIcons(parts.FindChildByName("Icon"), parts.FindChildByName("Overlay"));
    }
}

void LoadoutView::SetVisible(bool on)
{
    EquipmentPage::SetVisible(on);
    if (on) {
        Refresh();
    }
}

void LoadoutView::Leave()
{
    if (LeaveOnce()) {
        mLoadout = nullptr;
        mMember = mSelectedSlot = -1;
    }
}

void LoadoutView::ShowLoadout(int member, Loadout& loadout, bool clicksFirst)
{
    mMember = member;
    mLoadout = &loadout;
    Refresh();
    if (clicksFirst) {
        GetChild(0)->FindChildByName("Equip")->Click();
    }
}

void LoadoutView::Refresh()
{
    for (std::size_t slot = 0; mLoadout && slot < kSlotCount; ++slot) {
        ShowSlot(slot);
    }
}

void LoadoutView::ShowSlot(std::size_t slot)
{
    const Loadout::Slot& thing = mLoadout->mSlots[slot];
    const BFComponent& parts = *GetChild(std::uint32_t(slot));
    const ThingLook look = GetThingLook(thing);
    auto& button = static_cast<BFEquipButton&>(*parts.FindChildByName("Equip"));
    button.SetText(look.name);
    button.SetIcon(look.picture, slot);
    button.SetUserValue(thing.kind);
    const bool isGun = thing.kind == Loadout::kFirearm;
    button.SetOverlay(isGun && thing.configuration > 0 ? GetAttachmentPicture(thing.configuration, slot)
                                                       : "");
    if (BFComponent* const attachment = parts.FindChildByName("Attachment"); attachment && isGun) {
        attachment->SetText(GetAttachmentName(thing.configuration));
    }
}

void LoadoutView::SelectSlot(std::size_t slot, bool isAttachment)
{
    mSelectedSlot = int(slot);
    for (std::uint32_t i = 0; i < kSlotCount; ++i) {
        for (const char* const name : {"Equip", "Attachment"}) {
            const bool isSelected = i == slot && isAttachment == (std::string_view(name) == "Attachment");
            if (BFComponent* const button = GetChild(i)->FindChildByName(name)) {
                button->SetState(isSelected ? BFButton::kSelectedState : BFButton::kNormalState);
            }
        }
    }
    auto* const chooser =
        GetOwner() ? dynamic_cast<EquipmentChooser*>(GetOwner()->FindPanel(ShellRoot::kEquipmentChooser))
                   : nullptr;
    if (chooser && mLoadout) {
        chooser->ShowSlot(mMember, *mLoadout, slot, isAttachment);
    }
}

bool LoadoutView::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || !clicked->GetParent() || clicked->GetParent()->GetParent() != this) {
        return EquipmentPage::HandleMessage(message);
    }
    SelectSlot(clicked->GetParent()->GetId(), clicked->GetName() == "Attachment");
    return true;
}

void LoadoutView::RememberItems()
{
    for (std::size_t slot = 0; mLoadout && slot < kSlotCount; ++slot) {
        mOldItems[slot] = mLoadout->mSlots[slot].file;
    }
}

void LoadoutView::ApplyChangedItems()
{
    for (std::size_t slot = kSlotCount; mLoadout && slot-- > 0;) {
        const Loadout::Slot& thing = mLoadout->mSlots[slot];
        if (thing.kind == Loadout::kFirearm || thing.file != mOldItems[slot]) {
            OzeSimulationMgr::Get()->GiveItemToLocalPlayer(thing.file, std::uint8_t(slot),
                                                           std::uint32_t(thing.configuration));
        }
    }
}
