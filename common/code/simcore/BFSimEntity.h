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

// What the engine asks of any object of the simulated world, so that it need not know its class.
class BFSimEntity {
public:
    explicit BFSimEntity(const BFString& name = {});
    virtual ~BFSimEntity();
    BFSimEntity(const BFSimEntity&) = delete;
    BFSimEntity& operator=(const BFSimEntity&) = delete;

    // Where its node stands in the world, as of the last InvalidateTransform.
    virtual BFVector3 GetPosition() const { return GetPlace().position; }
    virtual BFQuaternion GetOrientation() const;
    const BFTransform& GetPlace() const;
    void InvalidateTransform(); // the node has moved: its children follow

    BFSimRoom* GetRoom() const { return mRoom; }
    std::uint16_t GetRoomID() const;       // 0xFFFF: it is in none
    virtual void SetRoom(BFSimRoom* room); // null: it leaves its room
    void AttachChild(BFSimEntity& child);  // which moves with it
    void RemoveChild(BFSimEntity& child);
    const std::vector<BFSimEntity*>& GetChildren() const { return mChildren; }
    const std::vector<BFSimEntity*>& GetParents() const { return mParents; }

    virtual void WorldToPart(std::uint32_t part, BFVector3& point, BFVector3& direction) const;
    virtual void PartToWorld(std::uint32_t part, BFVector3& point, BFVector3& direction) const;
    virtual std::uint32_t DescribeHit(const PhysHit&) const { return 0; } // the part that a ray met
    virtual bool EnterPortal(BFSimPortal&)
    {
        return false;
    } // an opening was touched; true: tell when it ends
    virtual void LeavePortal(BFSimPortal&) {}

    BFString mName;
    Actor* mActor = nullptr;    // as which the map draws it
    BFRef<BFXformObject> mNode; // its model
    BFBox mBox;
    bool mIsPlacedByOwner = false; // somebody else moves its actor between rooms

    // The one to whom a body or phantom belongs; null for the map itself.
    static BFSimEntity* GetOwner(const PhysCollidable& object);
    void Own(PhysCollidable& object);

private:
    BFTransform ComputePlace() const;

    BFSimRoom* mRoom = nullptr;
    std::vector<BFSimEntity*> mChildren, mParents;
    mutable BFTransform mPlace;
    mutable bool mIsPlaceKnown = false;
};
