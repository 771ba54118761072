#pragma once

#include "code/simulation/senses/SoundPath.h"
#include "common/code/core/AStarSearch.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class BFSimScene;

// The paths of sounds between all pairs of rooms. A path is searched for when it is first needed, and again
// after one of its openings has changed.
class RoomPairTable {
public:
    static constexpr std::size_t kLongestPath = 12; // rooms; nothing is audible beyond

    explicit RoomPairTable(const BFSimScene& scene);

    // Includes both ends; empty if there is no path or it is too long.
    std::span<const std::uint16_t> FindPath(const BFSimRoom& from, const BFSimRoom& to);
    SoundPath WalkPath(std::span<const std::uint16_t> rooms, const SoundPlace& source,
                       const BFVector3& listener) const;
    int GetPortalCostByPortal(const BFSimPortal& portal) const; // cached when the opening last changed
    void OnPortalStateChanged(const BFSimPortal& portal);
    std::size_t CountPortals(const BFSimRoom& from, const BFSimRoom& to) const; // directly between them

private:
    struct Pair {
        std::array<std::uint16_t, kLongestPath> mRooms;
        std::uint8_t mCount = 0;
        bool mIsKnown = false;
        bool mIsTooLong = false; // its rooms aren't stored, so any opening may shorten it
    };
    Pair& GetPair(std::size_t from, std::size_t to) { return mPairs[from * mRoomCount + to]; }
    void ComputePath(std::uint16_t from, std::uint16_t to);
    const BFSimPortal* ChooseBestPath(const BFSimRoom& room, const BFSimRoom& next, const BFVector3& from,
                                      const BFVector3& to) const; // the opening with the least loss

    const BFSimScene& mScene;
    std::size_t mRoomCount;
    std::vector<Pair> mPairs;
    std::vector<int> mPortalCosts; // indexed by opening
    AStarSearch mSearch;
};
