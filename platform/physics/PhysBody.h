#pragma once

#include "common/code/core/BFMatrix3.h"
#include "platform/physics/PhysCollidable.h"
#include "platform/physics/PhysHit.h"

#include <array>

class PhysBody;

enum class PhysMotion : std::uint8_t {
    Unset = 0,
    SphereInertia = 2,
    BoxInertia = 4,
    Keyframed = 6,
    Fixed = 7
};

// How still a body must be to fall asleep. A radius below 0, as of projectiles, counts as 0.
struct PhysDeactivator {
    float radiusSquared = 0.01f, fastMove = 0.01f, fastTurn = 0.005f, slowMove = 0.1f, slowTurn = 0.2f;
};

struct PhysBodyInfo { // negative mass and inertia: taken from the shape
    std::uint32_t filterWord = 0x80000000;
    PhysShape* shape = nullptr;
    BFVector3 position;
    BFQuaternion rotation;
    BFVector3 linearVelocity, angularVelocity, centreOfMass;
    BFMatrix3 inertia = {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    float mass = -1, linearDamping = 0, angularDamping = 0.05f;
    float friction = 0.5f, restitution = 0.4f;
    PhysMotion motion = PhysMotion::Unset;
    std::uint8_t deactivator = 2;
    std::uint16_t contactProcessDelay = 0xFFFF; // 0: processed events every step; can be set later
};

struct PhysContact {
    std::array<PhysBody*, 2> body;
    std::array<PhysHit, 2> side;
    BFVector3 point, normal;
    float distance, closingSpeed;
    std::span<const BFVector3> pairPoints;
    bool rejected; // set it: no response
};

class PhysContactListener {
public:
    virtual ~PhysContactListener() = default;
    virtual void OnContactAdded(PhysContact&) {}
    virtual void OnContactProcessed(PhysContact&) {}
};

class PhysBodyListener {
public:
    virtual ~PhysBodyListener() = default;
    virtual void OnBodyRemoved(PhysBody& body) = 0; // from its world, or when it ends without one
};

// A solid thing: fixed, moved by the game, or by the physics.
class PhysBody : public PhysCollidable {
public:
    explicit PhysBody(const PhysBodyInfo& info);
    ~PhysBody() override;

    PhysMotion GetMotion() const;
    void SetMotion(PhysMotion motion);
    void SetTransform(const PhysTransform& at);

    BFVector3 GetLinearVelocity() const;
    BFVector3 GetAngularVelocity() const;
    BFVector3 GetPointVelocity(const BFVector3& point) const;
    void SetLinearVelocity(const BFVector3& velocity);
    void SetAngularVelocity(const BFVector3& velocity);
    void SetMaxAngularSpeed(float speed);
    void ApplyImpulse(const BFVector3& impulse);
    void ApplyPointImpulse(const BFVector3& impulse, const BFVector3& point);
    void AddForce(const BFVector3& force);

    float GetInverseMass() const;
    BFVector3 GetCentreOfMass() const;
    void SetContactProcessDelay(std::uint16_t steps);
    void Activate();
    void Deactivate();
    bool IsActive() const;
    void SetDeactivator(int kind, const PhysDeactivator& values); // 1 never sleeps, 2 by place
    void SetFastMotion(float maxSpeed, float sweepRadius);        // swept against moving bodies too

    void AddListener(PhysContactListener* listener);
    void RemoveListener(PhysContactListener* listener);
    void AddListener(PhysBodyListener* listener);
    void RemoveListener(PhysBodyListener* listener);

private:
    friend class PhysWorld;
    void TellRemoved();
};
