#include "code/simulation/SimInventories.h"

#include "code/data/Chance.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/data/MissionFile.h"
#include "code/data/WeaponSetFile.h"
#include "code/main/FireTeam.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/simulation/InventoryContents.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

const WeaponSetFile* FindWeaponSet(const BFString& name)
{
    OzeDataMgr::Get()->ShareDataFile(name);
    const auto* const file = OzeDataMgr::Get()->FindDataFile<WeaponSetFile>(name);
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
    OzeDataMgr::Get()->ShareDataFile(file);
    contents.mEntries.Append({slot, file, kind, configuration});
}

// Draws an item for a member of the squad: one that the player could have chosen, if the set has any.
void DrawForSquad(const WeaponSetFile& set, std::size_t place, std::size_t member, Loadout::Slot& thing)
{
    const auto isOffered = [&](const Loadout::Slot& drawn) {
        return OzeStateMgr::Get()->MayCarry(drawn, place, kNoPlayerSlot, int(member));
    };
    if (!set.PickRandomItem(WeaponSetFile::Slot(place), thing.file, thing.kind) || isOffered(thing)) {
        return;
    }
    std::vector<WeaponSetFile::Entry> others;
    int chances = 0;
    for (const WeaponSetFile::Entry& entry : set.mSlots[place]) {
        if (isOffered({entry.mKind, GetDataFileKey(entry.mFile)})) {
            others.push_back(entry);
            chances += entry.mChance;
        }
    }
    if (chances > 0) {
        const int draw = BFRandom::GetShared().GetIntInRange(1, chances);
        const auto other = FindByDraw(others, &WeaponSetFile::Entry::mChance, draw);
        thing = {other->mKind, GetDataFileKey(other->mFile)};
    }
}

bool IsReplay() // being played, not recorded
{
    return BFGameStateMgr::Get()->GetJournalInputStream();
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
    SimHuman* const person = SimQueries::GetSimHumanFromID(human);
    Item* const weapon = person ? person->mInventory.GetSelectedItem() : nullptr;
    if (loadout.mHasSettings != 0 && weapon && person->IsLocalPlayerControlled()) {
        weapon->Refill(*person);
    }
}

void SimInventories::GiveItemToLocalPlayer(const BFString& file, std::uint8_t slot,
                                           std::uint32_t configuration)
{
    const bool isWeapon = slot < Inventory::kFirstItem;
    const std::uint16_t kind = isWeapon               ? Firearm::kClassID
                               : file.EndsWith("prj") ? ProjectileItem::kClassID
                                                      : HandHeldItem::kClassID;
    const BFRef<BFDataFile> data = OzeDataMgr::Get()->GetDataFilePtr(Inventory::GetFileClass(kind), file);
    const std::int32_t human = OzeStateMgr::Get()->GetLocalPlayerObjectID();
    const OzeSimController* const player = OzeSimulationMgr::Get()->GetSimObjectFromID(human);
    if (!data || !player || player->IsDead()) {
        return;
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgRemoveItem, human, slot);
    Inventory::SendMessageAdd(human, slot, *data, kind, configuration);
    PostMessageToTeamMask0(kPlayersTeam, kMsgPlayerTakesObject, human, player->GetControllerSlot());
    PostToLocalSlot(isWeapon ? kMsgSelectWeapon : kMsgSelectItem, human, slot);
    PostMessageToTeamMask0(kPlayersTeam, kMsgInventoryReady, human);
}

void SimInventories::SaveCarriedOverHumans()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::vector<const SimHuman*> people;
    if (state.IsMultiplayer()) {
        for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
            const SimHuman* const human = SimQueries::GetSimHumanFromID(state.GetSlotObjectId(slot));
            if (human && !human->IsDead()) { // dead players start afresh
                people.push_back(human);
            }
        }
    } else if (const FireTeam* const squad = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide)) {
        for (const FireTeamMember& member : squad->GetMembers()) {
            people.push_back(SimQueries::GetSimHumanFromID(member.objectID));
        }
    }
    mCarried = {};
    for (std::size_t i = 0; i < std::min(people.size(), mCarried.size()); ++i) {
        if (const SimHuman* const human = people[i]) {
            mCarried[i] = {
                human->mRole.mActor->mName,      human->GetControllerSlot(),
                human->mState.mControls.mDamage, human->mChances.mChances[GameSetCounters::kWounds],
                human->mInventory.MakeLoadout(), human->GetStatistics()};
        }
    }
}

const SimInventories::CarriedHuman* SimInventories::FindCarriedHuman(const BFString& name, std::uint8_t slot,
                                                                     std::uint32_t member) const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const auto matches = [&](const CarriedHuman& carried) {
        return !carried.mName.IsEmpty() &&
               (state.IsMultiplayer() ? carried.mSlot == slot : carried.mName == name);
    };
    auto found = std::ranges::find_if(mCarried, matches);
    if (!state.IsMultiplayer() && member < mCarried.size() && matches(mCarried[member])) {
        found = mCarried.begin() + member; // others in the squad may have the same name
    }
    return state.mIsTransition && found != mCarried.end() ? &*found : nullptr;
}

void SimInventories::ForgetCarriedHuman(std::uint8_t slot)
{
    for (CarriedHuman& carried : mCarried) {
        if (carried.mSlot == slot) {
            carried = {};
        }
    }
}

void SimInventories::ResetSquadStatistics()
{
    for (SquadMember& member : mSquad) {
        member.mStatistics.Reset();
    }
}

void SimInventories::FillDefaultLoadouts()
{
    static constexpr std::pair<std::uint16_t, const char*> kDefaults[] = {
        {Firearm::kClassID, "m36c.gun"},
        {Firearm::kClassID, "m9.gun"},
        {ProjectileItem::kClassID, "frag.prj"},
        {ProjectileItem::kClassID, "flashbang.prj"}};
    const OzeDataMgr* const data = OzeDataMgr::Get();
    const BFRef<BFDataFile> file =
        data ? data->GetDataFilePtr(WeaponSetFile::kClassID, "r_tavrek_default.wsf") : BFRef<BFDataFile>();
    for (SquadMember& member : mSquad) {
        for (std::size_t i = 0; i < member.mLoadout.mSlots.size(); ++i) {
            Loadout::Slot& slot = member.mLoadout.mSlots[i];
            if (file) {
                static_cast<const WeaponSetFile&>(*file).PickRandomItem(WeaponSetFile::Slot(i), slot.file,
                                                                        slot.kind);
            } else {
                std::tie(slot.kind, slot.file) = kDefaults[i];
            }
        }
    }
}

void SimInventories::FillLoadoutsFromWeaponSets(const std::array<CorvaleTeamSlot, kSquadSize>& squad)
{
    for (std::size_t i = 0; i < mSquad.size(); ++i) {
        const CorvaleTeamSlot& slot = squad[i];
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
            to = {};
            DrawForSquad(*set, item, i, to);
            member.mDrawn[item] = to.file;
        }
    }
}

void SimInventories::PrepareSquad(const UIMissionData& mission)
{
    const std::array<SquadMember, kSquadSize> before = mSquad;
    const std::vector<BFString> mods = BFModsMgr::Get().GetActiveMods();
    const bool hasSameMods = std::exchange(mSquadMods, mods) == mods;
    const bool isSameSquad = std::exchange(mSquadMission, mission.mFileName) == mission.mFileName;
    FillLoadoutsFromWeaponSets(mission.mSquad);
    for (std::size_t i = 0; isSameSquad && i < mSquad.size(); ++i) {
        KeepChoices(i, before[i], hasSameMods);
    }
}

void SimInventories::KeepChoices(std::size_t index, const SquadMember& before, bool keepsDrawn)
{
    SquadMember& member = mSquad[index];
    if (!before.mModelFile.IsEmpty() &&
        OzeDataMgr::Get()->GetDataFilePtr(CharacterModelSetFile::kClassID, before.mModelFile)) {
        member.mModelFile = before.mModelFile;
    }
    for (std::size_t place = 0; place < before.mDrawn.size(); ++place) {
        const Loadout::Slot& thing = before.mLoadout.mSlots[place];
        const bool isChosen = thing.file != before.mDrawn[place] || thing.configuration != 0;
        if ((isChosen || keepsDrawn) && // it may come from a mod that is no longer active
            OzeStateMgr::Get()->MayCarry(thing, place, kNoPlayerSlot, int(index))) {
            member.mLoadout.mSlots[place] = thing;
            member.mDrawn[place] = before.mDrawn[place];
        }
    }
}

void SimInventories::WriteSquad(std::ostream& out) const
{
    for (const SquadMember& member : mSquad) {
        member.mLoadout.WriteBin(out);
    }
    for (const CarriedHuman& carried : mCarried) {
        carried.mName.WriteBin(out);
        carried.mDamage.WriteBin(out);
        WriteBytes(out, carried.mAimLoss);
        carried.mLoadout.WriteBin(out);
        carried.mStatistics.WriteBin(out);
    }
    for (const SquadMember& member : mSquad) {
        member.mStatistics.WriteBin(out);
    }
}

void SimInventories::ReadSquad(std::istream& in)
{
    for (SquadMember& member : mSquad) {
        Loadout loadout;
        loadout.ReadBin(in);
        if (!IsReplay()) { // watching a replay must not change the squad in the menus
            member.mLoadout = loadout;
            member.mDrawn = {};
        }
    }
    if (!IsReplay()) {
        mSquadMission = OzeDataMgr::Get()->GetActiveMission().GetPath().GetFileName();
    }
    for (CarriedHuman& carried : mCarried) {
        carried.mName.ReadBin(in);
        carried.mDamage.ReadBin(in);
        ReadBytes(in, carried.mAimLoss);
        carried.mLoadout.ReadBin(in);
        carried.mStatistics.ReadBin(in);
    }
    for (SquadMember& member : mSquad) {
        member.mStatistics.ReadBin(in);
    }
}

void SimInventories::WriteSquadModels(std::ostream& out) const
{
    for (const SquadMember& member : mSquad) {
        WriteBytes(out, !member.mModelFile.IsEmpty());
        if (!member.mModelFile.IsEmpty()) {
            member.mModelFile.WriteBin(out);
        }
    }
}

void SimInventories::ReadSquadModels(std::istream& in)
{
    for (SquadMember& member : mSquad) {
        BFString model;
        if (ReadBytes<std::uint8_t>(in) != 0) {
            model.ReadBin(in);
        }
        if (!IsReplay()) {
            member.mModelFile = model;
        }
    }
}
