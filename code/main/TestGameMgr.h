#pragma once

#include "common/code/framework/BFRunnable.h"

#include <istream>
#include <ostream>

// For tests: a game manager whose saved state is a single byte.
class TestGameMgr : public BFRunnable {
public:
    std::uint16_t GetClassID() const override { return 23; }
    void ReadBin(std::istream& in) override { value = char(in.get()); }
    void WriteBin(std::ostream& out) const override { out << value; }
    char value = 'x';

protected:
    int InitHandlers() override { return 0; }
};
