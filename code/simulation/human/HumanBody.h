#pragma once

#include "platform/physics/PhysCharacterProxy.h"

#include <array>

// Says what holds a walking person up: not what flies or hangs about, nor the dead.
class HumanContacts : public PhysHitCollector {
public:
    bool AcceptObject(const PhysCollidable& object) override;
    void AddHit(const PhysHit&) override {}

    bool mIsAlive = true, mIsClimbing = false;
};

// A person's body as the world feels it.
struct HumanBody {
    bool IsInPhysicsWorld() const { return mPhantom && mPhantom->GetWorld(); }

    std::uint32_t mFilterWord = 0;
    BFRef<PhysCapsule> mShape;
    BFRef<PhysPhantom> mPhantom; // of the shape
    BFRef<PhysCharacterProxy> mProxy;
    BFRef<PhysPhantom> mReach, mFront; // the doors that it touches; what is before its head
    BFRef<PhysPhantom> mTarget;        // what shots meet, see HumanTarget.h
    HumanContacts mContacts;
    float mRadius = 0, mHeight = 0;           // of the shape as it is
    std::vector<std::int32_t> mTouchedDoors;  // object ids
    std::vector<std::int32_t> mTouchedPeople; // since the last look for doors
    bool mIsWaitingForWorld = false;          // it belongs into the physics world with the next update
};
