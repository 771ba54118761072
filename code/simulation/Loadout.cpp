#include "code/simulation/Loadout.h"

#include "common/code/core/BFBinaryStream.h"

void Loadout::ReadBin(std::istream& in)
{
    ReadBytes(in, mSelectedWeapon);
    ReadBytes(in, mSelectedItem);
    ReadBytes(in, mHasSettings);
    for (Slot& slot : mSlots) {
        ReadBytes(in, slot.kind);
        slot.file.ReadBin(in);
        ReadBytes(in, slot.fireMode);
        ReadBytes(in, slot.magazine);
        ReadBytes(in, slot.pool);
        ReadBytes(in, slot.configuration);
        ReadBytes(in, slot.uses);
    }
}

void Loadout::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mSelectedWeapon);
    WriteBytes(out, mSelectedItem);
    WriteBytes(out, mHasSettings);
    for (const Slot& slot : mSlots) {
        WriteBytes(out, slot.kind);
        slot.file.WriteBin(out);
        WriteBytes(out, slot.fireMode);
        WriteBytes(out, slot.magazine);
        WriteBytes(out, slot.pool);
        WriteBytes(out, slot.configuration);
        WriteBytes(out, slot.uses);
    }
}
