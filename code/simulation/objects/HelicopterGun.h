#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <iosfwd>

class OzeSimController;

// The door gun of a helicopter. Scripts aim and fire it.
class HelicopterGun {
public:
    void Find(BFGroupNode& model); // the model may have no gun
    void Start();
    void Stop(); // also turns the gun back to its rest position
    void Aim(const BFVector3& target);
    void Update(const OzeSimController& helicopter, const BFXformObject& body);

    bool IsFiring() const { return mIsFiring; }
    void WriteBin(std::ostream& out) const;
    void ReadBin(std::istream& in);

private:
    void StartEffects();
    void Turn(const BFXformObject& body);
    void Fire(const OzeSimController& helicopter);

    BFGroupNode* mNode = nullptr;
    BFQuaternion mRestRotation;
    BFVector3 mMuzzleOffset, mTargetPoint;
    bool mHasTarget = false, mIsFiring = false;
    bool mLacksEffects = false; // after a load, until the first frame
    float mLastShotTime = 0;    // game time
};
