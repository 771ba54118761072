#pragma once

#include "common/code/scene/BFModelNode.h"

class BFRoom;

// The opening between two rooms.
class BFPortal {
public:
    void SetCorners(const std::array<BFVector3, 4>& corners); // in order round the opening
    const std::array<BFVector3, 4>& GetCorners() const { return mCorners; }
    const BFPlane& GetPlane() const { return mPlane; }
    const std::array<BFPlane, 4>& GetEdgePlanes() const { return mEdgePlanes; } // they stand on the opening
    const BFSphere& GetBoundingSphere() const { return mBoundingSphere; }
    BFRoom* OtherRoom(const BFRoom* room) const { return room == mRooms[0] ? mRooms[1] : mRooms[0]; }

    BFString mName;
    std::array<BFRoom*, 2> mRooms{};   // may be the same
    BFRef<BFModelNode> mAttachedModel; // or null

private:
    void BuildEdgePlanes();
    void UpdateBoundingSphere();

    std::array<BFVector3, 4> mCorners;
    BFPlane mPlane = {{0, 0, 1}, 0};
    std::array<BFPlane, 4> mEdgePlanes;
    BFSphere mBoundingSphere;
};
