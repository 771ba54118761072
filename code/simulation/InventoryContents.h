#pragma once

#include "common/code/core/BFShortArray.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

// The items given to a human, sent so that every machine builds the same inventory.
class InventoryContents : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 221;
    struct Entry {
        std::uint8_t slot = 0; // primary weapon, secondary weapon, first item, second item
        BFString file;
        std::uint16_t kind = 0;         // class id of the item
        std::int32_t configuration = 0; // index into a firearm's attachments
    };

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFShortArray<Entry> mEntries;
};
