#pragma once

#include "code/ai/agent/AgentPools.h"

#include <cstdint>

class BehaviorStream;
class HumanAI;

// Which weapon and item an agent wants to hold, and in which fire mode.
class HumanAIInventory : public BFPooledObject<HumanAIInventory> {
public:
    static constexpr BFPoolSettings kPool = AgentPool("HumanAIInventory");
    static constexpr std::uint8_t kNoSlot = 255;
    enum ItemKind { kAnyGrenade = 1, kFrag, kFlash, kStun, kPhosphorous, kBreachingCharge, kRam, kSmoke };
    enum WeaponPreference { kEmptyHands, kAnyWeapon, kShotgun, kSuppressed };

    explicit HumanAIInventory(HumanAI& owner) : mOwner(&owner) {}

    void Reset() { *this = HumanAIInventory(*mOwner); }
    void Exchange(BehaviorStream& stream);
    void Update();
    bool SelectItems(); // true once the wanted weapon is selected
    std::uint8_t ChooseWeaponSlot() const;
    std::uint8_t ChooseItemSlot() const;
    bool FireModeMatches() const;
    bool CheckReload(); // true if no reload is needed
    bool IsMagazineLow() const;
    bool HasUsableItemOfKind(int kind) const;
    bool HasFrag() const;
    bool HasFlash() const;
    bool HasSmoke() const;
    bool HasBreachingCharge() const;
    bool HasRam() const;
    bool HasShotgun() const;
    bool IsSuppressedWeaponSelected() const;
    bool HasSuppressedWeaponWithAmmo() const;

    int mItemKind = kAnyGrenade;
    int mWeaponPreference = kAnyWeapon;
    bool mItemReady = true, mReady = false;
    bool mPreferFullAuto = true;
    bool mFullAutoAvailable = false, mBurstAvailable = false, mSingleAvailable = false;

private:
    std::uint8_t FindItem(int kind) const; // one with uses left, else kNoSlot
    template <class Test> std::uint8_t FindWeapon(const Test& test) const;

    HumanAI* mOwner;
};
