#pragma once

#include "platform/physics/PhysCharacterProxy.h"

#include <array>

// Filters what a person's character proxy collides with. Thrown objects, cloth, beams and the dead don't
// block it. Contact planes with other people are made vertical, so that nobody is pushed up onto them.
class HumanContacts : public PhysHitCollector, public PhysProxyListener {
public:
    bool AcceptObject(const PhysCollidable& object) override;
    void AddHit(const PhysHit&) override {}
    void ProcessPlanes(std::vector<PhysProxyPlane>& planes) override;

    bool mIsAlive = true, mIsClimbing = false;
    std::vector<std::int32_t> mPeople; // ids of people touched since the list was last cleared
};

// A person's collision shapes.
struct HumanBody {
    bool IsInPhysicsWorld() const { return mPhantom && mPhantom->GetWorld(); }

    std::uint32_t mFilterWord = 0;
    BFRef<PhysCapsule> mShape, mSideShape; // the second is slimmer, for squeezing past others
    BFRef<PhysPhantom> mPhantom;           // holds the current shape
    BFRef<PhysCharacterProxy> mProxy;
    BFRef<PhysPhantom> mReach;  // detects doors within reach
    BFRef<PhysPhantom> mTarget; // hitboxes, see HumanTarget.h
    HumanContacts mContacts;
    float mRadius = 0, mHeight = 0;           // size of the current shape
    std::vector<std::int32_t> mTouchedDoors;  // object ids
    std::vector<std::int32_t> mTouchedPeople; // between the last two searches for doors
};
