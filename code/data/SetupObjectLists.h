#pragma once

#include "code/data/SetupKind.h"
#include "common/code/core/BFShortArray.h"

#include <functional>
#include <memory>
#include <ranges>
#include <span>

class SetupFileZoneEntry;

// All objects of a mission, in one list per kind and in the order of the file:
//     for (SetupFileZoneEntry& zone : lists.Objects<SetupFileZoneEntry>())
class SetupObjectLists {
public:
    using Entry = std::unique_ptr<SetupFileEntry>;
    using Ids = BFShortArray<std::int32_t>;

    template <class T> auto Objects() const
    {
        return GetList(T::kType).Items() |
               std::views::transform([](const Entry& entry) -> T& { return static_cast<T&>(*entry); });
    }
    template <class T> T* Find(std::int32_t veskId) const // the first match; null if none
    {
        return static_cast<T*>(FindEntry(T::kType, veskId));
    }
    SetupFileEntry& AddObject(Entry entry);
    void Clear();

    bool ReadXMLTag(const BFXMLTag& tag); // false for other elements
    void ReadList(SetupType type, const BFXMLTag& tag);
    void WriteXML(BFXMLTag& parent) const;
    void WriteNotes(BFXMLTag& parent) const;
    void ReadBin(std::istream& in); // only what another machine needs
    void WriteBin(std::ostream& out) const;

    // Members of a unit, nested in an XML tag or listed by id.
    void ReadUnits(SetupType type, const BFXMLTag& tag, Ids& ids); // skips elements of other kinds
    void ReadUnit(SetupType type, const BFXMLTag& tag, Ids& ids);
    void WriteUnits(SetupType type, BFXMLTag& tag, const Ids& ids) const;
    void RemoveUnits(SetupType type, std::span<const std::int32_t> ids); // including everything they own
    std::function<void(const char* typeName, std::int32_t scriptId)> mEntryRemoved;

    // The zones where a side may start; -1: any side. An assigned zone replaces them, for all sides.
    std::vector<SetupFileZoneEntry*> GetInsertionZones(std::int32_t side) const;
    std::uint32_t CountInsertionZones(std::int32_t side) const;
    SetupFileZoneEntry* GetFirstInsertionZone() const; // null when there is none
    void SetAssignedInsertionZone(SetupFileZoneEntry* zone) { mAssignedInsertionZone = zone; }

    void ReadSpawnAreaStates(std::istream& in);
    void WriteSpawnAreaStates(std::ostream& out) const;
    void ReadZoneStates(std::istream& in); // scripts move zones and change their purpose
    void WriteZoneStates(std::ostream& out) const;

private:
    using List = BFArray<Entry>;

    const List& GetList(SetupType type) const { return mLists[std::size_t(type)]; }
    List& GetList(SetupType type) { return mLists[std::size_t(type)]; }
    SetupFileEntry* FindEntry(SetupType type, std::int32_t veskId) const;
    void WriteList(SetupType type, const char* name, BFXMLTag& parent) const;
    static void WriteEntry(const SetupFileEntry& entry, BFXMLTag& parent, const SetupObjectLists& lists);

    std::array<List, std::size_t(SetupType::SoundObstructionZone) + 1> mLists;
    SetupFileZoneEntry* mAssignedInsertionZone = nullptr;
    std::int32_t mLastFreeId = -1;
};
