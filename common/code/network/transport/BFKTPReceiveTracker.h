#pragma once

#include <cstdint>
#include <vector>

// Sequence numbers run from 0 to 0xFFFE and then start again, so "before" means the shorter way round.
bool SeqBefore(std::uint16_t a, std::uint16_t b);
inline bool SeqAfter(std::uint16_t a, std::uint16_t b)
{
    return SeqBefore(b, a);
}
std::uint16_t SeqAdvance(std::uint16_t sequence, unsigned steps);

// Remembers which packets of a connection have arrived.
class BFKTPReceiveTracker {
public:
    static constexpr unsigned kWindow = 16; // packets that a sender may have under way

    void Reset(std::uint16_t sequence);
    void Record(std::uint16_t sequence);
    bool IsDuplicate(std::uint16_t sequence) const;
    bool InWindow(std::uint16_t sequence) const; // false for what no honest sender sends yet
    std::uint16_t GetHighest() const { return mHighest; }
    std::vector<std::uint16_t> GetMissing() const; // below the highest, ascending, at most a window full

private:
    std::uint16_t mHighest = 0;
    std::vector<std::uint16_t> mMissing; // the oldest first
};
