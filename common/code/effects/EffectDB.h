#pragma once

#include "common/code/effects/EffectData.h"

#include <tuple>

// All definitions of effects. The data tool writes the file with the same class.
class EffectDB {
public:
    static constexpr std::uint32_t kNewestVersion = 7;
    static constexpr int kTypeCount = 83;      // surface materials
    static std::int32_t GetTypeCode(int type); // the code in files; two types share the last code
    static int FindType(std::int32_t code);    // 0 when there is none

    template <class Data> BFArray<Data>& GetAll() { return std::get<BFArray<Data>>(mTables); }
    template <class Data> const BFArray<Data>& GetAll() const { return std::get<BFArray<Data>>(mTables); }

    BaseEffectData* FindByName(const BFString& name);          // the first match, kind by kind; null if none
    BaseEffectData* FindPart(const CompositeEffectPart& part); // null if the part's definition wasn't found
    template <class Data> int FindIndexByName(const BFString& name) const // -1 when there is none
    {
        const BFArray<Data>& all = GetAll<Data>();
        const auto found = std::ranges::find(all, name, &Data::mName);
        return found == all.end() ? -1 : int(found - all.begin());
    }
    template <class Data> int FindIndexOf(const Data& definition) const
    {
        const BFArray<Data>& all = GetAll<Data>();
        const auto found =
            std::ranges::find_if(all, [&](const Data& entry) { return &entry == &definition; });
        return found == all.end() ? -1 : int(found - all.begin());
    }
    int FindCompositeForType(int type) const; // -1 when there is none

    void Clear() { *this = {}; }
    void ReadBin(std::istream& in);         // the database must be empty
    void WriteBin(std::ostream& out) const; // writes the newest version

private:
    void ReadComposites(std::istream& in);
    void Resolve(CompositeEffectPart& part) const;
    template <class Act> void ForEachSimpleTable(Act act); // all but the composites

    std::uint32_t mVersion = kNewestVersion;
    std::tuple<BFArray<SpeedEffectData>, BFArray<BillboardEffectData>, BFArray<DecalEffectData>,
               BFArray<EffectProjectionData>, BFArray<LightHaloEffectData>, BFArray<ParticleEffectData>,
               BFArray<ProjectileEffectData>, BFArray<SpeedProjectionData>, BFArray<ScaleSpeedEffectData>,
               BFArray<CompositeEffectData>>
        mTables;
};
