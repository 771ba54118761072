#pragma once

#include "platform/physics/PhysWorld.h"

// The leaf of a door that was broken in: a blast drives it, and it passes through everything but the floor
// until it is out of its frame.
class FlyingLeaf : public PhysAction, private PhysContactListener {
public:
    FlyingLeaf(PhysBody& leaf, const BFVector3& direction, float speed);
    ~FlyingLeaf() override;

    void Apply(PhysWorld& world, float dt) override;

private:
    void OnContactAdded(PhysContact& contact) override;
    void LeaveFrame();

    BFRef<PhysBody> mLeaf;
    BFVector3 mDirection, mStart;
    float mPush; // grows with the time
    bool mIsInFrame = true;
};
