#pragma once

#include <cstdint>

// Version number of some data. Keep it together with a copy of the data to detect later changes.
class BFRevision {
public:
    void MarkChanged() { mNumber = ++sLast; }
    std::uint32_t GetNumber() const { return mNumber; } // never 0

private:
    inline static std::uint32_t sLast = 0;
    std::uint32_t mNumber = ++sLast;
};
