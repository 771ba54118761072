#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"

// The flash at the muzzle of a firing gun, with its light. Attached to the gun, it flares up with each shot.
class BFMuzzleFlash {
public:
    explicit BFMuzzleFlash(BFModelNode* model); // may be null; shared with other flashes
    ~BFMuzzleFlash() { End(); }
    BFMuzzleFlash(const BFMuzzleFlash&) = delete;

    struct Burst {
        float size = 1;
        float period = 0.1f;    // seconds per shot
        int count = 1;          // number of shots
        BFVector3 position;     // relative to the gun
        BFQuaternion turn = {}; // the flash points along x
    };
    void Start(BFGroupNode& gun, const Burst& burst);
    void Finish() { mIsFinishing = true; } // after the current shot
    void End();
    void Update(float seconds);
    void FitToScreen(const BFCamera& camera); // enlarges distant flashes
    void SetPosition(const BFVector3& position) { mBurst.position = position; }

    bool IsBusy() const { return bool(mGun); }
    bool IsOn(const BFXformObject& gun) const { return mGun.Get() == &gun; }

private:
    void Show();

    BFRef<BFGroupNode> mGun; // null: idle
    BFRef<BFGroupNode> mFire = CreateSceneNode();
    BFRef<BFLightNode> mLight;
    Burst mBurst;
    float mTime = 0, mRoll = 0;
    float mBrightness = 0, mScale = 1;
    int mShots = 0;
    bool mIsFinishing = false;
};
