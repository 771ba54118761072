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

// Limits of movement below which a body falls asleep. A negative radius, as projectiles have, counts as 0.
struct PhysDeactivator {
    float radiusSquared = 0.01f, fastMove = 0.01f, fastTurn = 0.005f, slowMove = 0.1f, slowTurn = 0.2f;
};

struct PhysBodyInfo { // a negative mass counts as 1, a negative inertia is taken from the shape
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
    std::uint16_t contactProcessDelay = 0xFFFF; // steps skipped between processed events; 0xFFFF: none
};

struct PhysContact {
    std::array<PhysBody*, 2> body;
    std::array<PhysHit, 2> side;
    BFVector3 point, normal;
    float distance, closingSpeed;
    std::span<const BFVector3> pairPoints;
    bool rejected; // set it to prevent a collision response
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
    virtual void OnBodyRemoved(PhysBody& body) = 0; // also called when a body is destroyed
};

// A rigid body: fixed, moved by the game (keyframed) or simulated.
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
    void SetDeactivator(int kind, const PhysDeactivator& values); // 1: never sleeps, 2: sleeps when still
    void SetFastMotion(float maxSpeed, float sweepRadius); // above maxSpeed, also swept against moving bodies

    void AddListener(PhysContactListener* listener);
    void RemoveListener(PhysContactListener* listener);
    void AddListener(PhysBodyListener* listener);
    void RemoveListener(PhysBodyListener* listener);

private:
    friend class PhysWorld;
    void TellRemoved();
};
