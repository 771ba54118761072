#pragma once

#include "common/code/core/BFColor.h"

#include <cstdint>
#include <iosfwd>
#include <vector>

// The interface's colours, read from the shell file. The upper four bits of an id select the table, the
// others the entry.
class BFColorTable {
public:
    static BFColorTable& Get();

    BFColor GetColor(std::uint16_t id) const; // white if there is no such colour
    void Read(std::istream& in);              // appends to the existing tables
    void Clear() { mTables.clear(); }

private:
    std::vector<std::vector<BFColor>> mTables;
};
