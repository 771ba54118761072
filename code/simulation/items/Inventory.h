#pragma once

#include "code/simulation/InventoryContents.h"
#include "code/simulation/Loadout.h"
#include "code/simulation/items/Item.h"

#include <array>

class BFGameMessage;
class Firearm;

// The four items of a person: two weapons, then two others. Every machine builds it from the same messages.
class Inventory {
public:
    static constexpr std::uint8_t kNoSlot = 255;
    static constexpr std::size_t kSlotCount = 4, kFirstItem = 2;
    enum Part { kAll, kWeapons, kItems };

    Item* Get(std::size_t slot) const { return slot < kSlotCount ? mItems[slot].Get() : nullptr; }
    Firearm* GetWeapon(std::size_t slot) const; // null for the other two slots
    Item* GetSelectedItem() const { return Get(mWeaponSlot); }
    Item* GetCurrentItem() const { return Get(mItemSlot); }
    Firearm* GetSelectedWeapon() const { return GetWeapon(mWeaponSlot); }
    std::uint8_t GetNextItemSlot() const;
    void Reset(Part part); // restores the items to their initial state
    void Clear() { *this = {}; }
    Loadout MakeLoadout() const;                           // describes the current state
    static std::uint16_t GetFileClass(std::uint16_t kind); // class of an item's data file; 0: unknown kind

    void HandleContents(const BFGameMessage& message); // kMsgSetInventory
    void HandleAdd(const BFGameMessage& message);
    void HandleRemove(const BFGameMessage& message);
    void HandleItemState(const BFGameMessage& message);
    static void SendMessageAdd(std::int32_t human, std::uint8_t slot, const BFDataFile& file,
                               std::uint16_t kind, std::uint32_t configuration);

    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    std::uint8_t mWeaponSlot = kNoSlot; // selected weapon
    std::uint8_t mItemSlot = kNoSlot;   // selected item

private:
    void Put(std::uint8_t slot, std::uint16_t kind, const BFString& key, std::uint32_t configuration);

    std::array<BFRef<Item>, kSlotCount> mItems;
};
