#include "code/simulation/items/Inventory.h"

#include "code/main/OzeDataMgr.h"
#include "code/simulation/items/FindItemData.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

struct Kind { // a kind of item; the fallback replaces missing files
    std::uint16_t itemClass, fileClass;
    const char* fallback;
};
constexpr Kind kKinds[] = {{Firearm::kClassID, GunFile::kClassID, "mtar21.gun"},
                           {ProjectileItem::kClassID, ProjectileFile::kClassID, "frag.prj"},
                           {HandHeldItem::kClassID, HandHeldItemFile::kClassID, "claymore.itm"}};

} // namespace

Firearm* Inventory::GetWeapon(std::size_t slot) const
{
    return slot < kFirstItem ? dynamic_cast<Firearm*>(mItems[slot].Get()) : nullptr;
}

std::uint8_t Inventory::GetNextItemSlot() const
{
    if (mItemSlot == kNoSlot) {
        return mItems[kFirstItem] || !mItems[kFirstItem + 1] ? kFirstItem : kFirstItem + 1;
    }
    const std::uint8_t next = mItemSlot == kFirstItem ? kFirstItem + 1 : kFirstItem;
    return mItems[next] ? next : kNoSlot;
}

void Inventory::Reset(Part part)
{
    for (std::size_t i = 0; i < kSlotCount; ++i) {
        const bool isMeant = part == kAll || (part == kWeapons) == (i < kFirstItem);
        if (mItems[i] && isMeant) {
            mItems[i]->Reset();
        }
    }
}

std::uint16_t Inventory::GetFileClass(std::uint16_t kind)
{
    const auto known = std::ranges::find(kKinds, kind, &Kind::itemClass);
    return known == std::end(kKinds) ? std::uint16_t(0) : known->fileClass;
}

Loadout Inventory::MakeLoadout() const
{
    Loadout loadout;
    loadout.mSelectedWeapon = mWeaponSlot;
    loadout.mSelectedItem = mItemSlot;
    loadout.mHasSettings = 1;
    for (std::size_t i = 0; i < kSlotCount; ++i) {
        const Item* const item = mItems[i].Get();
        if (!item) {
            continue;
        }
        Loadout::Slot& slot = loadout.mSlots[i];
        slot.kind = item->GetClassID();
        slot.file = item->GetData()->GetKey();
        slot.uses = item->GetUsesLeft();
        if (const Firearm* const gun = GetWeapon(i)) {
            slot.fireMode = gun->GetFireMode();
            slot.magazine = gun->GetMagazine();
            slot.pool = gun->GetPool();
            slot.configuration = std::int32_t(gun->GetConfigurationIndex());
        }
    }
    return loadout;
}

BFRef<BFDataFile> FindItemData(std::uint16_t kind, const BFString& key)
{
    const auto known = std::ranges::find(kKinds, kind, &Kind::itemClass);
    if (known == std::end(kKinds)) {
        return {};
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    BFRef<BFDataFile> file = data.GetDataFilePtr(known->fileClass, key);
    return file ? file : data.GetDataFilePtr(known->fileClass, known->fallback);
}

void Inventory::Put(std::uint8_t slot, std::uint16_t kind, const BFString& key, std::uint32_t configuration)
{
    const BFRef<BFDataFile> file = slot < kSlotCount ? FindItemData(kind, key) : BFRef<BFDataFile>();
    if (!file) {
        return;
    }
    const BFRef<BFStreamable> made = BFClassUtils::Get()->CreateObject(kind);
    auto* const item = dynamic_cast<Item*>(made.Get());
    if (!item) {
        return;
    }
    if (auto* const firearm = dynamic_cast<Firearm*>(item)) {
        firearm->SetGun(file, configuration);
    } else {
        item->SetData(file);
    }
    mItems[slot] = item;
}

void Inventory::HandleContents(const BFGameMessage& message)
{
    BFRef<InventoryContents> contents;
    if (message.Get(1, contents)) {
        for (const InventoryContents::Entry& entry : contents->mEntries) {
            Put(entry.slot, entry.kind, GetDataFileKey(entry.file), std::uint32_t(entry.configuration));
        }
    }
}

void Inventory::HandleAdd(const BFGameMessage& message)
{
    std::int32_t human = -1;
    std::uint8_t slot = 0;
    BFString key;
    std::uint16_t kind = 0;
    std::uint32_t configuration = 0;
    if (message.Read(human, slot, key, kind, configuration)) {
        Put(slot, kind, key, configuration);
    }
}

void Inventory::HandleRemove(const BFGameMessage& message)
{
    std::int32_t human = -1;
    std::uint8_t slot = 0;
    if (message.Read(human, slot) && slot < kSlotCount) {
        mItems[slot] = {};
    }
}

void Inventory::HandleItemState(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    message.Get(1, slot);
    Item* const item = Get(slot);
    if (auto* const firearm = dynamic_cast<Firearm*>(item)) {
        std::uint16_t magazine = 0, pool = 0;
        std::int8_t fireMode = 0;
        std::uint8_t configuration = 0;
        if (message.Get(2, magazine) && message.Get(3, pool) && message.Get(4, fireMode) &&
            message.Get(5, configuration)) {
            firearm->SetState(magazine, pool, std::uint8_t(fireMode), configuration);
        }
        return;
    }
    std::uint32_t uses = 0;
    if (!message.Get(2, uses)) {
        return;
    }
    if (auto* const projectile = dynamic_cast<ProjectileItem*>(item)) {
        projectile->SetUses(std::int32_t(uses));
    } else if (auto* const device = dynamic_cast<HandHeldItem*>(item)) {
        device->SetUses(std::int32_t(uses));
    }
}

void Inventory::SendMessageAdd(std::int32_t human, std::uint8_t slot, const BFDataFile& file,
                               std::uint16_t kind, std::uint32_t configuration)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddItem, human, slot, file.GetKey(), kind, configuration);
}

void Inventory::ReadBin(std::istream& in)
{
    ReadBytes(in, mWeaponSlot);
    ReadBytes(in, mItemSlot);
    for (BFRef<Item>& item : mItems) {
        const auto kind = ReadBytes<std::uint16_t>(in);
        const BFRef<BFStreamable> made =
            GetFileClass(kind) != 0 ? BFClassUtils::Get()->CreateObject(kind) : BFRef<BFStreamable>();
        item = dynamic_cast<Item*>(made.Get());
        if (item) {
            item->ReadBin(in);
            item = item->GetData() ? item : BFRef<Item>();
        } else if (kind != 0) {
            in.setstate(std::ios::failbit);
        }
    }
}

void Inventory::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mWeaponSlot);
    WriteBytes(out, mItemSlot);
    for (const BFRef<Item>& item : mItems) {
        BFClassUtils::Get()->WriteObject(item.Get(), out);
    }
}
