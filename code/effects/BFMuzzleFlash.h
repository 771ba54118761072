#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"

// The fire at the muzzle of a gun that shoots, and the light of it. It hangs on the gun and flares up with
// each shot.
class BFMuzzleFlash {
public:
    explicit BFMuzzleFlash(BFModelNode* model); // may be null; others use it, too
    ~BFMuzzleFlash() { End(); }
    BFMuzzleFlash(const BFMuzzleFlash&) = delete;

    struct Burst {
        float size = 1;
        float period = 0.1f;    // seconds, of one shot
        int count = 1;          // of shots
        BFVector3 position;     // in the frame of the gun
        BFQuaternion turn = {}; // the fire goes along x
    };
    void Start(BFGroupNode& gun, const Burst& burst);
    void Finish() { mIsFinishing = true; } // with this shot
    void End();
    void Update(float seconds);
    void FitToScreen(const BFCamera& camera); // from afar it looks larger than it is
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
