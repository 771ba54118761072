/*
 * Keeps the effect definitions in one table per kind and moves them between memory and a binary
 * file. ReadBin checks the version, fills the simple tables and then reads the composites, whose
 * parts are looked up by name in the tables just filled, so this order matters. WriteBin produces
 * the same layout. Parts refer to definitions by kind and index, so removing or reordering
 * definitions after reading makes them point elsewhere.
 */
#include "common/code/effects/EffectDB.h"

#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"

namespace {

// Indexed by surface material. Types 75 and 82 both have code 85, so FindType(85) gives 75; type
// 22 becomes 56 and turns back into 22.
constexpr std::array<std::int32_t, EffectDB::kTypeCount> kTypeCodes = {
    -1, 35, 36, 37, 38, 39, 12, 40, 41, 15, 42, 31, 43, 11, 34, 44, 45, 46, 47, 48, 49,
    3,  56, 57, 58, 59, 60, 25, 61, 2,  62, 63, 64, 65, 66, 51, 52, 53, 54, 55, 67, 1,
    68, 69, 10, 4,  23, 5,  70, 71, 20, 19, 16, 6,  22, 21, 72, 17, 18, 73, 74, 75, 0,
    76, 8,  9,  77, 78, 29, 79, 80, 81, 82, 83, 84, 85, 32, 33, 28, 27, 26, 30, 85};

// A name and two counts of four bytes each. The simple records are longer, so it serves as their
// lower bound too.
constexpr std::uint32_t kSmallestRecord = 12; // an empty composite
constexpr std::uint32_t kSmallestPart = 16;
constexpr std::uint32_t kFirstWithComposites = 4;

// Leaves the part untouched on a miss, so that Resolve can go on to the next kind.
template <class Data> bool Find(const EffectDB& database, CompositeEffectPart& part)
{
    const int index = database.FindIndexByName<Data>(part.mName);
    if (index >= 0) {
        part.mKind = Data().mKind;
        part.mIndex = std::uint32_t(index);
    }
    return index >= 0;
}

} // namespace

std::int32_t EffectDB::GetTypeCode(int type)
{
    // Used as an index without a check, so type must be from 0 to 82.
    return kTypeCodes[std::size_t(type)];
}

int EffectDB::FindType(std::int32_t code)
{
    const auto found = std::ranges::find(kTypeCodes, code);
    return found == kTypeCodes.end() ? 0 : int(found - kTypeCodes.begin());
}

BaseEffectData* EffectDB::FindByName(const BFString& name)
{
    BaseEffectData* found = nullptr;
    // Each miss sets found back to null, but the fold below stops at the first hit, so a later
    // table can't overwrite it.
    const auto search = [&](auto& table) {
        const auto place = std::ranges::find(table, name, &BaseEffectData::mName);
        found = place == table.end() ? nullptr : &*place;
        return found != nullptr;
    };
    std::apply([&](auto&... tables) { (search(tables) || ...); }, mTables);
    return found;
}

BaseEffectData* EffectDB::FindPart(const CompositeEffectPart& part)
{
    switch (part.mKind) {
    case EffectDataKind::Billboard:
        return &GetAll<BillboardEffectData>()[part.mIndex];
    case EffectDataKind::Decal:
        return &GetAll<DecalEffectData>()[part.mIndex];
    case EffectDataKind::LightHalo:
        return &GetAll<LightHaloEffectData>()[part.mIndex];
    case EffectDataKind::Particle:
        return &GetAll<ParticleEffectData>()[part.mIndex];
    default:
        return nullptr;
    }
}

int EffectDB::FindCompositeForType(int type) const
{
    const BFArray<CompositeEffectData>& all = GetAll<CompositeEffectData>();
    const auto found = std::ranges::find_if(
        all, [type](const CompositeEffectData& composite) { return composite.mTypes.Find(type) >= 0; });
    return found == all.end() ? -1 : int(found - all.begin());
}

// Visits the tables in the order of mTables, which is thus part of the file format: moving a table
// there changes what ReadBin expects.
template <class Act> void EffectDB::ForEachSimpleTable(Act act)
{
    std::apply(
        [&](auto&... tables) {
            const auto one = [&](auto& table) {
                using Data = typename std::remove_reference_t<decltype(table)>::value_type;
                // Composites have no ListFields, so act must not even be compiled for them.
                if constexpr (!std::is_same_v<Data, CompositeEffectData>) {
                    act(table);
                }
            };
            (one(tables), ...);
        },
        mTables);
}

void EffectDB::ReadBin(std::istream& in)
{
    ReadBytes(in, mVersion);
    if (!in || mVersion == 0 || mVersion > kNewestVersion) {
        BFErrorRecord("EffectDB::ReadBin") << "Unknown version " << mVersion << '\n';
        return in.setstate(std::ios::failbit);
    }
    ForEachSimpleTable([&](auto& table) {
        // Emptying the table first gives fresh definitions, whose defaults remain for fields that
        // the version lacks. A count of 0 leaves the table as it is.
        if (const std::uint32_t count = ReadCount(in, kSmallestRecord); count > 0) {
            table.SetSize(0);
            table.SetSize(count);
        }
        BFBinaryExchange stream(in);
        for (auto& definition : table) {
            definition.ListFields(stream, mVersion);
        }
    });
    if (mVersion >= kFirstWithComposites) {
        ReadComposites(in);
    }
}

void EffectDB::ReadComposites(std::istream& in)
{
    BFArray<CompositeEffectData>& composites = GetAll<CompositeEffectData>();
    composites.SetSize(ReadCount(in, kSmallestRecord));
    for (CompositeEffectData& composite : composites) {
        composite.mName.ReadBin(in);
        composite.mTypes.SetSize(ReadCount(in, sizeof(std::int32_t)));
        ReadItems(in, std::span(composite.mTypes.Items()));
        composite.mParts.SetSize(ReadCount(in, kSmallestPart));
        for (CompositeEffectPart& part : composite.mParts) {
            part.mName.ReadBin(in);
            ReadBytes(in, part.mOffset);
            // Files hold only the name and offset of a part; kind and index are worked out anew
            // here.
            Resolve(part);
        }
    }
}

// The first kind with the name wins: if a billboard and a particle are both called smoke, the part
// gets the billboard. Without a match the kind stays None and FindPart returns null.
void EffectDB::Resolve(CompositeEffectPart& part) const
{
    static_cast<void>(Find<BillboardEffectData>(*this, part) || Find<DecalEffectData>(*this, part) ||
                      Find<LightHaloEffectData>(*this, part) || Find<ParticleEffectData>(*this, part));
}

void EffectDB::WriteBin(std::ostream& out) const
{
    WriteBytes(out, kNewestVersion);
    EffectDB copy = *this; // ListFields is not const
    // With an output stream the same ListFields writes, so both directions share one field order.
    copy.ForEachSimpleTable([&](auto& table) {
        WriteBytes(out, table.GetSize());
        BFBinaryExchange stream(out);
        for (auto& definition : table) {
            definition.ListFields(stream, kNewestVersion);
        }
    });
    const BFArray<CompositeEffectData>& composites = GetAll<CompositeEffectData>();
    WriteBytes(out, composites.GetSize());
    for (const CompositeEffectData& composite : composites) {
        composite.mName.WriteBin(out);
        WriteBytes(out, composite.mTypes.GetSize());
        for (const std::int32_t type : composite.mTypes) {
            WriteBytes(out, type);
        }
        WriteBytes(out, composite.mParts.GetSize());
        for (const CompositeEffectPart& part : composite.mParts) {
            part.mName.WriteBin(out);
            WriteBytes(out, part.mOffset);
        }
    }
}
