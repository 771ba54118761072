#pragma once

#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

// The items that a soldier may carry in each of the four slots, with their chances in percent.
class WeaponSetFile final : public BFDataFile, public BFPooledObject<WeaponSetFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "WeaponSetFile", 4, 8};
    static constexpr std::uint16_t kClassID = 185;

    enum Slot { kPrimary, kSecondary, kItem1, kItem2, kSlotCount };
    struct Entry : DataRecord<Entry> {
        static const Form<Entry> kForm;

        BFString mFile;
        std::uint16_t mKind = 0; // the class id of the item: 68 firearm, 69 thrown, 82 hand-held
        std::uint8_t mChance = 100;
    };

    WeaponSetFile() : BFDataFile(2) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override;

    // Returns false and changes nothing if the draw is beyond the sum of the chances.
    bool PickRandomItem(Slot slot, BFString& fileName, std::uint16_t& kind) const;

    std::array<BFShortArray<Entry>, kSlotCount> mSlots;

protected:
    const char* GetClassName() const override { return "WeaponSetFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
};
