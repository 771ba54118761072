#pragma once

#include "common/code/core/BFShortArray.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

// The items that a human is given, so that every machine builds the same inventory.
class InventoryContents : public BFStreamable {
public:
    struct Entry {
        std::uint8_t slot = 0; // primary weapon, secondary weapon, first item, second item
        BFString file;
        std::uint16_t kind = 0;         // the class id of the item
        std::int32_t configuration = 0; // of a firearm's attachments
    };

    std::uint16_t GetClassID() const override { return 221; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFShortArray<Entry> mEntries;
};
