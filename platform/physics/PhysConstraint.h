#pragma once

#include "platform/physics/PhysBody.h"

struct PhysHingeInfo { // angles are those of A relative to B
    BFVector3 pivotInA, pivotInB, axleInA, axleInB, perpInA, perpInB;
    bool limited = false;
    float minAngle = -3.1415927f, maxAngle = 3.1415927f, maxFrictionTorque = 0;
};

struct PhysRagdollInfo {
    BFVector3 pivotInA, pivotInB, twistInA, twistInB, planeInA, planeInB;
    std::array<float, 5> limits; // cone, plane min and max, twist min and max
    float maxFrictionTorque;
};

// Joins two bodies and holds references to them.
class PhysConstraint : public BFCounted {
public:
    struct Impl;

    static BFRef<PhysConstraint> MakeBall(PhysBody* a, PhysBody* b, const BFVector3& inA,
                                          const BFVector3& inB);
    static BFRef<PhysConstraint> MakeHinge(PhysBody* a, PhysBody* b, const PhysHingeInfo& info);
    static BFRef<PhysConstraint> MakeRagdoll(PhysBody* a, PhysBody* b, const PhysRagdollInfo& info);
    static PhysHingeInfo HingeInWorld(const PhysBody& a, const PhysBody& b, const BFVector3& pivot,
                                      const BFVector3& axle);

    ~PhysConstraint() override;
    void SetStrength(float factor); // multiplies the friction torque
    void SetLimits(const std::array<float, 5>& limits);
    Impl& GetImpl() const { return *mImpl; }

private:
    friend class PhysWorld;
    PhysConstraint(PhysBody* a, PhysBody* b);

    BFRef<PhysBody> mBodyA, mBodyB;
    PhysWorld* mWorld = nullptr;
    std::unique_ptr<Impl> mImpl;
};
