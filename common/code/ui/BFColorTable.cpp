/*
 * Holds the colour tables in one shared object, which Read extends from a stream and GetColor
 * searches by packed id.
 */
#include "common/code/ui/BFColorTable.h"

#include "common/code/core/BFBinaryStream.h"

BFColorTable& BFColorTable::Get()
{
    static BFColorTable table;
    return table;
}

BFColor BFColorTable::GetColor(std::uint16_t id) const
{
    // Id 0x2005 selects entry 5 of table 2.
    const std::size_t table = id >> 12, entry = id & 0xFFF;
    return table < mTables.size() && entry < mTables[table].size() ? mTables[table][entry] : BFColor();
}

void BFColorTable::Read(std::istream& in)
{
    for (auto count = ReadBytes<std::uint16_t>(in); in && count > 0; --count) {
        std::vector<BFColor>& table = mTables.emplace_back(ReadBytes<std::uint16_t>(in));
        ReadItems(in, std::span(table));
    }
}
