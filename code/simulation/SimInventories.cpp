#include "code/simulation/SimInventories.h"

#include "code/data/MissionFile.h"
#include "code/data/WeaponSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/InventoryContents.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

const WeaponSetFile* FindWeaponSet(const BFString& name)
{
    const BFString key = GetDataFileKey(name);
    OzeDataMgr::Get()->ShareDataFile(key);
    const auto* const file = OzeDataMgr::Get()->FindDataFile<WeaponSetFile>(key);
    if (!file) {
        BFErrorRecord("OzeSimulationMgr::CreateInventoryForHuman")
            << "No Weapon Set File named: " << name << '\n';
    }
    return file;
}

void SendContents(std::int32_t human, const BFRef<InventoryContents>& contents)
{
    if (!contents->mEntries.IsEmpty()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetInventory, human, contents);
    }
}

void Select(std::int32_t human, std::uint8_t weapon, std::uint8_t item)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgSelectItem, human, item);
    SendMessageToTeamMask1(kPlayersTeam, kMsgSelectWeapon, human, weapon);
    const OzeSimController* const object = OzeSimulationMgr::Get()->GetSimObjectFromID(human);
    if (object && object->GetControllerSlot() != BFGameObject::kNoSlot) {
        PostToMachine(object->GetControllerSlot() / 2, kMsgInventoryReady, human);
    }
}

void AddEntry(InventoryContents& contents, std::uint8_t slot, const BFString& file, std::uint16_t kind,
              std::int32_t configuration)
{
    OzeDataMgr::Get()->ShareDataFile(GetDataFileKey(file));
    contents.mEntries.Append({slot, file, kind, configuration});
}

} // namespace

void SimInventories::CreateInventoryForHuman(std::int32_t human, const BFString& weaponSet)
{
    const WeaponSetFile* const set = FindWeaponSet(weaponSet);
    if (!set) {
        return;
    }
    const auto contents = BFRef<InventoryContents>::Take(new InventoryContents);
    for (std::uint8_t slot = 0; slot < WeaponSetFile::kSlotCount; ++slot) {
        BFString file;
        std::uint16_t kind = 0;
        if (set->PickRandomItem(WeaponSetFile::Slot(slot), file, kind)) {
            AddEntry(*contents, slot, file, kind, 0);
        }
    }
    SendContents(human, contents);
    Select(human, 0, 2);
}

void SimInventories::CreateInventoryFromLoadout(std::int32_t human, const Loadout& loadout)
{
    const auto contents = BFRef<InventoryContents>::Take(new InventoryContents);
    for (std::uint8_t slot = 0; slot < loadout.mSlots.size(); ++slot) {
        const Loadout::Slot& item = loadout.mSlots[slot];
        if (item.kind != 0) {
            AddEntry(*contents, slot, item.file, item.kind, item.configuration);
        }
    }
    SendContents(human, contents);
    for (std::uint8_t slot = 0; loadout.mHasSettings != 0 && slot < loadout.mSlots.size(); ++slot) {
        const Loadout::Slot& item = loadout.mSlots[slot];
        if (item.kind == Loadout::kFirearm) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgSetItemState, human, slot, item.magazine, item.pool,
                                   std::int8_t(item.fireMode), std::uint8_t(item.configuration));
        } else if (item.kind != 0) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgSetItemState, human, slot, std::uint32_t(item.uses));
        }
    }
    Select(human, loadout.mSelectedWeapon, loadout.mSelectedItem);
}

void SimInventories::ResetSquadStatistics()
{
    for (SquadMember& member : mSquad) {
        member.mStatistics.Reset();
    }
}

void SimInventories::FillLoadoutsFromWeaponSets(const MissionFile& mission)
{
    for (std::size_t i = 0; i < mSquad.size(); ++i) {
        const CorvaleTeamSlot& slot = mission.mCorvaleTeam[i];
        SquadMember& member = mSquad[i];
        member.mModelFile = slot.mModelFile;
        member.mGameFile = slot.mGameFile;
        member.mWeaponFile = slot.mWeaponFile;
        const WeaponSetFile* const set =
            slot.mModelFile.IsEmpty() || slot.mGameFile.IsEmpty() || slot.mWeaponFile.IsEmpty()
                ? nullptr
                : FindWeaponSet(slot.mWeaponFile);
        for (std::size_t item = 0; set && item < member.mLoadout.mSlots.size(); ++item) {
            Loadout::Slot& to = member.mLoadout.mSlots[item];
            set->PickRandomItem(WeaponSetFile::Slot(item), to.file, to.kind);
        }
    }
}
