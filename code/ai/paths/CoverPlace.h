#pragma once

#include "common/code/simcore/BFSimRoom.h"

#include <limits>

// A cover point and the room that lists it.
struct CoverPlace {
    CoverPlace() = default;
    CoverPlace(BFSimRoom* room, BFSimCoverPoint* point) : mRoom(room), mPoint(point) {}
    CoverPlace(const BFSimRoom::FoundCover& found) : mRoom(found.room), mPoint(found.point) {}
    static CoverPlace FindNearest(BFSimRoom* room, const BFVector3& point); // a free one at the same height
    // Returns the free cover point with the lowest score. Points that score kUnfit are never chosen.
    static constexpr float kUnfit = std::numeric_limits<float>::infinity();
    template <class Score> static CoverPlace Choose(BFSimRoom* room, const Score& score)
    {
        CoverPlace best;
        float least = kUnfit;
        for (std::size_t i = 0; BFSimCoverPoint* const point = room ? room->GetCoverPoint(i) : nullptr; ++i) {
            const float value = point->mIsOccupied ? kUnfit : score(*point);
            if (value < least) {
                best = {room, point};
                least = value;
            }
        }
        return best;
    }

    explicit operator bool() const { return mRoom && mPoint; }
    friend bool operator==(const CoverPlace&, const CoverPlace&) = default;
    std::int32_t GetIndex() const; // within the room
    BFVector3 GetFacing() const;   // direction that it protects from; horizontal
    float GetHalfWidth() const;    // half the protected arc, in radians

    BFSimRoom* mRoom = nullptr;
    BFSimCoverPoint* mPoint = nullptr;
};
