#pragma once

#include "platform/physics/PhysCharacterProxy.h"

#include <array>

// Says what holds a walking person up: not what flies or hangs about, nor the dead. Others he passes upright.
class HumanContacts : public PhysHitCollector, public PhysProxyListener {
public:
    bool AcceptObject(const PhysCollidable& object) override;
    void AddHit(const PhysHit&) override {}
    void ProcessPlanes(std::vector<PhysProxyPlane>& planes) override;

    bool mIsAlive = true, mIsClimbing = false;
    std::vector<std::int32_t> mPeople; // whom he has touched since the list was emptied, by their ids
};

// A person's body as the world feels it.
struct HumanBody {
    bool IsInPhysicsWorld() const { return mPhantom && mPhantom->GetWorld(); }

    std::uint32_t mFilterWord = 0;
    BFRef<PhysCapsule> mShape, mSideShape; // the second one for who moves sideways along a wall
    BFRef<PhysPhantom> mPhantom;           // of the shape
    BFRef<PhysCharacterProxy> mProxy;
    BFRef<PhysPhantom> mReach;  // touches doors
    BFRef<PhysPhantom> mTarget; // what shots meet, see HumanTarget.h
    HumanContacts mContacts;
    float mRadius = 0, mHeight = 0;           // of the shape as it is
    std::vector<std::int32_t> mTouchedDoors;  // object ids
    std::vector<std::int32_t> mTouchedPeople; // between the last two looks for doors
};
