#include "code/simulation/InventoryContents.h"

#include "common/code/core/BFBinaryStream.h"

#include <cassert>

void InventoryContents::ReadBin(std::istream& in)
{
    mEntries.SetSize(ReadBytes<std::uint8_t>(in));
    for (Entry& entry : mEntries) {
        ReadBytes(in, entry.slot);
        entry.file.ReadBin(in);
        ReadBytes(in, entry.kind);
        ReadBytes(in, entry.configuration);
    }
    if (!in) {
        mEntries.SetSize(0); // discards a truncated inventory
    }
}

void InventoryContents::WriteBin(std::ostream& out) const
{
    assert(mEntries.GetSize() < 256);
    WriteBytes(out, std::uint8_t(mEntries.GetSize()));
    for (const Entry& entry : mEntries) {
        WriteBytes(out, entry.slot);
        entry.file.WriteBin(out);
        WriteBytes(out, entry.kind);
        WriteBytes(out, entry.configuration);
    }
}
