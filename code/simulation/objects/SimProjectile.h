#pragma once

#include "code/data/ProjectileFile.h"
#include "code/effects/ThingLight.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/objects/ProjectileContactListener.h"
#include "code/simulation/objects/SimProjectileState.h"
#include "common/code/sound/SndEmitterRef.h"

class PhysAction;

// A grenade that somebody has thrown, or the round of a launcher. It flies as the physics moves it and goes
// off after its time, or where it hits. Smoke, gas and fire come out of it for a while; then it goes.
class SimProjectile : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 64;

    SimProjectile();
    ~SimProjectile() override;

    const ProjectileFile* GetFile() const { return mFile.Get(); } // null when its set-up has failed
    ProjectileClass GetClass() const;
    std::int32_t GetThrower() const { return mThrower; }
    void SetDetonated(); // from now on it is only the source of its cloud
    bool HasDetonated() const { return mHasDetonated; }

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
        float mTime = 0; // of the game's clock
        BFQuaternion mOrientation;
    };

    bool InitModels(BFSimRoom* room);
    void CreateBody();
    void SetCollisionFilter();
    void AddToPhysics();
    void RemoveFromPhysics();
    void FindLaunchOrientation(); // rounds fly with their tip ahead, grenades tumble
    void PlaceNode(const BFVector3& position, const BFQuaternion& orientation);

    void Relaunch(const BFGameMessage& message);
    void ApplyUpdate(const BFGameMessage& message);
    void RestoreBody(); // after a saved game has been read
    void Ignite();

    void FollowBody();
    void FindRoom();
    void SweepTest(const BFVector3& from, const BFVector3& to);
    void HandleSweepHit(OzeSimController& struck, const BFVector3& point, const BFVector3& normal);
    void BreakPane();
    void CheckDetonation();
    void StartTrail();
    void EndEffects();
    bool IsLingering(); // its cloud or fire, which follows it

    // In SimProjectileSounds.cpp.
    void UpdateBounceSound();
    void StartLingeringSound();
    void ResetSounds();

    BFRef<ProjectileFile> mFile;
    SimProjectileState mState, mLastState;
    float mLastStateTime = 0; // of the newest one sent or applied
    Launch mLaunch;
    BFQuaternion mOrientation;
    std::int32_t mThrower = -1;
    bool mIsLost = false; // outside of all rooms
    bool mHasDetonated = false;
    bool mIsSpent = false; // it has asked to go off

    BFRef<PhysBody> mBody;
    PhysTransform mShapePlace; // in the frame of the node
    float mSweepRadius = 0.1f;
    ProjectileContactListener mListener;
    BFRef<PhysAction> mThrust;
    std::int32_t mLastSweptHit = -1;

    struct Pace { // how fast it has been, as bounces are heard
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
