#pragma once

#include "platform/physics/PhysWorld.h"

// Drives the leaf of a door that was blown in. Until it has left its frame, it collides with nothing but the
// floor.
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
    float mPush; // force, growing with time
    bool mIsInFrame = true;
};
