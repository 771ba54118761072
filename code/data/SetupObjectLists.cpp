#include "code/data/SetupObjectLists.h"

#include "code/data/PointEntries.h"
#include "code/data/SetupObjectFactory.h"
#include "code/data/ZoneEntries.h"

namespace {

// The lists of the "Engine" section, in the order in which they are written.
constexpr struct ListName {
    const char* element;
    SetupType type;
} kListNames[] = {
    {"Units", SetupType::Company},
    {"ZoneList", SetupType::Zone},
    {"PlanList", SetupType::Plan},
    {"WaypointList", SetupType::Waypoint},
    {"SoundList", SetupType::Sound},
    {"StreamSoundList", SetupType::StreamSound},
    {"RoomList", SetupType::Room},
    {"ObjectList", SetupType::Object},
    {"EffectList", SetupType::Effect},
    {"CoverPointList", SetupType::CoverPoint},
    {"CameraList", SetupType::Camera},
    {"SpawnAreaList", SetupType::SpawnArea},
    {"CornerZoneList", SetupType::CornerZone},
    {"ForceGeneratorList", SetupType::ForceGenerator},
    {"MissionObjectList", SetupType::MissionObject},
    {"SoftBodyObjectList", SetupType::SoftBodyObject},
    {"AdvertisementObjectList", SetupType::AdvertisementObject},
    {"SoundZoneList", SetupType::SoundZone},
    {"SoundObstructionZoneList", SetupType::SoundObstructionZone},
};

constexpr SetupType kSentTypes[] = {SetupType::Room, SetupType::Sound, SetupType::StreamSound,
                                    SetupType::Waypoint, SetupType::Zone};

// The game refers to these by their ids, where -1 means none. So each needs one, even if the mission's file
// has none.
constexpr SetupType kTypesWithIds[] = {SetupType::Plan, SetupType::CornerZone, SetupType::Camera};

SetupObjectLists::Entry CreateEntry(SetupType type)
{
    assert(type <= SetupType::SoundObstructionZone); // only these types have lists
    return SetupObjectLists::Entry(static_cast<SetupFileEntry*>(SetupObjectFactory::Create(type).release()));
}

bool IsSent(const SetupFileEntry& entry)
{
    return entry.GetType() != SetupType::Waypoint ||
           static_cast<const SetupFileWaypointEntry&>(entry).mAction != 0;
}

} // namespace

SetupFileEntry& SetupObjectLists::AddObject(Entry entry)
{
    List& list = GetList(entry->GetType());
    return *list[list.Append(std::move(entry))];
}

void SetupObjectLists::Clear()
{
    for (List& list : mLists) {
        list.SetSize(0);
    }
    mAssignedInsertionZone = nullptr;
}

SetupFileEntry* SetupObjectLists::FindEntry(SetupType type, std::int32_t veskId) const
{
    const auto& entries = GetList(type).Items();
    const auto found = std::ranges::find(entries, veskId, [](const Entry& entry) { return entry->mVeskId; });
    return found != entries.end() ? found->get() : nullptr;
}

bool SetupObjectLists::ReadXMLTag(const BFXMLTag& tag)
{
    const auto* const list = std::ranges::find(kListNames, tag.GetName().View(), &ListName::element);
    if (list == std::end(kListNames)) {
        return false;
    }
    ReadList(list->type, tag);
    return true;
}

void SetupObjectLists::ReadList(SetupType type, const BFXMLTag& tag)
{
    for (const BFXMLTag& child : tag.Children()) {
        Entry entry = CreateEntry(type);
        if (child.GetName() == entry->GetTagName()) {
            if (std::ranges::count(kTypesWithIds, type) > 0) {
                entry->mVeskId = --mLastFreeId; // ParseXML replaces it if the file has one
            }
            entry->ParseXML(child);
            AddObject(std::move(entry)).ParseUnits(child, *this);
        }
    }
}

void SetupObjectLists::ReadUnits(SetupType type, const BFXMLTag& tag, Ids& ids)
{
    for (const BFXMLTag& child : tag.Children()) {
        if (SetupObject::GetTypeByName(child.GetName()) == type) {
            ReadUnit(type, child, ids);
        }
    }
}

void SetupObjectLists::ReadUnit(SetupType type, const BFXMLTag& tag, Ids& ids)
{
    Entry unit = CreateEntry(type);
    unit->ParseXML(tag);
    while (FindEntry(type, unit->mVeskId)) { // the parent refers to units by id
        unit->mVeskId = --mLastFreeId;
    }
    ids.Append(unit->mVeskId);
    AddObject(std::move(unit)).ParseUnits(tag, *this);
}

void SetupObjectLists::WriteEntry(const SetupFileEntry& entry, BFXMLTag& parent,
                                  const SetupObjectLists& lists)
{
    BFXMLTag& tag = parent.AddChild(BFXMLTag::Create(entry.GetTagName()));
    entry.WriteXML(tag);
    entry.WriteUnits(tag, lists);
}

void SetupObjectLists::WriteUnits(SetupType type, BFXMLTag& tag, const Ids& ids) const
{
    for (const std::int32_t id : ids) {
        if (const SetupFileEntry* const unit = FindEntry(type, id)) {
            WriteEntry(*unit, tag, *this);
        }
    }
}

void SetupObjectLists::RemoveUnits(SetupType type, std::span<const std::int32_t> ids)
{
    for (const std::int32_t id : ids) {
        SetupFileEntry* const unit = FindEntry(type, id);
        if (!unit) {
            continue;
        }
        unit->RemoveOwned(*this);
        if (mEntryRemoved) {
            mEntryRemoved(unit->GetTypeName(), unit->mScriptId);
        }
        std::erase_if(GetList(type).Items(), [&](const Entry& entry) { return entry.get() == unit; });
    }
}

void SetupObjectLists::WriteList(SetupType type, const char* name, BFXMLTag& parent) const
{
    if (GetList(type).IsEmpty()) {
        return;
    }
    BFXMLTag& tag = parent.AddChild(BFXMLTag::Create(name));
    for (const Entry& entry : GetList(type)) {
        WriteEntry(*entry, tag, *this);
    }
}

void SetupObjectLists::WriteXML(BFXMLTag& parent) const
{
    for (const auto& [element, type] : kListNames) {
        WriteList(type, element, parent);
    }
}

void SetupObjectLists::WriteNotes(BFXMLTag& parent) const
{
    WriteList(SetupType::Note, "NoteList", parent);
}

void SetupObjectLists::ReadBin(std::istream& in)
{
    Clear();
    for (const SetupType type : kSentTypes) {
        for (auto left = ReadBytes<std::uint32_t>(in); left > 0 && in; --left) {
            AddObject(CreateEntry(type)).ReadState(in);
        }
    }
}

void SetupObjectLists::WriteBin(std::ostream& out) const
{
    for (const SetupType type : kSentTypes) {
        const auto sent = [](const Entry& entry) { return IsSent(*entry); };
        WriteBytes(out, std::uint32_t(std::ranges::count_if(GetList(type).Items(), sent)));
        for (const Entry& entry : GetList(type).Items() | std::views::filter(sent)) {
            entry->WriteState(out);
        }
    }
}

std::vector<SetupFileZoneEntry*> SetupObjectLists::GetInsertionZones(std::int32_t side) const
{
    if (mAssignedInsertionZone) {
        return {mAssignedInsertionZone};
    }
    std::vector<SetupFileZoneEntry*> zones;
    for (SetupFileZoneEntry& zone : Objects<SetupFileZoneEntry>()) {
        if (zone.mInsertion && (side == -1 || side == zone.mMPSide)) {
            zones.push_back(&zone);
        }
    }
    return zones;
}

std::uint32_t SetupObjectLists::CountInsertionZones(std::int32_t side) const
{
    return std::uint32_t(GetInsertionZones(side).size());
}

SetupFileZoneEntry* SetupObjectLists::GetFirstInsertionZone() const
{
    for (SetupFileZoneEntry& zone : Objects<SetupFileZoneEntry>()) {
        if (zone.mInsertion) {
            return &zone;
        }
    }
    return nullptr;
}

void SetupObjectLists::ReadSpawnAreaStates(std::istream& in)
{
    for (SetupFileSpawnAreaEntry& area : Objects<SetupFileSpawnAreaEntry>()) {
        area.ReadSpawnState(in);
    }
}

void SetupObjectLists::WriteSpawnAreaStates(std::ostream& out) const
{
    for (const SetupFileSpawnAreaEntry& area : Objects<SetupFileSpawnAreaEntry>()) {
        area.WriteSpawnState(out);
    }
}

// The states are in the mission's order, since zones may lack an id. If the mission has changed since, zones
// are matched by id.
void SetupObjectLists::ReadZoneStates(std::istream& in)
{
    constexpr std::uint32_t kSmallestZone = 32;
    const auto zones = Objects<SetupFileZoneEntry>();
    const std::uint32_t count = ReadCount(in, kSmallestZone);
    for (std::uint32_t i = 0; i < count; ++i) {
        SetupFileZoneEntry saved;
        saved.ReadState(in);
        if (!in) {
            return;
        }
        const bool isInPlace = count == zones.size() && zones[i].mVeskId == saved.mVeskId;
        SetupFileZoneEntry* const zone = isInPlace             ? &zones[i]
                                         : saved.mVeskId == -1 ? nullptr
                                                               : Find<SetupFileZoneEntry>(saved.mVeskId);
        if (zone) {
            zone->mPos0 = saved.mPos0;
            zone->mPos1 = saved.mPos1;
            zone->mInsertion = saved.mInsertion;
            zone->mExtraction = saved.mExtraction;
            zone->mDeathDirection = saved.mDeathDirection;
        }
    }
}

void SetupObjectLists::WriteZoneStates(std::ostream& out) const
{
    WriteBytes(out, GetList(SetupFileZoneEntry::kType).GetSize());
    for (const SetupFileZoneEntry& zone : Objects<SetupFileZoneEntry>()) {
        zone.WriteState(out);
    }
}
