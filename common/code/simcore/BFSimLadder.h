#pragma once

#include "common/code/core/BFPlane.h"
#include "platform/physics/PhysBody.h"

// A ladder in a room. People climb it on the side that its plane faces.
struct BFSimLadder {
    BFSimLadder() = default;
    BFSimLadder(BFSimLadder&&) = default;
    BFSimLadder& operator=(BFSimLadder&&) = default;
    ~BFSimLadder();

    void SetPlace(const BFVector3& foot, const BFVector3& head, const BFVector3& outwards);
    BFVector2 GetMiddle() const { return (mEnds[0] + mEnds[1]) * 0.5f; }
    void CreateBody(); // keeps a pointer to this ladder, which must not move any more
    bool IsNear(const BFVector3& point, float radius, float height) const; // tolerance at both ends
    void ReadSHT(std::istream& in);                                        // part of the scene's cache
    void WriteSHT(std::ostream& out) const;

    std::array<BFVector2, 2> mEnds; // ends of the ladder's width, in the ground plane
    float mBottom = 0, mTop = 0;
    std::uint32_t mIndex = 0; // index in the room
    BFPlane mPlane = {{0, 0, 1}, 0};
    BFRef<PhysBody> mBody;
};
