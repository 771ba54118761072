#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>
#include <vector>

// A cover position, and the arc of directions against which it protects.
struct BFSimCoverPoint {
    BFVector3 mPosition;
    std::array<BFVector2, 2> mEdges; // edges of the arc, in the ground plane
    bool mIsHigh = false;            // covers a standing person
    bool mIsOccupied = false;        // excludes it from all searches
    std::uint32_t mValue = 0;        // sides open for firing: 1 or 2 one side, 3 both, 4 the top, 0 none

    bool IsPointInArc(const BFVector3& point) const;
    // Returns the point that protects better against the threat. Each argument may be null.
    static BFSimCoverPoint* PickBetter(BFSimCoverPoint* a, BFSimCoverPoint* b, const BFVector3* threat);
};

// Both edges of an arc round an angle. The half width is limited to half a turn.
std::array<BFVector2, 2> ArcFromAngle(float angle, float halfWidth);

// Determines the sides on which a person at this position can fire, as a BFSimCoverPoint::mValue.
std::uint32_t ClassifyCover(const BFVector3& position, const std::array<BFVector2, 2>& edges, bool isLow);

// The ten best cover points.
class BFCoverList {
public:
    static constexpr std::size_t kMost = 10;

    void Clear() { mEntries.clear(); }
    bool Add(BFSimCoverPoint& point, float score); // false if ten are better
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
