// Items, and the keys that use them. Keys only send requests, which SimHumanActions.cpp carries out.
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/sound/GameSounds.h"
#include "code/sound/GunSounds.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <utility>

namespace {

// Selects the player's preferred fire mode or, if the gun lacks it, the fastest one.
void ChooseFireMode(SimHuman& human)
{
    Firearm* const gun = human.mInventory.GetWeapon(0);
    if (!gun) {
        return;
    }
    const auto& modes = gun->GetConfiguration().mRateOfFire.mModes;
    std::size_t mode = std::uint32_t(BFGameStateMgr::Get()->GetOptions()->mGame.mDefaultROF);
    if (mode >= modes.size() || !modes[mode].mAvailable) {
        for (mode = modes.size() - 1; mode > 0 && !modes[mode].mAvailable; --mode) {
        }
    }
    gun->SetFireMode(std::uint8_t(mode));
    if (const Firearm* const held = human.mInventory.GetSelectedWeapon(); !held || held == gun) {
        human.Request(kMsgSetFireMode, std::uint8_t(mode)); // applies to the gun in hand
    }
}

// Scripts may replace or refill a weapon while it fires: its flash and motions and the shaking of the view
// must end, on every machine.
void StopWeapon(SimHuman& human)
{
    Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (!gun || !gun->IsInUse()) {
        return;
    }
    if (gun->IsMagazineEmpty() && !gun->IsAmmoLow()) {
        gun->ReplenishUses(human); // otherwise the player would start to reload it
    }
    human.Tell(kMsgActionEvent, std::int32_t(kEventStopFire));
}

void BuildInventory(SimHuman& human, const BFGameMessage& message)
{
    StopWeapon(human);
    if (Item* const item = human.mInventory.GetCurrentItem(); item && item->IsInUse()) {
        item->AbortUse(human); // hides the path of a grenade in hand
    }
    human.mInventory.HandleContents(message);
    if (human.IsPlayerOfThisMachine()) {
        ChooseFireMode(human);
    }
}

void AddItem(SimHuman& human, const BFGameMessage& message)
{
    human.mInventory.HandleAdd(message);
    std::uint8_t slot = 0;
    if (human.IsPlayerOfThisMachine() && message.Get(1, slot) && slot == 0) {
        ChooseFireMode(human);
    }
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
    if (part <= Inventory::kItems) {
        if (part != Inventory::kItems) {
            StopWeapon(human);
        }
        human.mInventory.Reset(Inventory::Part(part));
    }
}

void SelectWeapon(SimHuman& human, const BFGameMessage& message)
{
    if (!message.Get(1, human.mInventory.mWeaponSlot)) {
        return;
    }
    human.LeaveZoomAndScope();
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

// Whether the person is climbing, or has to finish something first.
bool AreHandsFull(const SimHuman& human)
{
    using enum HumanMotionSlot;
    return human.mState.mControls.IsClimbing() || human.IsUsingCurrentItem() ||
           human.IsDoing({kUseItem, kHolster, kDraw, kReload, kManipulate});
}

bool CanPullTrigger(const SimHuman& human)
{
    using enum HumanMotionSlot;
    return !human.IsHeld() && !human.IsDoing({kUseItem, kHolster, kDraw, kReload, kManipulate, kGesture});
}

void StopFire(SimHuman& human)
{
    human.mHands.mIsPullWaiting = false;
    if (const Item* const weapon = human.mInventory.GetSelectedItem(); weapon && weapon->IsInUse()) {
        human.Request(kMsgRequestFire, false);
    }
}

// Players who carry the flag can't switch from their pistol.
bool HoldsFlagAndPistol(const SimHuman& human)
{
    constexpr std::uint8_t kSecondary = 1;
    return human.mInventory.mWeaponSlot == kSecondary && OzeStateMgr::Get()->IsMultiplayer() &&
           std::ranges::any_of(OzeSimulationMgr::Get()->GetSimObjects(), [&human](const auto& object) {
               const auto* const flag = dynamic_cast<const SimCTFObject*>(object.Get());
               return flag && flag->IsInWorld() && flag->GetCarrier() == human.GetObjectID();
           });
}

void ToggleWeapon(SimHuman& human, const BFGameMessage& message)
{
    if (IsRestricted(human) || HoldsFlagAndPistol(human) || AreHandsFull(human)) {
        return;
    }
    StopFire(human);
    if (!IsPressed(message) || human.IsDoing(HumanMotionSlot::kReload)) { // StopFire may start a reload
        return;
    }
    human.LeaveZoomAndScope();
    human.Request(kMsgRequestSwitchWeapon);
    human.mAccuracy.RestartReady();
    if (human.IsLocalPlayerControlled()) {
        human.Request(kMsgWeaponSwitched, false);
    }
}

void ToggleItem(SimHuman& human, const BFGameMessage& message)
{
    HumanHands& hands = human.mHands;
    if (IsPressed(message) && human.IsLocalPlayerControlled() &&
        (hands.IsUseUnderWay() || human.IsDoing(HumanMotionSlot::kUseItem))) {
        hands.mTakesOtherItem = !hands.mTakesOtherItem;
        hands.mNextUse = HumanHands::kNoPress; // a waiting key press was meant for the current item
    } else if (IsPressed(message) && !IsRestricted(human) && !human.mState.mControls.IsClimbing() &&
               !human.IsUsingCurrentItem() &&
               !human.IsDoing({HumanMotionSlot::kUseItem, HumanMotionSlot::kManipulate})) {
        human.Request(kMsgRequestSwitchItem);
        if (human.IsLocalPlayerControlled()) {
            human.Request(kMsgItemSwitched);
        }
    }
}

// A click is shorter than a burst, which must still be complete.
bool IsFiringBurst(const SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    return human.IsLocalPlayerControlled() && gun && gun->IsInUse() &&
           gun->GetFireMode() == RateOfFireSelector::kBurst && human.mHands.mShotsInBurst > 0 &&
           !gun->IsMagazineEmpty();
}

// Whether the player can't fire yet: the hands are busy, for example reloading, the next shot isn't due, or a
// burst goes on.
bool MustPullWait(const SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    const bool isBetweenShots =
        gun && !gun->IsMagazineEmpty() && (gun->IsInUse() || !gun->MayFireAgain(human));
    return isBetweenShots || !CanPullTrigger(human);
}

void ReleaseTrigger(SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    HumanHands& hands = human.mHands;
    // After a very short click, the release follows a frame later: other machines only hear of one of the two
    // per frame.
    if ((human.mState.mControls.mEvents & kEventFire) != 0) {
        hands.mIsPullWaiting = false;
        hands.mIsReleaseWaiting = true;
        return;
    }
    const bool isFiringBurst = IsFiringBurst(human); // its last shot releases the trigger
    // That release arrives here, too, but the player may have pulled the trigger again since.
    hands.mIsPullWaiting = hands.mIsPullWaiting && !isFiringBurst && gun && gun->IsInUse();
    if (!isFiringBurst) {
        human.Request(kMsgRequestFire, false);
    }
}

void FireWeapon(SimHuman& human, const BFGameMessage& message)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (!IsPressed(message)) {
        ReleaseTrigger(human);
        return;
    }
    if (!gun || human.mState.mControls.IsClimbing()) {
        return;
    }
    if (gun->IsMagazineEmpty() && human.IsLocalPlayerControlled() && CanPullTrigger(human)) {
        PlayEmptyMagazineSound(human, *gun);
    }
    if (human.IsLocalPlayerControlled() && MustPullWait(human)) {
        human.mHands.mIsPullWaiting = true;
    } else if (human.CanFireNow()) {
        human.Request(kMsgRequestFire, true);
    }
}

// The trigger may have been pulled while the player was holding the grenade. Automatic fire goes on after the
// throw if the trigger is still held.
void PauseFire(SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (gun && gun->IsInUse()) {
        human.mHands.mIsPullWaiting |=
            human.IsLocalPlayerControlled() && gun->GetFireMode() == RateOfFireSelector::kFullAuto;
        human.Request(kMsgRequestFire, false);
    }
}

// While looking through a scope, the same key holds the breath.
void UseItem(SimHuman& human, const BFGameMessage& message)
{
    using enum HumanMotionSlot;
    const Item* const item = human.mInventory.GetCurrentItem();
    const bool isPressed = IsPressed(message);
    HumanHands& hands = human.mHands;
    if (!isPressed && hands.mNextUse == HumanHands::kHeld) {
        hands.mNextUse = HumanHands::kTapped;
    }
    if (human.mState.mControls.IsClimbing() || human.mVision.mMode == HumanVision::kCamera ||
        (IsRestricted(human) && !human.mView.mIsScoped)) {
        return;
    }
    if (human.IsActiveAndFlagged()) {
        human.SetAimHold(isPressed);
        return;
    }
    if (!isPressed) {
        if (human.IsUsingCurrentItem()) {
            human.Request(kMsgRequestItemUse, false);
            if (hands.mThrow != HumanHands::kNoThrow) {
                PauseFire(human);
            }
        }
        return;
    }
    if (human.IsLocalPlayerControlled() &&
        (hands.IsUseUnderWay() || human.IsDoing(kUseItem) || hands.mTakesOtherItem)) {
        hands.mNextUse = HumanHands::kHeld;
        return;
    }
    if (!item || human.IsHeld() || human.IsDoing({kReload, kHolster, kDraw, kManipulate})) {
        return;
    }
    if (item->CanUse(human)) {
        human.Request(kMsgRequestItemUse, true);
        StopFire(human);
    } else if (dynamic_cast<const HandHeldItem*>(item) && item->GetUsesLeft() > 0 &&
               human.IsLocalPlayerControlled()) { // needs a door or wall, or fewer mines in place
        constexpr std::uint32_t kNotHere = TextId(103, 21), kNoPrefix = 0xFFFFFFFF;
        constexpr float kSeconds = 3;
        PostToLocalSlot(kMsgShowTimedText, kNotHere, "", kSeconds, kNoPrefix,
                        std::int32_t(GetPlayerOfSlot(human.GetControllerSlot())));
    }
}

// Fingers overlap: a key often goes down before the trigger is released. It then acts as soon as the gun is
// silent. A tap is enough, except during automatic fire, which may go on for long.
void KeepWhileFiring(SimHuman& human, const BFGameMessage& key)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    std::uint16_t& waiting = human.mHands.mKeyAfterFiring;
    if (!gun || !gun->IsInUse() || !human.IsLocalPlayerControlled()) {
        return;
    }
    if (IsPressed(key)) {
        waiting = key.GetID();
    } else if (waiting == key.GetID() && gun->GetFireMode() == RateOfFireSelector::kFullAuto) {
        waiting = 0;
    }
}

void Reload(SimHuman& human, const BFGameMessage& message)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    KeepWhileFiring(human, message);
    if (IsPressed(message) && gun && !gun->IsInUse() && !gun->IsMagazineFull() && !gun->IsAmmoLow() &&
        !AreHandsFull(human)) {
        human.Request(kMsgRequestReload);
    }
}

// Updates a weapon whose model has changed.
void RebuildWeaponModel(SimHuman& human, const BFGameMessage& message)
{
    if (std::uint8_t slot = 0; message.Get(1, slot)) {
        SendMessageToTeamMask3(kPlayersTeam, kMsgRebuildWeaponModel, human.GetObjectID(), slot);
        human.Tell(kMsgSelectWeapon, slot);
    }
}

void RestartWeaponView(SimHuman& human, const BFGameMessage&)
{
    human.mAccuracy.RestartReload();
}

// Gestures need a free hand.
void FreeHands(SimHuman& human, const BFGameMessage&)
{
    human.StopHands();
}

void SwitchFireMode(SimHuman& human, const BFGameMessage& message)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    KeepWhileFiring(human, message);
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
    {kMsgRebuildWeaponModel, RebuildWeaponModel},
    {kMsgRestartWeaponView, RestartWeaponView},
    {kMsgSetGesture, FreeHands, true},
    {kMsgSwitchFireMode, SwitchFireMode, true},
    {kMsgDecreaseTimer, ChangeBombTime, true},
    {kMsgIncreaseTimer, ChangeBombTime, true},
};

} // namespace

std::span<const HumanMessageRow> GetHumanItemMessages()
{
    return kRows;
}

bool SimHuman::CanUseItem() const
{
    return BFClockMgr::Get()->GetTime() <= mState.mLife.mTimeOfDeath + OzeGameConstants::kDeadUseTime;
}

bool SimHuman::CanFireNow() const
{
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    return gun && !gun->IsMagazineEmpty() && CanUseItem() &&
           (!IsLocallyOwned() || (gun->MayFireAgain(*this) && CanPullTrigger(*this)));
}

bool SimHuman::IsUsingCurrentItem() const
{
    const Item* const item = mInventory.GetCurrentItem();
    return item && item->IsInUse();
}

void SimHuman::TakeNextWeapon()
{
    if (mHands.mNextWeapon == Inventory::kNoSlot) {
        return;
    }
    if (IsLocallyOwned() && IsUsingCurrentItem()) {
        Request(kMsgRequestItemUse, false);
    }
    if (AreHandsFull(*this)) {
        return;
    }
    if (IsLocallyOwned() && GetOtherWeapon() == mHands.mNextWeapon) {
        Request(kMsgToggleWeapon, true);
    }
    if (!IsDoing(HumanMotionSlot::kReload)) { // an empty gun is reloaded first
        mHands.mNextWeapon = Inventory::kNoSlot;
    }
}

// Repeats a key press that came while the hand was busy. If the key has been released since, its release
// follows a frame later, as other machines only hear of one of the two per frame.
void SimHuman::BeginNextUse()
{
    using enum HumanHands::Press;
    if (mHands.mNextUse == kReleased) {
        mHands.mNextUse = kNoPress;
        Request(kMsgUseItem, false);
    } else if (mHands.IsUseUnderWay() || IsDoing(HumanMotionSlot::kUseItem)) {
        return;
    } else if (std::exchange(mHands.mTakesOtherItem, false)) {
        Request(kMsgToggleItem, true);
    } else if (mHands.mNextUse != kNoPress) {
        mHands.mNextUse = mHands.mNextUse == kTapped ? kReleased : kNoPress;
        Request(kMsgUseItem, true);
    }
}

// Releases the trigger after a very short click. If it was pulled too early and is still held, fires as soon
// as possible.
void SimHuman::UpdateTrigger()
{
    if (std::exchange(mHands.mIsReleaseWaiting, false)) {
        Request(kMsgFireWeapon, false);
    }
    if (mHands.mIsPullWaiting && !MustPullWait(*this)) {
        mHands.mIsPullWaiting = false;
        Request(kMsgFireWeapon, true);
    }
}

void SimHuman::PressKeyAfterFiring()
{
    const Item* const gun = mInventory.GetSelectedItem();
    if (mHands.mKeyAfterFiring != 0 && gun && !gun->IsInUse()) {
        Request(std::exchange(mHands.mKeyAfterFiring, std::uint16_t(0)), true);
    }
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
