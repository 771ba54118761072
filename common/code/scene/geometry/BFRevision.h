#pragma once

#include <cstdint>

// Marks a state of some data. Whoever copies the data keeps the number too, and sees by it when they have
// changed.
class BFRevision {
public:
    void MarkChanged() { mNumber = ++sLast; }
    std::uint32_t GetNumber() const { return mNumber; } // never 0

private:
    inline static std::uint32_t sLast = 0;
    std::uint32_t mNumber = ++sLast;
};
