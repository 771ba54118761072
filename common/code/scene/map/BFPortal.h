#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFRect.h"

class Actor;
class BFRoom;
class BFSceneCamera;

// The opening between two rooms.
class BFPortal {
public:
    void SetCorners(const std::array<BFVector3, 4>& corners); // must be in order round the opening
    const std::array<BFVector3, 4>& GetCorners() const { return mCorners; }
    const BFPlane& GetPlane() const { return mPlane; }
    const BFSphere& GetBoundingSphere() const { return mBoundingSphere; }
    BFRoom* OtherRoom(const BFRoom* room) const { return room == mRooms[0] ? mRooms[1] : mRooms[0]; }

    bool IsPointInside(const BFVector3& point) const; // the point must lie on its plane
    BFVector3 NearestPoint(const BFVector3& point) const;
    struct Contact {
        BFVector3 point; // point of the opening nearest to the sphere's centre
        float distance;
    };
    std::optional<Contact> SphereTouches(const BFSphere& sphere) const;
    bool RayHits(const BFRay& ray) const;

    // Attached actors, such as the door, are drawn while the portal is closed. Returns the actor's index.
    std::size_t AddAttachedActor(Actor& actor);
    const std::vector<Actor*>& GetAttachedActors() const { return mAttachedActors; }

    bool CameraInside(const BFSceneCamera& camera) const;                   // the eye is in the opening
    bool CameraSees(const BFSceneCamera& camera, const BFRoom* room) const; // looking out of the room
    bool ComputeScreenRect(const BFSceneCamera& camera);                    // false when out of view
    const BFRect& GetScreenRect() const { return mScreenRect; }

    BFString mName;
    std::array<BFRoom*, 2> mRooms{};   // may be the same
    BFRef<BFModelNode> mAttachedModel; // may be null
    bool mIsOpen = true;

private:
    friend class BFMapScene; // walks through portals

    void BuildEdgePlanes();
    void UpdateBoundingSphere();

    std::array<BFVector3, 4> mCorners;
    BFPlane mPlane = {{0, 0, 1}, 0};
    std::array<BFPlane, 4> mEdgePlanes; // through the edges, at right angles to the opening
    BFSphere mBoundingSphere;
    std::vector<Actor*> mAttachedActors;

    BFRect mScreenRect;
    bool mIsInView = false;      // as of mRectPass
    std::uint32_t mRectPass = 0; // last pass that computed the rectangle
    bool mIsEntered = false;     // set during the current walk; prevents loops
};
