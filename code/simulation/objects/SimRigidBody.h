#pragma once

#include "code/effects/ThingLight.h"
#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "platform/physics/PhysBody.h"

class Actor;
class BFGroupNode;
class BFNodeCollision;
class BFSimRoom;

// A loose piece moved by physics: debris, a fragment or the leaf of a door. It is removed after its lifetime,
// or when it has not been visible for a while.
class SimRigidBody {
public:
    struct Start {
        const BFNodeCollision* model = nullptr; // gives shape and mass; its node is drawn
        BFSimRoom* room = nullptr;              // fallback if there is no room below the piece
        PhysTransform place;
        BFVector3 velocity;
        float usualMass = 0; // used if the model has no mass
        float restitution = 0.5f;
        float lifetime = 20, unseenLimit = 5; // in seconds
        bool isRecyclable = true;             // may be removed early to make room for another piece
        CollisionSoundRegistry::Kind sound = CollisionSoundRegistry::kSilent;
    };

    SimRigidBody() = default;
    ~SimRigidBody() { Release(); }
    SimRigidBody(const SimRigidBody&) = delete;
    SimRigidBody& operator=(const SimRigidBody&) = delete;

    bool Initialize(const Start& start); // false when the model has no shape
    void Update();
    void UpdateLighting(); // once per view
    void ApplyImpulse(const BFVector3& impulse);
    void Release();

    bool IsActive() const { return bool(mBody); }
    bool IsRecyclable() const { return mIsRecyclable; }
    float GetCreationTime() const { return mCreationTime; }
    PhysBody* GetBody() const { return mBody.Get(); }
    BFGroupNode& GetNode() const; // only while active
    Actor* GetActor() const { return mActor; }
    BFVector3 GetPosition() const;

private:
    void CreateBody(const Start& start);
    void PlaceNode();
    void FollowRooms(const BFVector3& before);
    void SetRoom(BFSimRoom* room);

    BFRef<PhysBody> mBody; // null: unused
    Actor* mActor = nullptr;
    BFSimRoom* mRoom = nullptr;
    PhysTransform mShapePlace; // in the frame of the node
    bool mIsAwake = false, mIsRecyclable = true;
    float mCreationTime = 0, mLifetime = 0;
    float mLastSeenTime = 0, mUnseenLimit = 0;
    ThingLight mLight;
};
