// Actions of the hands on events such as firing or reloading, the same on every machine.
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/sound/GameSounds.h"

#include <algorithm>

namespace {

bool AreHandsBusy(const SimHuman& human)
{
    return human.IsDoing({HumanMotionSlot::kReload, HumanMotionSlot::kManipulate});
}

bool IsCharge(const Item& item) // mines count, too
{
    static constexpr ItemClass kOthers[] = {ItemClass::Sensor, ItemClass::PDA, ItemClass::Ram,
                                            ItemClass::NightVision};
    const auto* const device = dynamic_cast<const HandHeldItem*>(&item);
    return device && std::ranges::count(kOthers, device->GetItemClass()) == 0;
}

bool HasPlacedCharge(const SimHuman& human) // only charges of the kind in hand count
{
    const auto* const device = dynamic_cast<const HandHeldItem*>(human.mInventory.GetCurrentItem());
    return device && device->FindPlacedCharge(human) != -1;
}

void SwitchItem(SimHuman& human, const BFGameMessage&)
{
    PlayOwnSound(human, OwnSound::Item);
    human.Tell(kMsgSelectItem, human.mInventory.GetNextItemSlot());
}

void SwitchWeapon(SimHuman& human, const BFGameMessage&)
{
    PlayOwnSound(human, OwnSound::Weapon);
    if (!human.mMixer || !human.mMixer->HasMotions()) { // without motions, switches at once
        human.TakeOtherWeapon();
    }
}

void EndHolstering(SimHuman& human, const BFGameMessage&)
{
    if (human.IsDoing(HumanMotionSlot::kHolster)) {
        human.TakeOtherWeapon();
    }
}

void UseItem(SimHuman& human, const BFGameMessage&)
{
    Item* const item = human.mInventory.GetCurrentItem();
    if (item && !item->IsInUse() && !AreHandsBusy(human) && !human.IsHeld() && item->CanUse(human)) {
        human.LeaveZoomAndScope();
        item->StartUse(human);
        human.mHands.mIsPlacing = IsCharge(*item);
        const auto* const device = dynamic_cast<const HandHeldItem*>(item);
        if (device && device->GetItemClass() == ItemClass::BreachingCharge &&
            device->FindPlacedCharge(human) == -1) {
            StepBackFromDoor(human, true);
        }
    }
}

void ReleaseItem(SimHuman& human, const BFGameMessage&)
{
    Item* const item = human.mInventory.GetCurrentItem();
    if (!item || !item->IsInUse() || AreHandsBusy(human)) {
        return;
    }
    item->StopUse(human);
    if (human.HasFlag(OzeSimController::kScripted) || human.mHands.mNextWeapon != Inventory::kNoSlot ||
        human.IsDoing({HumanMotionSlot::kHolster, HumanMotionSlot::kDraw})) {
        human.mHands.mThrow = HumanHands::kNoThrow;
    }
}

// Every machine starts a throw when the item is released. This event cancels it: only the thrower's machine
// knows that a wall is too close or that a menu has opened.
void CancelThrow(SimHuman& human, const BFGameMessage&)
{
    if (std::exchange(human.mHands.mThrow, HumanHands::kNoThrow) != HumanHands::kNoThrow && human.mMixer) {
        human.mMixer->SetControllerActive(std::size_t(HumanMotionSlot::kUseItem), false);
    }
}

void Reload(SimHuman& human, const BFGameMessage&)
{
    human.StartReloadIfNeeded();
}

void SetFireMode(SimHuman& human, const BFGameMessage& message)
{
    constexpr std::size_t kMode = 2;
    std::uint8_t mode = 0;
    Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (!gun || !message.Get(kMode, mode)) {
        return;
    }
    const std::uint32_t last = gun->GetFireMode();
    gun->SetFireMode(mode);
    if (gun->GetFireMode() != last) {
        PlayOwnSound(human, OwnSound::FireMode);
    }
}

void Fire(SimHuman& human, const BFGameMessage&)
{
    if (!human.IsLocallyOwned()) {
        human.EndReloadOrThrow();
    }
    if (Firearm* const gun = human.mInventory.GetSelectedWeapon();
        gun && !gun->IsInUse() && !human.IsHeld()) {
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
        {kEventSwitchItem, SwitchItem},      {kEventSwitchWeapon, SwitchWeapon},
        {kEventItemFinished, EndHolstering}, {kEventUseItem, UseItem},
        {kEventReleaseItem, ReleaseItem},    {kEventReload, Reload},
        {kEventFireMode, SetFireMode},       {kEventFire, Fire},
        {kEventStopFire, StopFire},          {kEventThrow, CancelThrow},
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

bool SimHuman::IsDoing(HumanMotionSlot slot) const
{
    return mMixer && mMixer->IsControllerActive(slot);
}

bool SimHuman::IsDoing(std::initializer_list<HumanMotionSlot> slots) const
{
    return std::ranges::any_of(slots, [this](HumanMotionSlot slot) { return IsDoing(slot); });
}

bool SimHuman::IsHeld() const
{
    return mMixer && mMixer->IsHeld();
}

bool SimHuman::IsWeaponRaisedShown() const // already true while it is being raised
{
    return mMixer && mMixer->GetFacts().mIsWeaponRaised != IsDoing(HumanMotionSlot::kRaise);
}

void SimHuman::UseCurrentItem()
{
    mHands.mIsPlacing = false;
    if (auto* const item = dynamic_cast<HandHeldItem*>(mInventory.GetCurrentItem())) {
        item->Place(*this);
    }
}

void SimHuman::TriggerCurrentItem()
{
    mHands.mIsPlacing = false;
    if (auto* const item = dynamic_cast<HandHeldItem*>(mInventory.GetCurrentItem()); item && !IsDead()) {
        item->Trigger(*this);
    }
}

void SimHuman::ReleaseCurrentItem()
{
    auto* const item = dynamic_cast<ProjectileItem*>(mInventory.GetCurrentItem());
    if (std::exchange(mHands.mThrow, HumanHands::kNoThrow) != HumanHands::kNoThrow && item) {
        item->Throw(*this, GetThrowPoint(), GetViewDirection());
    }
}

std::uint8_t SimHuman::GetOtherWeapon() const
{
    const std::uint8_t other = mInventory.mWeaponSlot == 0 ? 1 : 0;
    return mInventory.Get(other) ? other : Inventory::kNoSlot;
}

void SimHuman::TakeOtherWeapon()
{
    if (const std::uint8_t other = GetOtherWeapon(); other != Inventory::kNoSlot) {
        Tell(kMsgSelectWeapon, other);
    }
}

bool SimHuman::CanReload() const
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun && !gun->IsMagazineFull() && gun->GetPool() > 0;
}

void SimHuman::StartReloadIfNeeded()
{
    if (!CanReload()) {
        return;
    }
    mAccuracy.RestartReload();
    PlayReloadSound(*this, mInventory.GetSelectedWeapon()->GetConfiguration().mReload.mReloadSound);
    if (!mMixer || !mMixer->HasMotions()) {
        FinishReload();
    }
}

void SimHuman::FinishReload()
{
    if (CanReload()) {
        Firearm& gun = *mInventory.GetSelectedWeapon();
        gun.ReplenishUses(*this);
        PlayReloadSound(*this, gun.GetConfiguration().mReload.mReloadSoundEnd);
    }
}

// Shots from another machine may arrive a moment before the shooter's reload or throw ends on this one.
void SimHuman::EndReloadOrThrow()
{
    using enum HumanMotionSlot;
    if (IsDoing(kReload)) {
        mMixer->SetControllerActive(std::size_t(kReload), false);
        FinishReload();
    }
    if (IsDoing(kUseItem)) {
        mMixer->SetControllerActive(std::size_t(kUseItem), false);
        mMixer->ShowItem(false);
    }
}

void SimHuman::UpdateItemsInUse()
{
    for (Item* const item : {mInventory.GetSelectedItem(), mInventory.GetCurrentItem()}) {
        if (item && item->IsInUse()) {
            item->ContinueUse(*this);
        }
    }
    if (IsDoing(HumanMotionSlot::kUseItem)) {
        return; // the motion decides when the item leaves the hand
    }
    if (mHands.mThrow != HumanHands::kNoThrow) {
        ReleaseCurrentItem();
    }
    if (mHands.mIsPlacing) {
        HasPlacedCharge(*this) ? TriggerCurrentItem() : UseCurrentItem();
    }
}
