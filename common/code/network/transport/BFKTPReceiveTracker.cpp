/*
 * Tracks arrivals as the highest number seen plus a list of the gaps below it. InWindow and
 * IsDuplicate are to be asked before Record, which itself accepts any number and lists each one it
 * skips.
 */
#include "common/code/network/transport/BFKTPReceiveTracker.h"

#include <algorithm>

namespace {

constexpr unsigned kSequences = 0xFFFF;

// Packets behind a gap wait in memory until the missing one arrives. This limits how many can pile up.
constexpr unsigned kMostBehindGap = 2 * BFKTPReceiveTracker::kWindow;

} // namespace

bool SeqBefore(std::uint16_t a, std::uint16_t b)
{
    const bool isNear = (a < b ? b - a : a - b) <= 0x8000;
    // 0xFFF0 and 5 are 0xFFEB apart, so the larger one comes first. At exactly 0x8000 the plain
    // comparison decides.
    return isNear ? a < b : a >= 0x8000 && b < 0x8000;
}

std::uint16_t SeqAdvance(std::uint16_t sequence, unsigned steps)
{
    return std::uint16_t((sequence + steps) % kSequences);
}

void BFKTPReceiveTracker::Reset(std::uint16_t sequence)
{
    mHighest = sequence;
    mMissing.clear();
}

void BFKTPReceiveTracker::Record(std::uint16_t sequence)
{
    if (!SeqAfter(sequence, mHighest)) {
        // A late packet closes its gap; for a duplicate nothing is found.
        std::erase(mMissing, sequence);
        return;
    }
    // Without the modulo, 0xFFFF would never be reached and the loop wouldn't end.
    while ((mHighest = SeqAdvance(mHighest, 1)) != sequence % kSequences) {
        mMissing.push_back(mHighest);
    }
}

bool BFKTPReceiveTracker::IsDuplicate(std::uint16_t sequence) const
{
    return !SeqAfter(sequence, mHighest) && std::ranges::find(mMissing, sequence) == mMissing.end();
}

bool BFKTPReceiveTracker::InWindow(std::uint16_t sequence) const
{
    if (!SeqAfter(sequence, mHighest)) {
        return true;
    }
    const auto countSteps = [sequence](std::uint16_t from) {
        return (sequence + kSequences - from) % kSequences;
    };
    const unsigned steps = countSteps(mHighest);
    // Accepting the packet adds steps - 1 gaps, so they count towards the limit in advance.
    return steps <= kWindow && mMissing.size() + steps - 1 <= kWindow &&
           (mMissing.empty() || countSteps(mMissing.front()) <= kMostBehindGap);
}

std::vector<std::uint16_t> BFKTPReceiveTracker::GetMissing() const
{
    // The oldest are picked before sorting, because sorting by value puts 0 ahead of 0xFFFE.
    std::vector<std::uint16_t> missing(
        mMissing.begin(), mMissing.begin() + std::min<std::ptrdiff_t>(std::ssize(mMissing), kWindow));
    std::ranges::sort(missing);
    return missing;
}
