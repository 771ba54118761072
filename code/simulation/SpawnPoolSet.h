#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/records/DataRecord.h"

// People that a mission creates in advance, for later use.
struct SpawnPool : DataRecord<SpawnPool> {
    static const Form<SpawnPool> kForm;

    BFString mName = "<unnamed>";
    BFString mModelFile, mGameFile, mWeaponFile;
    std::uint8_t mSize = 1;
};

class SpawnPoolSet {
public:
    void ParseXML(const BFXMLTag& tag);
    void WriteXML(BFXMLTag& tag) const;
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

    void Add(const SpawnPool& pool); // replaces any pool of the same name
    void Clear() { mPools.SetSize(0); }
    const SpawnPool* FindSpawnPool(std::string_view name) const; // null if there is none
    const BFArray<SpawnPool>& GetPools() const { return mPools; }

private:
    BFArray<SpawnPool> mPools;
};
