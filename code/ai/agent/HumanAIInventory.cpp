#include "code/ai/agent/HumanAIInventory.h"

#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <algorithm>

namespace {

using ItemKind = HumanAIInventory::ItemKind;

// Tavrek always keeps the same weapon, and players choose theirs themselves.
bool IsExempt(const SimHuman& human)
{
    return human.GetDisplayName() == "TAVREK" || !human.IsAIEnabled() || BFGameStateMgr::Get()->IsGameMode4();
}

int GetKind(const Item& item) // an ItemKind; 0 for anything else
{
    if (const auto* const grenade = dynamic_cast<const ProjectileItem*>(&item)) {
        switch (grenade->GetProjectile().mProjectileClass) {
        case ProjectileClass::Frag:
            return ItemKind::kFrag;
        case ProjectileClass::Flash:
            return ItemKind::kFlash;
        case ProjectileClass::Stun:
            return ItemKind::kStun;
        case ProjectileClass::Phosphorous:
            return ItemKind::kPhosphorous;
        case ProjectileClass::Smoke:
            return ItemKind::kSmoke;
        default:
            return 0;
        }
    }
    const auto* const tool = dynamic_cast<const HandHeldItem*>(&item);
    const ItemClass itemClass = tool ? tool->GetItemClass() : ItemClass::Sensor;
    return itemClass == ItemClass::BreachingCharge ? int(ItemKind::kBreachingCharge)
           : itemClass == ItemClass::Ram           ? int(ItemKind::kRam)
                                                   : 0;
}

bool IsThrown(const Item& item)
{
    return dynamic_cast<const ProjectileItem*>(&item);
}

} // namespace

std::uint8_t HumanAIInventory::FindItem(int kind) const
{
    const Inventory& items = mOwner->mSimHuman->mInventory;
    const bool holdsDetonator = kind == kBreachingCharge && mOwner->mSimHuman->mHands.mPlacedCharge != -1;
    for (std::uint8_t slot = Inventory::kFirstItem; slot < Inventory::kSlotCount; ++slot) {
        const Item* const item = items.Get(slot);
        const bool isThere = item && (item->GetUsesLeft() > 0 || holdsDetonator);
        if (isThere && (kind == kAnyGrenade ? IsThrown(*item) : GetKind(*item) == kind)) {
            return slot;
        }
    }
    return kNoSlot;
}

template <class Test> std::uint8_t HumanAIInventory::FindWeapon(const Test& test) const
{
    for (const std::uint8_t slot : {std::uint8_t(0), std::uint8_t(1)}) {
        const Firearm* const gun = mOwner->mSimHuman->mInventory.GetWeapon(slot);
        if (gun && test(*gun)) {
            return slot;
        }
    }
    return kNoSlot;
}

void HumanAIInventory::Update()
{
    const bool wasReady = mReady;
    const SimHuman& human = *mOwner->mSimHuman;
    mReady = SelectItems();
    if (mOwner->mMood.mCaptive || human.GetStance() == kProne) {
        return;
    }
    mReady = mReady && !mOwner->IsMotionActive(HumanMotionSlot::kHolster) &&
             !mOwner->IsMotionActive(HumanMotionSlot::kDraw);
    if (!mReady) {
        return;
    }
    if (!wasReady) {
        const Firearm* const gun = human.mInventory.GetSelectedWeapon();
        const auto has = [gun](std::size_t mode) {
            return gun && gun->GetConfiguration().mRateOfFire.mModes[mode].mAvailable;
        };
        mFullAutoAvailable = has(RateOfFireSelector::kFullAuto);
        mBurstAvailable = has(RateOfFireSelector::kBurst);
        mSingleAvailable = has(RateOfFireSelector::kSingleShot);
    }
    mReady = FireModeMatches() && CheckReload();
}

bool HumanAIInventory::SelectItems()
{
    const Inventory& items = mOwner->mSimHuman->mInventory;
    const std::uint8_t item = ChooseItemSlot();
    mItemReady = item == items.mItemSlot;
    if (!mItemReady) {
        mOwner->SetItemSlotRequest(item);
    }
    if (mOwner->mBody.mWeaponLocked || IsExempt(*mOwner->mSimHuman)) {
        return true;
    }
    const std::uint8_t weapon = ChooseWeaponSlot();
    if (weapon != items.mWeaponSlot && (weapon != kNoSlot || mWeaponPreference == kEmptyHands)) {
        mOwner->SetWeaponSlotRequest(weapon); // without ammunition, people keep what they hold
    }
    return weapon == items.mWeaponSlot;
}

std::uint8_t HumanAIInventory::ChooseWeaponSlot() const
{
    if (mWeaponPreference == kEmptyHands) {
        return kNoSlot;
    }
    const auto isUsable = [this](const Firearm& gun) {
        return gun.GetMagazine() + gun.GetPool() > 0 && (!gun.IsLauncher() || !mOwner->IsCorvale());
    };
    const std::uint8_t preferred = FindWeapon([&](const Firearm& gun) {
        return isUsable(gun) &&
               ((mWeaponPreference == kSuppressed && gun.IsSuppressed()) ||
                (mWeaponPreference == kShotgun && gun.GetGun().mWeaponClass == WeaponClass::Shotgun));
    });
    return preferred != kNoSlot ? preferred : FindWeapon(isUsable);
}

std::uint8_t HumanAIInventory::ChooseItemSlot() const
{
    const Inventory& items = mOwner->mSimHuman->mInventory;
    if (mOwner->IsPlayer() && !mOwner->IsThrowing()) {
        return items.mItemSlot;
    }
    const std::uint8_t wanted = FindItem(mItemKind);
    return wanted != kNoSlot ? wanted : items.Get(2) ? 2 : items.Get(3) ? 3 : kNoSlot;
}

bool HumanAIInventory::FireModeMatches() const
{
    using Modes = RateOfFireSelector;
    const Firearm* const gun = mOwner->mSimHuman->mInventory.GetSelectedWeapon();
    if (!gun || IsExempt(*mOwner->mSimHuman)) {
        return true;
    }
    const int wanted = mFullAutoAvailable && (mPreferFullAuto || !mBurstAvailable) ? int(Modes::kFullAuto)
                       : mBurstAvailable                                           ? int(Modes::kBurst)
                       : mSingleAvailable && !mPreferFullAuto                      ? int(Modes::kSingleShot)
                                                                                   : int(gun->GetFireMode());
    if (gun->GetFireMode() != wanted) {
        mOwner->CycleFireMode();
        return false;
    }
    return true;
}

// Between fights, members of AI-led teams reload early.
bool HumanAIInventory::CheckReload()
{
    const Firearm* const gun = mOwner->mSimHuman->mInventory.GetSelectedWeapon();
    if (!gun) {
        return true;
    }
    const bool hasTime =
        !mOwner->mCombat->IsEngaged() && !mOwner->IsCurrentBehaviorType(OpenDoorBehavior::kType);
    const bool isEarly = hasTime && mOwner->IsInAITeam() && gun->GetPool() > 0 && IsMagazineLow();
    const bool isNeeded = isEarly || gun->IsMagazineEmpty();
    if (isNeeded) {
        mOwner->RequestReload();
    }
    return !isNeeded;
}

bool HumanAIInventory::IsMagazineLow() const
{
    constexpr int kQuarter = 4;
    const Firearm* const gun = mOwner->mSimHuman->mInventory.GetSelectedWeapon();
    const int capacity = gun ? gun->GetConfiguration().mReload.mClipSize : 0;
    return capacity > 0 && gun->GetMagazine() * kQuarter <= capacity;
}

bool HumanAIInventory::HasUsableItemOfKind(int kind) const
{
    return kind != kBreachingCharge && kind != kRam && FindItem(kind) != kNoSlot;
}

bool HumanAIInventory::HasFrag() const
{
    return HasUsableItemOfKind(kFrag);
}

bool HumanAIInventory::HasFlash() const
{
    return HasUsableItemOfKind(kFlash);
}

bool HumanAIInventory::HasSmoke() const
{
    return HasUsableItemOfKind(kSmoke);
}

bool HumanAIInventory::HasBreachingCharge() const
{
    return FindItem(kBreachingCharge) != kNoSlot;
}

bool HumanAIInventory::HasRam() const
{
    return FindItem(kRam) != kNoSlot;
}

bool HumanAIInventory::HasShotgun() const
{
    return FindWeapon([](const Firearm& gun) { return gun.GetGun().mWeaponClass == WeaponClass::Shotgun; }) !=
           kNoSlot;
}

bool HumanAIInventory::IsSuppressedWeaponSelected() const
{
    const Firearm* const gun = mOwner->mSimHuman->mInventory.GetSelectedWeapon();
    return gun && gun->IsSuppressed();
}

bool HumanAIInventory::HasSuppressedWeaponWithAmmo() const
{
    return FindWeapon([](const Firearm& gun) { return gun.IsSuppressed() && gun.GetPool() > 0; }) != kNoSlot;
}

bool HumanAI::HasWeapon() const
{
    const Inventory* const items = mSimHuman ? &mSimHuman->mInventory : nullptr;
    return items && (items->GetWeapon(0) || items->GetWeapon(1));
}

bool HumanAI::HasLauncher() const
{
    const auto isLauncher = [this](std::size_t slot) {
        const Firearm* const gun = mSimHuman->mInventory.GetWeapon(slot);
        return gun && gun->IsLauncher();
    };
    return isLauncher(0) || isLauncher(1);
}

bool HumanAI::HasNightVisionItem() const
{
    for (std::size_t slot = Inventory::kFirstItem; slot < Inventory::kSlotCount; ++slot) {
        const auto* const tool = dynamic_cast<const HandHeldItem*>(mSimHuman->mInventory.Get(slot));
        if (tool && tool->GetItemClass() == ItemClass::NightVision) {
            return true;
        }
    }
    return false;
}

int HumanAI::CountGrenades() const
{
    int count = 0;
    for (std::size_t slot = Inventory::kFirstItem; slot < Inventory::kSlotCount; ++slot) {
        const auto* const grenade = dynamic_cast<const ProjectileItem*>(mSimHuman->mInventory.Get(slot));
        count += grenade && grenade->GetProjectile().mProjectileClass != ProjectileClass::NotGrenade
                     ? grenade->GetUsesLeft()
                     : 0;
    }
    return count;
}

void HumanAI::SetPendingWeaponPreference(int preference, float delay)
{
    if (preference != mBody.mPendingWeaponPreference) {
        mBody.mPendingWeaponPreference = preference;
        mBody.mWeaponPreferenceTime = BFClockMgr::Get()->GetTime() + delay;
    }
}

// Also overrides an earlier order to switch weapons that is still pending.
void HumanAI::PutWeaponAway()
{
    mInventory->mWeaponPreference = HumanAIInventory::kEmptyHands;
    mBody.mPendingWeaponPreference = 0;
}

void HumanAI::ApplyPendingWeaponPreference()
{
    if (mBody.mPendingWeaponPreference != 0 && BFClockMgr::Get()->GetTime() >= mBody.mWeaponPreferenceTime) {
        mInventory->mWeaponPreference = mBody.mPendingWeaponPreference;
        mBody.mPendingWeaponPreference = 0;
        mBody.mWeaponPreferenceTime = 0;
    }
}
