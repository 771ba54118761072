#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <iosfwd>

class OzeSimController;

// The gun at the door of a helicopter. Scripts tell it where to aim, and when to fire.
class HelicopterGun {
public:
    void Find(BFGroupNode& model); // it may have none
    void Start();
    void Stop(); // and turns back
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
    bool mLacksEffects = false; // of a loaded game, until its first frame
    float mLastShotTime = 0;    // of the game's clock
};
