/*
 * Wraps a WoundData as a data file with an XML and a binary form. The values survive a reset, so
 * files loaded one after another into the same object build on each other and their order matters.
 */
#pragma once

#include "code/simulation/AccuracyData.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"

// How much wounds worsen a person's aim.
class CombatModelFile final : public BFDataFile, public BFPooledObject<CombatModelFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "CombatModelFile", 4, 8};
    static constexpr std::uint16_t kClassID = 153;

    CombatModelFile() : BFDataFile(2) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { mVersion = 2; } // a later file replaces only the values it names

    WoundData mWounds;

protected:
    const char* GetClassName() const override { return "CombatModelFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    // The binary fields are those of the WoundData alone, in both directions.
    void ReadFields(std::istream& in) override { mWounds.ReadBin(in); }
    void WriteFields(std::ostream& out) const override { mWounds.WriteBin(out); }
};
