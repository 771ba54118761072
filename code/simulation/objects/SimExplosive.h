#pragma once

#include "code/data/HandHeldItemFile.h"
#include "code/simulation/objects/SimDynamic.h"
#include "common/code/sound/SndEmitterRef.h"

class PhysPhantom;
struct LaserBeam;

// A charge or mine placed on a door, floor or wall. It explodes after a delay, when its owner sets it off,
// when it is shot, or when someone comes too near.
class SimExplosive : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 87;

    SimExplosive();
    ~SimExplosive() override;

    const HandHeldItemFile* GetFile() const { return mFile.Get(); } // null if set-up failed
    ItemClass GetItemClass() const { return mFile ? mFile->mItemClass : ItemClass::Sensor; }
    std::int32_t GetPlacer() const { return mPlacer; }
    std::int32_t GetTarget() const { return mTarget; } // object that it is attached to; -1: none
    // The object that a person looking at `seen` would use: for a charge fixed to a door, the door.
    static OzeSimController* FindUsedThing(BFSimEntity* seen);
    // True only on the first call, so that it explodes only once.
    bool TakeDetonation() { return !std::exchange(mHasDetonated, true); }
    // Where its sounds and explosion start: for a tripmine, just off the wall, as another room may be behind.
    BFVector3 GetOpenPoint() const;

    bool IsUsable() const override { return GetItemClass() == ItemClass::C4; } // it can be picked up again
    void Reset() override;
    void LeaveWorld() override;
    void Update() override;
    void OnTouched(const DamageInfo& damage) override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    std::uint32_t GetCollisionCategories() const override;
    BFLayer GetCollisionLayer() const override;
    void PrepareBody(PhysBodyInfo& info, bool isAnimated) const override;

private:
    bool IsOnDoor() const; // its node is a child of the door's
    bool IsOfPlacer() const;
    bool HasArmed() const;

    // In SimExplosivePlace.cpp.
    bool InitializeExplosiveModel();
    void HandlePlace(const BFGameMessage& message);
    void PlaceNode(const BFVector3& position, const BFQuaternion& orientation);
    void Settle();
    void SettleInWorld();
    void AttachToTarget();
    void DetachFromTarget();
    void SetupFuserNodes();
    void ShowFuser(bool isBurnt);
    void SetFuse(float seconds);
    void LinkToPlacer();
    void UnlinkFromPlacer();

    // In SimExplosiveTraps.cpp.
    void CheckFuse();
    void UpdateTrap();
    void UpdateMine();
    void UpdateBeam();
    void FollowJump();
    void HandleTrigger();
    void Jump();
    void HandleBeam(const BFGameMessage& message);
    void CreateBeamPhantom(const BFVector3& end);
    void RemoveBeam();
    bool IsVictimInRange(float radius) const;
    bool IsBeamCrossed() const;
    void StartArmingSound();
    void StopArmingSound();

    BFRef<HandHeldItemFile> mFile;
    float mPlacementTime = 0;    // game time
    float mDetonationTime = -1;  // game time; -1: no fuse is burning
    float mLastTriggerCheck = 0; // when a mine last looked for victims
    std::int32_t mPlacer = -1, mTarget = -1;
    bool mIsLinkPending = false; // after a load, until it is linked to its placer again
    bool mHasDetonated = false;
    bool mIsBeamSet = false, mIsArmingHeard = false;
    BFRef<PhysPhantom> mBeam;              // exists on the authority only
    const LaserBeam* mBeamLight = nullptr; // null while no beam is shown
    SndEmitterRef mSound;
};
