#pragma once

#include <cstdint>
#include <vector>

// Sequence numbers wrap around after 0xFFFE, so "before" refers to the shorter distance.
bool SeqBefore(std::uint16_t a, std::uint16_t b);
inline bool SeqAfter(std::uint16_t a, std::uint16_t b)
{
    return SeqBefore(b, a);
}
std::uint16_t SeqAdvance(std::uint16_t sequence, unsigned steps);

// Remembers which packets of a connection have arrived.
class BFKTPReceiveTracker {
public:
    static constexpr unsigned kWindow = 16; // packets that a sender may have in flight

    void Reset(std::uint16_t sequence);
    void Record(std::uint16_t sequence);
    bool IsDuplicate(std::uint16_t sequence) const;
    bool InWindow(std::uint16_t sequence) const; // false if it is further ahead than a correct sender can be
    std::uint16_t GetHighest() const { return mHighest; }
    std::vector<std::uint16_t> GetMissing() const; // ascending, below the highest, at most kWindow

private:
    std::uint16_t mHighest = 0;
    std::vector<std::uint16_t> mMissing; // the oldest first
};
