#pragma once

#include "code/data/ProjectileFile.h"
#include "code/effects/ThingLight.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/objects/ProjectileContactListener.h"
#include "code/simulation/objects/SimProjectileState.h"
#include "common/code/sound/SndEmitterRef.h"

class PhysAction;

// A thrown grenade or a launcher's round. Physics moves it, and it detonates after a delay or on impact. It
// then stays for as long as it gives off smoke, gas or fire.
class SimProjectile : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 64;

    SimProjectile();
    ~SimProjectile() override;

    const ProjectileFile* GetFile() const { return mFile.Get(); } // null if set-up failed
    ProjectileClass GetClass() const;
    std::int32_t GetThrower() const { return mThrower; }
    void SetDetonated(); // from then on, the projectile is only the source of its cloud
    bool HasDetonated() const { return mHasDetonated; }
    float GetLaunchTime() const { return mLaunch.mTime; }
    float GetDetonationTime() const { return mLaunch.mTime + (mFile ? mFile->mDetonationDelay : 0); }
    BFVector3 PredictLanding() const; // the current position once it has stopped

    bool IsInWorld() const override { return !HasFlag(kOutOfWorld); }
    BFVector3 GetVelocity() const override { return mState.mVelocity; }
    void LeaveWorld() override;
    void Update() override;
    void UpdateVisuals() override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    const BFObjectState* GetSyncSource() const override { return &mState; }
    bool HasStateChanges() const override;
    BFRef<BFObjectStateUpdate> MakeStateUpdate() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    struct Launch {
        BFVector3 mPosition, mVelocity;
        float mTime = 0; // game time
        BFQuaternion mOrientation;
    };

    bool InitModels(BFSimRoom* room);
    void CreateBody();
    void SetCollisionFilter();
    void AddToPhysics();
    void RemoveFromPhysics();
    void FindLaunchOrientation(); // rounds fly tip first, grenades tumble
    void PlaceNode(const BFVector3& position, const BFQuaternion& orientation);

    void Relaunch(const BFGameMessage& message);
    void ApplyUpdate(const BFGameMessage& message);
    void RestoreBody(); // after a load
    void Ignite();

    void FollowBody();
    void FindRoom();
    void SweepTest(const BFVector3& from, const BFVector3& to);
    void HandleSweepHit(OzeSimController& struck, const BFVector3& point, const BFVector3& normal);
    void BreakPane();
    void CheckDetonation();
    void StartTrail();
    void EndEffects();
    bool IsLingering(); // also moves its cloud or fire along

    // In SimProjectileSounds.cpp.
    void UpdateBounceSound();
    void StartLingeringSound();
    void ResetSounds();

    BFRef<ProjectileFile> mFile;
    SimProjectileState mState, mLastState;
    float mLastStateTime = 0; // time of the newest state sent or applied
    Launch mLaunch;
    BFQuaternion mOrientation;
    std::int32_t mThrower = -1;
    bool mIsLost = false; // outside all rooms
    bool mHasDetonated = false;
    bool mIsSpent = false; // has requested its detonation

    BFRef<PhysBody> mBody;
    PhysTransform mShapePlace; // in the frame of the node
    float mSweepRadius = 0.1f;
    ProjectileContactListener mListener;
    BFRef<PhysAction> mThrust;
    std::int32_t mLastSweptHit = -1;

    struct Pace { // recent speeds: set the volume of bounces
        std::array<float, 5> mSamples{};
        std::size_t mCount = 0;
        BFVector3 mPosition;
    };
    SndEmitterRef mBounceSound, mLingeringSound;
    Pace mPace;
    float mLastBounceTime = 0;
    BFVector3 mLastBouncePosition;
    ThingLight mLight;
};
