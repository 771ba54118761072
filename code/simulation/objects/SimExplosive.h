#pragma once

#include "code/data/HandHeldItemFile.h"
#include "code/simulation/objects/SimDynamic.h"
#include "common/code/sound/SndEmitterRef.h"

class PhysPhantom;
struct LaserBeam;

// A charge or mine that somebody has placed: on a door, on the floor, on a wall. It goes off after its time,
// by the hand of its owner, when it is shot, or when somebody comes too near.
class SimExplosive : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 87;

    SimExplosive();
    ~SimExplosive() override;

    const HandHeldItemFile* GetFile() const { return mFile.Get(); } // null when its set-up has failed
    ItemClass GetItemClass() const { return mFile ? mFile->mItemClass : ItemClass::Sensor; }
    std::int32_t GetPlacer() const { return mPlacer; }
    std::int32_t GetTarget() const { return mTarget; } // on which it hangs; -1: on none
    // What somebody uses who looks there: not a charge that stays where it is, but the door behind it.
    static OzeSimController* FindUsedThing(BFSimEntity* seen);
    // Asks once whether it may go off now; from then on it may not.
    bool TakeDetonation() { return !std::exchange(mHasDetonated, true); }
    // Where it is heard and goes off: before the wall on which it hangs, which has another room behind it.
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
    bool IsOnDoor() const; // it hangs below its model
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
    float mPlacementTime = 0;    // of the game's clock, like the next
    float mDetonationTime = -1;  // -1: nothing burns
    float mLastTriggerCheck = 0; // of a mine
    std::int32_t mPlacer = -1, mTarget = -1;
    bool mIsLinkPending = false; // to the one who placed it, after a saved game has been read
    bool mHasDetonated = false;
    bool mIsBeamSet = false, mIsArmingHeard = false;
    BFRef<PhysPhantom> mBeam;              // on the authority only
    const LaserBeam* mBeamLight = nullptr; // null while none is seen
    SndEmitterRef mSound;
};
