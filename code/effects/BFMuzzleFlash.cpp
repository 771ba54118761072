#include "code/effects/BFMuzzleFlash.h"

#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/effects/BaseEffect.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFCamera.h"

BFMuzzleFlash::BFMuzzleFlash(BFModelNode* model) : mLight(BFRef<BFLightNode>::Take(new BFLightNode))
{
    if (model) {
        mFire->AddChild(BFRef<BFXformObject>(model));
    }
    mLight->mAmbient = {0, 0, 0, 1};
    mLight->mDiffuse = {1, 0.75f, 0.25f, 1};
}

void BFMuzzleFlash::Start(BFGroupNode& gun, const Burst& burst)
{
    End();
    mGun = BFRef<BFGroupNode>(&gun);
    mBurst = burst;
    mTime = 0;
    mShots = 0;
    mIsFinishing = false;
    mScale = 1;
    mRoll = BFRandom::GetShared().GetFloatInRange(0, kBFPi);
    mLight->mRange = burst.size;
    gun.AddChild(mFire);
    gun.AddChild(mLight);
    gun.AddPassEntry(*mLight, 0);
    mBrightness = 0.5f; // shots shorter than a frame must show, too
    Show();
}

void BFMuzzleFlash::End()
{
    if (mGun) {
        mGun->RemoveChild(*mFire);
        mGun->RemoveChild(*mLight);
        mGun->RemovePassEntry(*mLight);
        mGun = {};
    }
}

void BFMuzzleFlash::Update(float seconds)
{
    if (!mGun) {
        return;
    }
    for (mTime += seconds; mTime > mBurst.period; mTime -= mBurst.period) {
        mRoll = BFRandom::GetShared().GetFloatInRange(0, kBFPi);
        if (++mShots >= mBurst.count || mIsFinishing) {
            End();
            return;
        }
    }
    mBrightness = 1 - std::abs(2 * mTime / mBurst.period - 1);
    Show();
}

void BFMuzzleFlash::FitToScreen(const BFCamera& camera)
{
    constexpr float kGrowth = 0.01f, kLargest = 4;
    if (mGun) {
        const float distance =
            GetDistanceScale(camera) * BFVector3::Distance(camera.mEye, mFire->GetWorld().position);
        mScale = std::min(1 + distance * distance * kGrowth, kLargest);
        Show();
    }
}

void BFMuzzleFlash::Show()
{
    const BFQuaternion roll = BFQuaternion().SetFromAxisAngle({1, 0, 0}, mRoll);
    mFire->SetPosition(mBurst.position);
    mFire->SetOrientation(mBurst.turn * roll);
    mFire->SetScale(std::max(mScale * mBurst.size * mBrightness, 0.001f));
    mFire->UpdateTransform();
    constexpr float kAboveMuzzle = 0.1f; // otherwise the light would only graze the gun
    mLight->SetPosition(mBurst.position + BFVector3{0, 0, kAboveMuzzle});
    mLight->mIntensity = mBrightness;
    mLight->UpdateTransform();
}
