// What the hands do when a request has become an event, on every machine alike.
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"

namespace {

void SwitchItem(SimHuman& human, const BFGameMessage&)
{
    human.Tell(kMsgSelectItem, human.mInventory.GetNextItemSlot());
}

void SwitchWeapon(SimHuman& human, const BFGameMessage&)
{
    const std::uint8_t other = human.mInventory.mWeaponSlot == 0 ? 1 : 0;
    if (human.mInventory.Get(other)) {
        human.Tell(kMsgSelectWeapon, other);
    }
}

void UseItem(SimHuman& human, const BFGameMessage&)
{
    human.UseCurrentItem();
}

void ReleaseItem(SimHuman& human, const BFGameMessage&)
{
    human.ReleaseCurrentItem();
}

void Reload(SimHuman& human, const BFGameMessage&)
{
    human.StartReloadIfNeeded();
}

void SetFireMode(SimHuman& human, const BFGameMessage& message)
{
    constexpr std::size_t kMode = 2;
    std::uint8_t mode = 0;
    if (Firearm* const gun = human.mInventory.GetSelectedWeapon(); gun && message.Get(kMode, mode)) {
        gun->SetFireMode(mode);
    }
}

void Fire(SimHuman& human, const BFGameMessage&)
{
    if (Firearm* const gun = human.mInventory.GetSelectedWeapon(); gun && !gun->IsInUse()) {
        gun->StartUse(human);
    }
}

void StopFire(SimHuman& human, const BFGameMessage&)
{
    if (Firearm* const gun = human.mInventory.GetSelectedWeapon(); gun && gun->IsInUse()) {
        gun->StopUse(human);
    }
}

void HandleActionEvent(SimHuman& human, const BFGameMessage& message)
{
    struct Action {
        HumanEvent event;
        void (*perform)(SimHuman& human, const BFGameMessage& message);
    };
    static constexpr Action kActions[] = {
        {kEventSwitchItem, SwitchItem},
        {kEventSwitchWeapon, SwitchWeapon},
        {kEventUseItem, UseItem},
        {kEventReleaseItem, ReleaseItem},
        {kEventReload, Reload},
        {kEventFireMode, SetFireMode},
        {kEventFire, Fire},
        {kEventStopFire, StopFire},
    };
    std::int32_t event = 0;
    if (human.IsDead() || human.HasFlag(OzeSimController::kOutOfWorld) || !message.Get(1, event)) {
        return;
    }
    for (const Action& action : kActions) {
        if (std::int32_t(action.event) == event) {
            action.perform(human, message);
        }
    }
}

constexpr HumanMessageRow kRows[] = {{kMsgActionEvent, HandleActionEvent}};

} // namespace

std::span<const HumanMessageRow> GetHumanActionMessages()
{
    return kRows;
}

void SimHuman::UseCurrentItem()
{
    if (Item* const item = mInventory.GetCurrentItem(); item && !item->IsInUse() && item->CanUse(*this)) {
        item->StartUse(*this);
    }
}

void SimHuman::ReleaseCurrentItem()
{
    if (Item* const item = mInventory.GetCurrentItem(); item && item->IsInUse()) {
        item->StopUse(*this);
    }
}

void SimHuman::StartReloadIfNeeded()
{
    Firearm* const gun = mInventory.GetSelectedWeapon();
    if (gun && !gun->IsMagazineFull() && gun->GetPool() > 0) {
        mAccuracy.RestartReload();
        gun->ReplenishUses(*this);
    }
}

void SimHuman::UpdateItemsInUse()
{
    for (Item* const item : {mInventory.GetSelectedItem(), mInventory.GetCurrentItem()}) {
        if (item && item->IsInUse()) {
            item->ContinueUse(*this);
        }
    }
}
