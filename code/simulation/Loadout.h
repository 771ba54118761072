#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

#include <array>

// A soldier's equipment: chosen on the load-out screens, stored in profiles and saved games, and sent to the
// machine that builds the inventory.
class Loadout : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 210;
    enum Kind : std::uint16_t { kFirearm = 68, kThrown = 69, kHandHeld = 82 }; // class ids of the items
    struct Slot {
        std::uint16_t kind = 0; // 0 for an empty slot
        BFString file;
        std::int32_t fireMode = 0;
        std::uint16_t magazine = 0;     // rounds
        std::uint16_t pool = 0;         // rounds
        std::int32_t configuration = 0; // index into a firearm's attachments
        std::int32_t uses = 0;          // remaining uses of an item other than a firearm
    };

    void CopyFrom(const Loadout& other) { *this = other; }

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::uint8_t mSelectedWeapon = 0; // a slot index, like mSelectedItem
    std::uint8_t mSelectedItem = 2;
    std::uint8_t mHasSettings = 0; // non-zero: also applies fire mode, rounds and uses
    std::array<Slot, 4> mSlots;    // primary weapon, secondary weapon, first item, second item
};
