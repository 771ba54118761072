#pragma once

#include "code/data/HandHeldItemFile.h"
#include "code/simulation/items/Item.h"
#include "common/code/core/BFQuaternion.h"

#include <optional>

// A device, or a charge or mine that stays where it is placed until it is triggered.
class HandHeldItem : public Item {
public:
    static constexpr std::uint16_t kClassID = 82;

    std::uint16_t GetClassID() const override { return kClassID; }
    void SetData(const BFRef<BFDataFile>& file) override;
    const HandHeldItemFile& GetFile() const { return static_cast<const HandHeldItemFile&>(*mFile); }
    ItemClass GetItemClass() const { return GetFile().mItemClass; }
    const char* GetDisplayName() const override { return GetFile().mName.GetText(); }
    int GetUsesLeft() const override { return mUses; }
    void SetUses(std::int32_t uses) { mUses = uses; }

    struct Spot { // where a charge or mine is placed
        BFVector3 position;
        BFQuaternion orientation;
        std::int32_t target = -1; // id of the door that it hangs on; -1: none
    };
    bool CanUse(const SimHuman& human) const override;
    void StartUse(SimHuman& human) override;
    void Place(SimHuman& human); // a charge or mine, on the floor, a wall or a door
    // Id of a placed item of this kind that the person can still set off; -1: none.
    std::int32_t FindPlacedCharge(const SimHuman& human) const;
    // Sets off what was placed. Unless it is a lock fuser, the first press only takes out the detonator.
    void Trigger(SimHuman& human);
    void Refill(const SimHuman&) override { Reset(); }
    void Reset() override { mUses = GetFile().mCount; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    std::int32_t mUses = 1;
    bool mIsArmed = false;     // the next press sets off what has been placed
    std::optional<Spot> mWall; // spot in view when its use began
};
