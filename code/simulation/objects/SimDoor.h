#pragma once

#include "code/simulation/objects/SimDynamic.h"
#include "code/sound/DoorEmitter.h"
#include "common/code/sound/SndEmitterRef.h"

#include <array>

enum class ExplosionVisual : std::uint8_t;

// A door in an opening between two rooms. The animation of its model opens and closes it; by hand, it can
// also be left ajar. Shooting its hinge makes it swing freely, and breaking both locks breaks it in.
class SimDoor : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 78;
    enum DoorFlag : std::uint32_t { // stored in saved games; bits 6 to 13 are the version
        kAutomatic = 0x1,           // can't be opened by hand
        kOpen = 0x2,
        kOutOfUse = 0x4,
        kLocked = 0x8,   // set by a script
        kBlocked = 0x10, // welded shut, until cut open
        kOpens = 0x20,
        kFollows = 0x4000, // being moved by hand
        kAjar = 0x8000,
        kSwings = 0x20000,
        kIsSlowed = 0x40000,   // near its widest angle
        kAwaitsSquad = 0x80000 // the player has sent the squad here
    };
    enum class AngleMode : std::uint8_t { Closing, Resting, Opening };

    using SimDynamic::HasFlag, SimDynamic::SetFlag;
    bool HasFlag(DoorFlag flag) const { return (mDoorFlags & flag) != 0; }
    void SetFlag(DoorFlag flag, bool on) { mDoorFlags = on ? mDoorFlags | flag : mDoorFlags & ~flag; }

    bool IsUsable() const override;
    bool IsAnimating() const override;
    bool IsPassage() const; // lets sight and sound through
    bool Refuses() const;   // can't be moved by anyone
    float GetMotionLevel() const override;
    float GetOpeningAngle() const;                                      // in radians; 0: closed
    float GetOpenPart() const { return GetOpeningAngle() / mMaxAngle; } // 0: closed, 1: fully open
    bool OpensTowards(const BFVector3& point) const;
    bool IsBelowMaxOpenAngle() const;
    BFVector3 GetReferencePointWorld() const { return GetPlace().TransformPoint(mHinge.mPoint); }
    BFVector3 GetPointWorld(std::size_t lock) const { return GetPlace().TransformPoint(mLocks[lock].mPoint); }
    float GetHingeHealth() const { return mHinge.GetHealth(); }
    float GetLockHealth(std::size_t lock) const { return mLocks[lock].GetHealth(); }
    // Position and facing at the door, on the side of `point`: for charges, the middle of the leaf, facing
    // away from it; for people, the floor, facing the door.
    BFVector3 GetApproachPoint(const BFVector3& point, BFQuaternion& facing) const;
    BFVector3 GetApproachPointOnFloor(const BFVector3& point, BFQuaternion& facing) const;
    bool PassesHandles(const BFRay& ray, float length) const; // a shot would hit a lock
    void DetectMaterial();                                    // called if the model's text names none

    void SendAngle(AngleMode mode, std::int32_t mover);

    void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                          const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                          const ExplosionData& explosion, bool isCore) override;
    void ApplyMinorHit(const BFVector3& point, const BFVector3& direction, float strength) override;
    void BreachByHuman(const OzeSimController& human);
    void ApplyDamage(const DamageInfo& damage) override;
    void OnDamage(const DamageInfo& damage) override;
    void OnTouched(const DamageInfo& damage) override;

    void CreatePhysics() override;
    void Reset() override;
    void LeaveWorld() override;
    void Update() override;
    void SetAnimating(bool on) override;
    bool FillsOpenings() const override { return true; }
    void UpdatePortals() override;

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
    std::uint32_t ReadMaterial(std::string_view word) const override;
    void TakeBullet(DamageInfo& damage, const Firearm& gun, float force) override;

private:
    static constexpr std::uint8_t kSoundPoints = 30;
    static constexpr float kLeafSpeed = 1.2f; // minimum speed when thrown
    static constexpr float kUsualMass = 108;  // used if the model has no mass
    struct WeakPoint {                        // in the frame of the model
        BFVector3 mPoint;
        float mBottom = 0, mTop = 0; // range of heights where it can be hit
        std::uint8_t mHitPoints = kSoundPoints;

        float GetHealth() const { return float(mHitPoints) / kSoundPoints; }
        float GetDistanceSquared(const BFVector3& point) const;
    };

    void FindShape();
    void FindWeakPoints();
    void MakeHinge();
    bool IsNearHinge(const BFVector3& point) const;
    bool IsNearLock(std::size_t lock, const BFVector3& point) const;
    std::size_t GetSide(const BFVector3& point) const; // index into mSides

    void Operate(const BFGameMessage& message);
    void SetAngle(const BFGameMessage& message);
    void PutAjar(float animationTime, AngleMode mode);
    float GetAnimationTime() const;
    void Push(const OzeSimController* user);
    void FinishMove(bool isOpen);
    void PlaySound(DoorEmitter::State state);
    void FollowHand();
    void HangFree();
    void CutOpen(const BFGameMessage& message);

    std::uint32_t GetVersion() const { return mDoorFlags >> 6 & 0xFF; }
    bool AreLocksBroken() const;
    bool BreakIn(DamageInfo& damage, ExplosionVisual kind, bool isCore);
    void HangOnHinge();
    void ReleaseLeaf(); // lets physics move it
    void ThrowLeaf(float force, bool wasClosed);

    std::uint32_t mDoorFlags = 1 << 6;
    WeakPoint mHinge;
    std::array<WeakPoint, 2> mLocks;
    std::array<BFVector3, 2> mSides;               // centres of both faces, in the frame of the model
    BFVector3 mLeafAxis;                           // from the hinge to the handle, in the frame of the model
    BFVector3 mClosedDirection, mOpeningDirection; // in the world: leaf axis when shut; way it opens
    float mMaxAngle = 0;
    BFRef<PhysConstraint> mConstraint; // the hinge while it swings freely
    DoorEmitter mSound;
    SndEmitterRef mCuttingSound; // while someone cuts it open
    std::int32_t mCutter = -1;   // object id of that person
    std::int32_t mMover = -1;    // object id of the person moving it by hand; only set on the owner's machine
};
