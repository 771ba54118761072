/*
 * Loads and saves the entries that assign a sound to a collision of two objects, each described by
 * weight classes and surface types. Reading keeps incomplete entries in mEntries, but both ways of
 * saving go through GetCompleteEntries, so such entries are lost when a file is saved and loaded
 * again. The tables describe single entries, while the class itself handles the list around them.
 */
#include "code/data/CollisionSoundDBFile.h"

namespace {

// Replaces only the XML form; the binary form is the one inherited from Counted.
struct SurfaceTypes : Counted<std::uint32_t> {
    static void ParseXML(const BFXMLTag& tag, BFArray<std::uint8_t>& surfaces)
    {
        for (const BFXMLTag& child : tag.Children()) {
            if (child.GetName() == "Surface") {
                BFString type;
                child.GetAttribute("type", type);
                // The cast keeps the low eight bits, so types have to lie between 0 and 255; 256
                // would become 0.
                surfaces.Append(std::uint8_t(ParseInt(type)));
            }
        }
    }
    static void WriteXML(BFXMLTag& tag, const BFArray<std::uint8_t>& surfaces)
    {
        // ParseXML doesn't read this number but goes by the Surface elements.
        tag.AddAttributeInt("count", int(surfaces.GetSize()));
        for (const std::uint8_t type : surfaces) {
            tag.AddChild(BFXMLTag::Create("Surface")).AddAttributeInt("type", type);
        }
    }
};

// Puts two direct members of the object into a nested WeightClasses element, as its attributes.
constexpr Form<CollisionSoundObject> kWeightClasses = {
    .fields{
        {"count", Into<&CollisionSoundObject::mClassCount>},
        {"classes", Into<&CollisionSoundObject::mClasses>},
    },
};

} // namespace

constinit const Form<CollisionSoundObject> CollisionSoundObject::kForm = {
    .elements{
        {"WeightClasses", Within<kWeightClasses>},
        {"SurfaceTypes", Into<&CollisionSoundObject::mSurfaces, SurfaceTypes>},
    },
};
// mScore isn't listed and so isn't stored.
constinit const Form<CollisionSoundEntry> CollisionSoundEntry::kForm = {
    .fields{
        {"collisionSoundID", Into<&CollisionSoundEntry::mCollisionSoundID>},
        {"count", Into<&CollisionSoundEntry::mTypeCount>},
        {"types", Into<&CollisionSoundEntry::mTypes>},
    },
    .elements{
        {"ObjectA", Into<&CollisionSoundEntry::mObjectA>},
        {"ObjectB", Into<&CollisionSoundEntry::mObjectB>},
    },
};

bool CollisionSoundEntry::IsComplete() const
{
    // Looks at the class count and not at the bits: an object with bits in mClasses but a count of
    // 0 is incomplete.
    const auto isComplete = [](const CollisionSoundObject& object) {
        return object.mClassCount != 0 && !object.mSurfaces.IsEmpty();
    };
    return mTypeCount != 0 && isComplete(mObjectA) && isComplete(mObjectB);
}

// Returns copies in their original order and leaves mEntries as it is, so saving doesn't change
// the loaded data.
BFShortArray<CollisionSoundEntry> CollisionSoundDBFile::GetCompleteEntries() const
{
    BFShortArray<CollisionSoundEntry> complete;
    for (const CollisionSoundEntry& entry : mEntries) {
        if (entry.IsComplete()) {
            complete.Append(entry);
        }
    }
    return complete;
}

void CollisionSoundDBFile::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& child : root.Children()) {
        if (child.GetName() == "VersionNumber") {
            mVersion = ParseFloat(child.GetValue());
        } else if (child.GetName() == "TotalNumEntries") { // drops entries read beyond this number
            // With three entries read, a number of 2 keeps the first two, 5 keeps all three and -1
            // drops them all. Ahead of the LookupEntries, where WriteXML puts it, the number finds
            // a new file's list still empty and has no effect. Clamping in 64 bits keeps a
            // negative number from turning into a huge size.
            mEntries.SetSize(
                std::uint32_t(std::clamp<std::int64_t>(ParseInt(child.GetValue()), 0, mEntries.GetSize())));
        } else if (child.GetName() == "LookupEntries") {
            for (const BFXMLTag& tag : child.Children()) {
                if (tag.GetName() == "LookupEntry") {
                    CollisionSoundEntry entry;
                    entry.mCollisionSoundID = 0; // used if the element names none
                    entry.ParseXML(tag);
                    mEntries.Append(entry);
                }
            }
        }
    }
}

void CollisionSoundDBFile::WriteXML(BFXMLTag& root) const
{
    // The number and the elements below are both taken from this one list, so they agree.
    const BFShortArray<CollisionSoundEntry> complete = GetCompleteEntries();
    root.AddChild(BFXMLTag::CreateWithValue("VersionNumber", PrintDecimals(mVersion, 6)));
    root.AddChild(BFXMLTag::CreateWithInt("TotalNumEntries", int(complete.GetSize())));
    BFXMLTag& entries = root.AddChild(BFXMLTag::Create("LookupEntries"));
    for (const CollisionSoundEntry& entry : complete) {
        entry.WriteXML(entries.AddChild(BFXMLTag::Create("LookupEntry")));
    }
}

void CollisionSoundDBFile::ReadFields(std::istream& in)
{
    Counted<std::uint32_t>::ReadBin(in, mEntries);
}

void CollisionSoundDBFile::WriteFields(std::ostream& out) const
{
    // The type of the count has to match the one in ReadFields.
    Counted<std::uint32_t>::WriteBin(out, GetCompleteEntries());
}
