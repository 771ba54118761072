#pragma once

#include "common/code/core/BFColor.h"

#include <cstdint>
#include <iosfwd>
#include <vector>

// The colours of the interface, as the shell file gives them. An id has the table in its upper four bits and
// the entry in the others.
class BFColorTable {
public:
    static BFColorTable& Get();

    BFColor GetColor(std::uint16_t id) const; // white when there is no such colour
    void Read(std::istream& in);              // adds tables behind those that are there
    void Clear() { mTables.clear(); }

private:
    std::vector<std::vector<BFColor>> mTables;
};
