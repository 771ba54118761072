#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <vector>

class Actor;
class PhysCollidable;
class BFSimPortal;
class BFSimRoom;
class BFXformObject;
struct PhysHit;

// Base class of all objects in the simulated world.
class BFSimEntity {
public:
    explicit BFSimEntity(const BFString& name = {});
    virtual ~BFSimEntity();
    BFSimEntity(const BFSimEntity&) = delete;
    BFSimEntity& operator=(const BFSimEntity&) = delete;

    // The world transform of its node, cached until InvalidateTransform.
    virtual BFVector3 GetPosition() const { return GetPlace().position; }
    virtual BFQuaternion GetOrientation() const;
    const BFTransform& GetPlace() const;
    void InvalidateTransform(); // call after moving the node; includes its children

    BFSimRoom* GetRoom() const { return mRoom; }
    std::uint16_t GetRoomID() const;       // 0xFFFF: none
    virtual void SetRoom(BFSimRoom* room); // null removes it from its room
    void AttachChild(BFSimEntity& child);  // the child's transform depends on this entity's
    void RemoveChild(BFSimEntity& child);
    const std::vector<BFSimEntity*>& GetChildren() const { return mChildren; }
    const std::vector<BFSimEntity*>& GetParents() const { return mParents; }

    virtual void WorldToPart(std::uint32_t part, BFVector3& point, BFVector3& direction) const;
    virtual void PartToWorld(std::uint32_t part, BFVector3& point, BFVector3& direction) const;
    virtual std::uint32_t DescribeHit(const PhysHit&) const { return 0; } // the part that a ray hit
    virtual bool EnterPortal(BFSimPortal&) { return false; }              // true: LeavePortal must follow
    virtual void LeavePortal(BFSimPortal&) {}

    BFString mName;
    Actor* mActor = nullptr;    // the entity's drawn counterpart
    BFRef<BFXformObject> mNode; // the entity's model
    BFBox mBox;
    bool mIsPlacedByOwner = false; // its actor is managed by other code

    // The owner of a body or phantom; null if it belongs to the map itself.
    static BFSimEntity* GetOwner(const PhysCollidable& object);
    void Own(PhysCollidable& object);

private:
    BFTransform ComputePlace() const;

    BFSimRoom* mRoom = nullptr;
    std::vector<BFSimEntity*> mChildren, mParents;
    mutable BFTransform mPlace;
    mutable bool mIsPlaceKnown = false;
};
