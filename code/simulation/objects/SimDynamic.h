#pragma once

#include "code/effects/ThingLight.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/objects/SimDamageState.h"

#include <memory>

class BFNodeCollision;
class BFSimPortal;
class Firearm;
class ModelProperties;
enum BFLayer : std::uint32_t;
struct BFRay;

// An object of the map or mission that can be animated, hit, pushed and broken. When destroyed, it shows its
// next damage state or throws debris. The text of its model sets its properties. Base class of doors, panes,
// helicopters and other objects.
class SimDynamic : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 75;
    enum PropFlag : std::uint32_t { // stored in saved games
        kActivates = 0x1,           // calls Activate in the next update
        kStartsDisabled = 0x2,
        kEndsDisabled = 0x4, // leaves the world when its animation has ended
        kDestroyed = 0x8,
        kPlaysDestruction = 0x10, // an animation shows its destruction; otherwise it disappears
        kStartsAnimating = 0x80,
        kLoops = 0x100,
        kRunsBackwards = 0x200,
        kHangsFree = 0x400, // a door that swings freely on its hinge
        kHasOwnLight = 0x800,
        kMovedByPhysics = 0x1000,
        kChangesShape = 0x2000, // mShapeWeight and mShapeSpeed have to be applied to the model
        kAwake = 0x4000,        // its body is active; kWasAwake: in the last frame
        kWasAwake = 0x8000,
        kMoved = 0x10000,
        kHasAdvanced = 0x20000, // has reached a later damage state
        kAdvances = 0x40000,    // enters the next damage state when destroyed
        kAnimating = 0x80000
    };
    enum Category : std::uint32_t { kLight, kMedium, kHeavy, kExtraHeavy, kIndestructible };

    SimDynamic();
    ~SimDynamic() override;
    using OzeSimController::HasFlag, OzeSimController::SetFlag;
    bool HasFlag(PropFlag flag) const { return (mPropFlags & flag) != 0; }
    void SetFlag(PropFlag flag, bool on) { mPropFlags = on ? mPropFlags | flag : mPropFlags & ~flag; }

    // Set-up, once the physics world exists.
    virtual void CreatePhysics();
    virtual void ResolveDebris();
    virtual bool FillsOpenings() const { return false; } // true for doors and panes
    void FillOpening(BFSimPortal& opening);
    virtual void UpdatePortals() {} // opens or closes portals for sight and sound

    void Reset() override;
    void EnterWorld() override;
    void LeaveWorld() override;
    void SetRoom(BFSimRoom* room) override;
    void Update() override;
    void UpdateVisuals() override;
    void CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const override;

    bool IsInWorld() const override { return !HasFlag(kOutOfWorld); }
    bool IsDynamic() const override { return true; }
    bool IsDead() const override { return HasFlag(kDestroyed); }
    bool IsTargetable() const override { return HasFlag(kDamageable); }
    float GetMotionLevel() const override;
    BFVector3 GetBoundsCentre() const override;
    BFVector3 GetCenterPoint() const { return GetBoundsCentre(); }
    virtual bool IsAnimating() const { return HasFlag(kAnimating); }
    virtual bool IsLoose() const { return false; } // always moved by physics
    bool IsMovedByPhysics() const { return IsLoose() || HasFlag(kMovedByPhysics); }
    bool IsFragile() const { return mCategory <= kMedium && mState == 0; }
    bool HasBodies() const { return !GetState().mBodies.empty(); }
    const SimDamageState& GetState() const;
    BFSimRoom* GetFirstRoom() const { return mFirstRoom; } // a restart returns the object to this room
    std::uint32_t GetMaterial() const { return mMaterial; }

    // Animation.
    virtual void SetAnimating(bool on);
    void SetBackwards(bool on) { SetFlag(kRunsBackwards, on); }
    bool PlayAnimation(const BFString& file); // false if it can't be read

    // Bodies. A part is a number: the index of a body in its low byte, the surface material hit in the next.
    void AddHinge(PhysConstraint& hinge); // holds the first body, in the current damage state only
    void ApplyImpulseToBodies(const BFVector3& point, const BFVector3& impulse);
    bool RayCastOwnBodies(const BFRay& ray, BFRayCastResult& result, float length, std::uint32_t mask) const;
    void SyncBodiesToNodes();
    void SyncNodesToBodies();
    std::uint32_t DescribeHit(const PhysHit& hit) const override;
    void WorldToPart(std::uint32_t part, BFVector3& point, BFVector3& direction) const override;
    void PartToWorld(std::uint32_t part, BFVector3& point, BFVector3& direction) const override;

    // Damage.
    void ProcessHitMessage(const BFGameMessage& shotHit, float travelled, float power) override;
    void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                          const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                          const ExplosionData& explosion, bool isCore) override;
    virtual void ApplyMinorHit(const BFVector3& point, const BFVector3& direction, float strength);
    void OnDamage(const DamageInfo& damage) override;
    void OnTouched(const DamageInfo& damage) override;
    void ApplyImpulse(const ImpulseInfo& impulse) override;
    void PostDestroyedMessage();
    virtual float ApplyPenetration(int power, std::uint32_t material, float remaining) const;
    void SetDamageState(bool advance); // false: back to the first state

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    // Properties that subclasses override.
    virtual std::uint32_t GetCollisionCategories() const;
    virtual BFLayer GetCollisionLayer() const;
    virtual void PrepareBody(PhysBodyInfo& info, bool isAnimated) const;
    virtual std::uint32_t ReadMaterial(std::string_view word) const;
    virtual Category GetUsualCategory() const { return kIndestructible; } // used if the model names none

    virtual bool InitializeModels(); // also reads the model's text
    virtual void Activate();         // called in the first update in the world
    virtual void ApplyDestroyCategory();
    void SetFirstRoom(BFSimRoom* room);
    void LeaveOpenings();
    bool IsGone() const; // destroyed, with nothing left to hit
    void MarkMoved();

    void PoseNode(float time); // seconds from the start of the clip
    void ReadAnimationLength();
    void RestartAnimation();
    virtual void UpdateAnimation(float time);

    void AddState(BFGroupNode& node);
    void ShowState(std::size_t state); // its model and its bodies
    void AdvanceState();
    void ActivateStateBodies();
    PhysBody* GetBody() const; // the first body of the current state; null: none
    void PlaceGroup(const SimBody& body, const BFVector3& position, const BFQuaternion& rotation);
    void RemoveStateBodies() { RemoveBodies(GetState()); }
    template <class Visit> void VisitBodies(const Visit& visit) const // only those of the current state
    {
        for (const SimBody& body : GetState().mBodies) {
            for (const SimBody::Piece& piece : body.mPieces) {
                visit(*piece.body);
            }
        }
    }

    // `force` is that of the shot at the distance of the hit.
    virtual void TakeBullet(DamageInfo& damage, const Firearm& gun, float force);
    bool LoseHitPoints(int points); // true if none are left
    bool IsReached(const BFVector3& centre, std::span<const BFPlane> bounds, float range) const;
    bool IsCovered(const BFVector3& centre, const OzeSimController* ignored) const;
    DamageInfo MakeBlastRecord(const OzeSimController* attacker, const BFVector3& centre) const;
    DamageInfo MakeMinorRecord(const BFVector3& point, const BFVector3& direction) const;
    BFVector3 GetPointInWorld(const DamageInfo& damage) const; // the point that was hit
    void BreakChildren(const DamageInfo& damage);
    void StartEffects();
    void MarkBody(const SimBody& body, const BFVector3& point, const BFVector3& normal,
                  std::uint32_t material, const BFSimRoom* room) const;
    void SpawnImpactEffects(const DamageInfo& damage) const;
    void PostRemoval() const;

    std::uint32_t mPropFlags = kAdvances | kMoved | kActivates;
    float mAnimationLength = 0; // FLT_MAX: it loops
    float mAnimationStart = 0;  // game time
    std::size_t mState = 0;
    std::vector<SimDamageState> mStates;
    std::int8_t mHitPoints = 10;
    std::uint32_t mCategory = kIndestructible;
    std::uint32_t mMaterial = 0;
    std::uint32_t mCategories = 0; // collision categories of its bodies, besides those of its class
    std::int32_t mSoundKind = -1;  // selects the destruction sound; -1: none
    std::vector<BFSimPortal*> mOpenings;
    bool mDefersDestruction = false;

private:
    struct Debris {
        BFString mModel;
        std::int32_t mID = -1;
    };

    void ReadDebris(const ModelProperties& text, BFGroupNode& node);
    static void CollectMovingNodes(BFGroupNode& group, std::vector<BFGroupNode*>& nodes);
    void CreateRigidBodies(SimDamageState& state);
    void CreateBodiesForNode(const BFNodeCollision& collision, PhysBodyInfo info, SimBody& into);
    static void RemoveBodies(const SimDamageState& state);
    const BFTransform& GetPartPlace(std::uint32_t part) const;
    bool IsAsMapLitIt() const;
    void SpawnFragments(const DamageInfo& damage, const BFVector3& point);
    void SpawnDebris(float force, const BFVector3& origin);

    BFTransform mFirstPlace; // initial local transform of mNode
    BFSimRoom* mFirstRoom = nullptr;
    std::unique_ptr<DamageInfo> mDeferredDamage;
    BFString mAnimation, mDestructionAnimation; // files
    float mShapeWeight = 1, mShapeSpeed = 1;    // only for morphing models

    std::vector<Debris> mDebris;
    std::uint16_t mDebrisCount = 0;
    BFBox mDebrisBox;
    std::int32_t mFragments = -1; // model with all fragments; -1: none
    float mFragmentForce = 0;
    BFVector3 mFragmentOrigin; // in the frame of the model
    bool mShatters = false;
    bool mIsAsMapLitIt = false;
    ThingLight mLight;
};
