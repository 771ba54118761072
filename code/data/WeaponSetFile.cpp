/*
 * Keeps the lists of items for a soldier's slots, converts them to and from XML and binary
 * streams, and draws a random item from a slot. In XML, an element's name gives the slot and a
 * nested element's name gives the kind of item; the two tables below translate these names in both
 * directions. Binary streams have no names and rely on the order of the slots and fields.
 */
#include "code/data/WeaponSetFile.h"

#include "code/data/Chance.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ProjectileItem.h"

namespace {

// The order must match the enum Slot, because an index found here is used as the slot.
constexpr const char* kSlotNames[] = {"Primary", "Secondary", "Item1", "Item2"};

// Weapons may stand only in the primary and secondary slots, the other kinds only in the item
// slots.
constexpr struct ItemKind {
    const char* element;
    std::uint16_t kind;
    bool isWeapon;
} kItemKinds[] = {{"Firearm", Firearm::kClassID, true},
                  {"ThrownItem", ProjectileItem::kClassID, false},
                  {"HandHeldItem", HandHeldItem::kClassID, false}};

struct Percent : ByType {
    static void Parse(const BFString& text, std::uint8_t& chance)
    {
        // The limits apply before the number is narrowed: 300 becomes 100, whereas eight bits
        // alone would make it 44.
        chance = std::uint8_t(std::clamp<std::int64_t>(ParseInt(text), 0, 100));
    }
};

} // namespace

// The kind has no XML attribute because the element's name carries it. The binary form has to
// store it.
constinit const Form<WeaponSetFile::Entry> WeaponSetFile::Entry::kForm = {
    .fields{
        {"file", Into<&Entry::mFile, FilePath>},
        {"chance", Into<&Entry::mChance, Percent>},
    },
    .binary{Into<&Entry::mFile>, Into<&Entry::mChance>, Into<&Entry::mKind>},
};

void WeaponSetFile::ResetToDefaults()
{
    mVersion = 2;
    for (auto& slot : mSlots) {
        slot.SetSize(0);
    }
}

bool WeaponSetFile::PickRandomItem(Slot slot, BFString& fileName, std::uint16_t& kind) const
{
    // With chances of 30 and 50, draws up to 30 give the first entry, 31 to 80 the second, and 81
    // to 100 none.
    const auto entry = FindByDraw(mSlots[slot], &Entry::mChance, BFRandom::GetShared().GetIntInRange(1, 100));
    if (entry == mSlots[slot].end()) {
        return false;
    }
    kind = entry->mKind;
    fileName = GetDataFileKey(entry->mFile);
    return true;
}

void WeaponSetFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (child.GetName() == "VersionNumber") {
            mVersion = ParseFloat(child.GetValue());
        }
        // An unknown name gives the index 4, which equals kSlotCount. VersionNumber also ends up
        // there and is skipped.
        const auto slot = std::ranges::find(kSlotNames, child.GetName().View()) - kSlotNames;
        if (slot == kSlotCount) {
            continue;
        }
        for (const BFXMLTag& item : child.Children()) {
            const auto* const kind = std::ranges::find(kItemKinds, item.GetName().View(), &ItemKind::element);
            // A firearm under Item1 or a thrown item under Primary is dropped, as is an unknown
            // element.
            if (kind != std::end(kItemKinds) && kind->isWeapon == (slot <= kSecondary)) {
                Entry entry;
                entry.mKind = kind->kind;
                entry.ParseXML(item);
                mSlots[std::size_t(slot)].Append(entry);
            }
        }
    }
}

void WeaponSetFile::WriteXML(BFXMLTag& root) const
{
    root.AddChild(BFXMLTag::CreateWithValue("VersionNumber", PrintDecimals(mVersion, 6)));
    for (std::size_t slot = 0; slot < kSlotCount; ++slot) {
        BFXMLTag& tag = root.AddChild(BFXMLTag::Create(kSlotNames[slot]));
        for (const Entry& entry : mSlots[slot]) {
            const auto* const kind = std::ranges::find(kItemKinds, entry.mKind, &ItemKind::kind);
            // A kind without an element name can't be expressed in XML, so its entry is left out.
            if (kind != std::end(kItemKinds)) {
                entry.WriteXML(tag.AddChild(BFXMLTag::Create(kind->element)));
            }
        }
    }
}

void WeaponSetFile::ReadFields(std::istream& in)
{
    // Slots have no labels in the stream, so the order and the 16-bit counts must match
    // WriteFields.
    for (auto& slot : mSlots) {
        Counted<std::uint16_t>::ReadBin(in, slot);
    }
}

void WeaponSetFile::WriteFields(std::ostream& out) const
{
    for (const auto& slot : mSlots) {
        Counted<std::uint16_t>::WriteBin(out, slot);
    }
}
