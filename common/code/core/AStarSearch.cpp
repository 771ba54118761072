/*
 * Keeps the candidates of a search in a heap, from which outdated ones are dropped only when they
 * surface. Push notes the newest order number in the place's entry, and TakeBest skips candidates
 * with another number.
 */
#include "common/code/core/AStarSearch.h"

#include <algorithm>

namespace {

// Standard heaps have the greatest on top, so the comparison is reversed: sum 5 comes before sum
// 6.
constexpr auto kIsWorse = [](const auto& a, const auto& b) {
    return a.sum != b.sum ? a.sum > b.sum : a.order < b.order;
};

} // namespace

void AStarSearch::Begin(std::size_t placeCount)
{
    if (++mSearch == 0) { // wrapped around: old entries would look current
        mEntries.clear();
        mSearch = 1;
    }
    mEntries.resize(std::max(mEntries.size(), placeCount));
    mHeap.clear();
    mOrder = 0;
}

void AStarSearch::Push(std::int32_t place)
{
    Entry& entry = mEntries[std::size_t(place)];
    // Incremented first because 0 marks an expanded place.
    entry.order = ++mOrder;
    mHeap.push_back({entry.cost + entry.estimate, entry.order, place});
    std::ranges::push_heap(mHeap, kIsWorse);
}

std::int32_t AStarSearch::TakeBest()
{
    while (!mHeap.empty()) {
        std::ranges::pop_heap(mHeap, kIsWorse);
        const Candidate best = mHeap.back();
        mHeap.pop_back();
        Entry& entry = mEntries[std::size_t(best.place)];
        if (entry.order == best.order) { // no cheaper path has been found since
            entry.order = 0;
            return best.place;
        }
    }
    return kNone;
}
