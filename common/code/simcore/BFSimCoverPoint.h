#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>
#include <vector>

// A place from which to fight, and the directions against which it gives cover.
struct BFSimCoverPoint {
    BFVector3 mPosition;
    std::array<BFVector2, 2> mEdges; // of the arc, on the floor
    bool mIsHigh = false;            // one can stand behind it
    bool mIsOccupied = false;        // excludes it from all searches
    std::uint32_t mValue = 0;        // 1 and 2 one side is open, 3 both, 4 the top, 0 nothing

    bool IsPointInArc(const BFVector3& point) const;
    // The better one against a threat, which may be null. Null loses against anything.
    static BFSimCoverPoint* PickBetter(BFSimCoverPoint* a, BFSimCoverPoint* b, const BFVector3* threat);
};

// Both edges of an arc that faces an angle, half a turn wide at most.
std::array<BFVector2, 2> ArcFromAngle(float angle, float halfWidth);

// How one can fight from a place: a value for BFSimCoverPoint.
std::uint32_t ClassifyCover(const BFVector3& position, const std::array<BFVector2, 2>& edges, bool isLow);

// The ten best places.
class BFCoverList {
public:
    static constexpr std::size_t kMost = 10;

    void Clear() { mEntries.clear(); }
    bool Add(BFSimCoverPoint& point, float score); // false when ten are better
    std::size_t GetCount() const { return mEntries.size(); }
    BFSimCoverPoint* Get(std::size_t index) const
    {
        return index < mEntries.size() ? mEntries[index].point : nullptr;
    }
    float GetScore(std::size_t index) const { return index < mEntries.size() ? mEntries[index].score : -1; }
    void SetScore(std::size_t index, float score) { mEntries[index].score = score; }
    void Sort();

private:
    struct Entry {
        BFSimCoverPoint* point;
        float score;
    };
    std::vector<Entry> mEntries; // best first
};
