// What a person carries, and the keys that use it. They only ask: what follows is in SimHumanActions.cpp.
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/SimSounds.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

void BuildInventory(SimHuman& human, const BFGameMessage& message)
{
    human.mInventory.HandleContents(message);
}

void AddItem(SimHuman& human, const BFGameMessage& message)
{
    human.mInventory.HandleAdd(message);
}

void RemoveItem(SimHuman& human, const BFGameMessage& message)
{
    human.mInventory.HandleRemove(message);
}

void SetItemState(SimHuman& human, const BFGameMessage& message)
{
    human.mInventory.HandleItemState(message);
}

void ReplenishInventory(SimHuman& human, const BFGameMessage& message)
{
    std::uint8_t part = Inventory::kAll;
    message.Get(1, part);
    human.mInventory.Refill(Inventory::Part(part));
}

void SelectWeapon(SimHuman& human, const BFGameMessage& message)
{
    if (!message.Get(1, human.mInventory.mWeaponSlot)) {
        return;
    }
    if (const Firearm* const gun = human.mInventory.GetSelectedWeapon()) {
        human.mAccuracy.SetGun(gun->GetConfiguration().mPlayerAccuracy);
        const AIAccuracyData& ai = gun->GetGun().mAIAccuracy;
        human.mChances.mChances[GameSetCounters::kWeapon] = std::int16_t(ai.mBaseAccuracy + ai.mRecoil);
    }
}

void SelectItem(SimHuman& human, const BFGameMessage& message)
{
    message.Get(1, human.mInventory.mItemSlot);
}

bool IsRestricted(const SimHuman& human)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return human.IsLocalPlayerControlled() && rules && rules->TestSwitch(OzeRulesMgr::kRestrictedPlayer);
}

bool IsItemInUse(const SimHuman& human)
{
    const Item* const item = human.mInventory.GetCurrentItem();
    return item && item->IsInUse();
}

void ToggleWeapon(SimHuman& human, const BFGameMessage& message)
{
    const Item* const weapon = human.mInventory.GetSelectedItem();
    if (IsRestricted(human) || human.mState.mControls.IsClimbing() || IsItemInUse(human)) {
        return;
    }
    if (weapon && weapon->IsInUse()) {
        human.Request(kMsgRequestFire, false);
    }
    if (IsPressed(message)) {
        human.Request(kMsgRequestSwitchWeapon);
        if (human.IsLocalPlayerControlled()) {
            human.Request(kMsgWeaponSwitched, false);
        }
    }
}

void ToggleItem(SimHuman& human, const BFGameMessage& message)
{
    if (IsPressed(message) && !IsRestricted(human) && !human.mState.mControls.IsClimbing() &&
        !IsItemInUse(human)) {
        human.Request(kMsgRequestSwitchItem);
        if (human.IsLocalPlayerControlled()) {
            human.Request(kMsgItemSwitched);
        }
    }
}

void FireWeapon(SimHuman& human, const BFGameMessage& message)
{
    const bool isPressed = IsPressed(message);
    if (isPressed && human.mState.mControls.IsClimbing()) {
        return;
    }
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (isPressed && gun && gun->IsMagazineEmpty() && human.IsLocalPlayerControlled()) {
        PlayEmptyMagazineSound(human, *gun);
    }
    if (!isPressed || human.CanFireNow()) {
        human.Request(kMsgRequestFire, isPressed);
    }
}

void UseItem(SimHuman& human, const BFGameMessage& message)
{
    const Item* const item = human.mInventory.GetCurrentItem();
    if (!item || human.IsDead() || human.mState.mControls.IsClimbing() ||
        (IsRestricted(human) && !human.mView.mIsScoped)) {
        return;
    }
    if (!IsPressed(message)) {
        if (item->IsInUse()) {
            human.Request(kMsgRequestItemUse, false);
        }
    } else if (item->CanUse(human)) {
        human.Request(kMsgRequestItemUse, true);
        if (const Item* const weapon = human.mInventory.GetSelectedItem(); weapon && weapon->IsInUse()) {
            human.Request(kMsgRequestFire, false);
        }
    }
}

void Reload(SimHuman& human, const BFGameMessage& message)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (IsPressed(message) && gun && !gun->IsInUse() && !gun->IsMagazineFull() && gun->GetPool() > 0 &&
        !human.mState.mControls.IsClimbing() && !IsItemInUse(human)) {
        human.Request(kMsgRequestReload);
    }
}

void SwitchFireMode(SimHuman& human, const BFGameMessage& message)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (gun && IsPressed(message)) {
        human.Request(kMsgSetFireMode, gun->GetNextFireMode());
    }
}

void ChangeBombTime(SimHuman& human, const BFGameMessage& message)
{
    const auto* const charge = dynamic_cast<const HandHeldItem*>(human.mInventory.GetCurrentItem());
    if (!charge || !IsPressed(message) || charge->GetItemClass() != ItemClass::C4) {
        return;
    }
    std::uint16_t& time = human.mHands.mBombTime;
    if (message.GetID() == kMsgIncreaseTimer && time < OzeGameConstants::kMaxBombTimer) {
        time = std::uint16_t(time + OzeGameConstants::kBombTimerStep);
    } else if (message.GetID() == kMsgDecreaseTimer && time > OzeGameConstants::kMinBombTimer) {
        time = std::uint16_t(time - OzeGameConstants::kBombTimerStep);
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgSetInventory, BuildInventory},
    {kMsgAddItem, AddItem},
    {kMsgRemoveItem, RemoveItem},
    {kMsgSetItemState, SetItemState},
    {kMsgReplenishInventory, ReplenishInventory},
    {kMsgSelectWeapon, SelectWeapon},
    {kMsgSelectItem, SelectItem},
    {kMsgToggleWeapon, ToggleWeapon, true},
    {kMsgToggleItem, ToggleItem, true},
    {kMsgFireWeapon, FireWeapon, true},
    {kMsgUseItem, UseItem, true},
    {kMsgReload, Reload, true},
    {kMsgSwitchFireMode, SwitchFireMode, true},
    {kMsgDecreaseTimer, ChangeBombTime, true},
    {kMsgIncreaseTimer, ChangeBombTime, true},
};

} // namespace

std::span<const HumanMessageRow> GetHumanItemMessages()
{
    return kRows;
}

bool SimHuman::CanFireNow() const
{
    constexpr float kLastMoment = 0.3f; // one who dies may still finish a shot
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun && !gun->IsMagazineEmpty() &&
           BFClockMgr::Get()->GetTime() <= mState.mLife.mTimeOfDeath + kLastMoment &&
           (!IsLocallyOwned() || gun->MayFireAgain(*this));
}

bool SimHuman::HasUnlimitedAmmunition() const
{
    return IsNotPlayerControlled() || OzeRulesMgr::Get()->IsUnlimitedUseOffline();
}

bool SimHuman::CanUseSelectedWeaponEffects() const
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun && gun->GetGun().mWeaponClass != WeaponClass::Shotgun;
}

float SimHuman::GetCurrentItemZoom() const
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun ? gun->GetConfiguration().mRender.mZoom.mLevels[0] : 1;
}

std::uint32_t SimHuman::GetCurrentItemFireMode() const
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun ? gun->GetFireMode() : 0;
}

std::int32_t SimHuman::GetCurrentItemType() const
{
    const Item* const item = mInventory.GetCurrentItem();
    return item ? item->GetClassID() : -1;
}

void SimHuman::ResetInventoryItem(std::uint8_t slot)
{
    if (Item* const item = mInventory.Get(slot)) {
        item->Reset();
        Tell(kMsgSelectItem, mInventory.mItemSlot);
    }
}

void SimHuman::SendShotFired()
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    if (gun && IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgStartFire, GetObjectID(), gun->GetMagazine(),
                               HasUnlimitedAmmunition());
    }
}
