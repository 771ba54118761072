#pragma once

#include <cstdint>
#include <vector>

// Finds the cheapest path between numbered places. Keeps its memory from one search to the next: each entry
// records the search that wrote it, so nothing has to be cleared.
class AStarSearch {
public:
    static constexpr std::int32_t kNone = -1;

    // expand(place, reach) calls reach(neighbour, cost of the step) for each neighbour; reach returns whether
    // this is the cheapest path to the neighbour so far. estimate(neighbour) returns the remaining cost to
    // the goal. Of equally good places, the one reached last is expanded first.
    template <class Expand, class Estimate>
    bool Find(std::int32_t start, std::int32_t goal, std::size_t placeCount, const Expand& expand,
              const Estimate& estimate)
    {
        Begin(placeCount);
        Reach(start, kNone, 0, estimate);
        for (std::int32_t place = TakeBest(); place != kNone; place = TakeBest()) {
            if (place == goal) {
                return true;
            }
            const float cost = GetCost(place);
            expand(place,
                   [&](std::int32_t next, float step) { return Reach(next, place, cost + step, estimate); });
        }
        return false;
    }

    // Valid for places on the path found, or on the path to the place being expanded.
    std::int32_t GetParent(std::int32_t place) const { return mEntries[std::size_t(place)].parent; }
    float GetCost(std::int32_t place) const { return mEntries[std::size_t(place)].cost; }
    bool IsDone(std::int32_t place) const // its best path is known; reaching it again changes nothing
    {
        const Entry& entry = mEntries[std::size_t(place)];
        return entry.search == mSearch && entry.order == 0;
    }

private:
    struct Entry {
        std::uint32_t search = 0;
        std::int32_t parent = kNone;
        float cost = 0, estimate = 0;
        std::uint32_t order = 0; // order of the newest candidate; 0 once expanded
    };
    struct Candidate {
        float sum;
        std::uint32_t order;
        std::int32_t place;
    };

    template <class Estimate>
    bool Reach(std::int32_t place, std::int32_t parent, float cost, const Estimate& estimate)
    {
        if (IsDone(place)) { // reopening a place could create a cycle of parents
            return false;
        }
        Entry& entry = mEntries[std::size_t(place)];
        const float left = estimate(place);
        if (entry.search == mSearch && cost + left >= entry.cost + entry.estimate) {
            return false;
        }
        entry = {mSearch, parent, cost, left};
        Push(place);
        return true;
    }
    void Begin(std::size_t placeCount);
    void Push(std::int32_t place);
    std::int32_t TakeBest(); // kNone when nothing is left

    std::vector<Entry> mEntries;
    std::vector<Candidate> mHeap;
    std::uint32_t mSearch = 0, mOrder = 0;
};
