#pragma once

#include "code/simulation/DamageInfo.h"
#include "common/code/core/BFPlane.h"
#include "common/code/framework/BFGameObject.h"
#include "common/code/simcore/BFRayCastResult.h"
#include "common/code/simcore/BFSimEntity.h"

#include <span>

class BFGroupNode;
class Firearm;
class Inventory;
class MentalImage;
struct ExplosionData;

// Base of all that lives in the simulated world: people, doors, grenades, cloth. What it answers and does is
// right for a thing without life; the classes override what is different for them.
class OzeSimController : public BFSimEntity, public BFGameObject {
public:
    static constexpr std::uint16_t kClassID = 62;
    static constexpr std::uint16_t kNoPool = 0xFFFF;
    enum Flag : std::uint32_t {
        kCastsShadow = 0x1,
        kOutOfWorld = 0x2, // in no room, and not updated
        kNoticeable = 0x4,
        kDamageable = 0x8,
        kScripted = 0x10, // led by a script
        kMissesShot = 0x40,
        kFromPool = 0x100,
        kChanged = 0x200
    };

    explicit OzeSimController(const BFString& name = {}) : BFSimEntity(name) {}

    virtual void Reset();      // for a new life
    virtual void EnterWorld(); // its room, and the ring of updates
    virtual void LeaveWorld();
    virtual void UpdateVisuals() {}             // once a view
    virtual void SetCinematicScripted(bool on); // while a script leads it, it hears only enter and leave
    virtual void CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const; // appends them

    virtual bool IsInWorld() const { return false; }
    virtual bool IsDynamic() const { return false; }
    virtual bool IsManipulatable() const { return false; }
    virtual bool IsUsable() const { return false; }
    virtual bool IsTargetable() const { return false; }
    virtual bool IsDead() const { return false; }
    virtual bool IsWounded() const { return false; }
    virtual bool IsAIEnabled() const { return false; }
    virtual bool IsActionPending() { return false; }
    virtual bool GetActionFlag() const { return false; }
    virtual void ClearAction() {}
    virtual bool CanActOn(std::int32_t /*id*/) const { return false; }
    virtual bool TestCondition(std::int32_t) const { return false; }
    virtual std::int32_t GetObjectKind() const { return 0; }
    virtual std::int32_t GetLife() const { return 0; } // tells those of one who comes back apart
    virtual float GetMotionLevel() const { return 1; }
    virtual float GetDetectionRadius() const { return 1; }
    virtual float GetLightLevel() const { return 1; }
    virtual BFVector3 GetVelocity() const { return {}; }
    virtual BFVector3 GetTargetPoint() const { return GetPosition(); }
    virtual BFVector3 GetEyePoint() const { return GetPosition(); }
    virtual BFVector3 GetViewPoint() const { return {}; }
    virtual BFVector3 GetBoundsCentre() const { return {}; }
    virtual Inventory* GetInventory() { return nullptr; }
    virtual Inventory* GetInventoryForUse() { return nullptr; }
    virtual MentalImage* GetMentalImage() { return nullptr; }
    virtual void OnPartHit(std::uint8_t /*slot*/, const BFVector3& /*target*/, float) {} // its item fires

    // Harm, in the order in which it happens. The authority decides, and tells all machines.
    virtual void SendHitReport(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                               const BFVector3& direction, const BFRayCastResult& hit, bool notify);
    virtual void ProcessHitLocally(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                   const BFVector3& direction, const BFRayCastResult& hit, float rangeOffset,
                                   float damageScale);
    virtual void ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale);
    virtual void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                                  const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                                  const ExplosionData& explosion, bool isCore);
    virtual void ApplyDamage(const DamageInfo& damage); // from the authority to all machines
    virtual void HandleDamageEvent(const BFGameMessage& damage);
    virtual void OnDamage(const DamageInfo&) {}  // on every machine
    virtual void OnTouched(const DamageInfo&) {} // it breaks
    virtual void HandleImpulseMessage(const BFGameMessage& impulse);
    virtual void ApplyImpulse(const ImpulseInfo&) {}

    void SetModelNodePosition(const BFVector3& point);
    BFVector3 GetRandomPointInBounds() const; // in the world

    bool HasFlag(Flag flag) const { return (mFlags & flag) != 0; }
    void SetFlag(Flag flag, bool on) { mFlags = on ? mFlags | flag : mFlags & ~std::uint32_t(flag); }

    const char* GetName() const override { return mName.GetText(); }
    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage&) override {}
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    BFRef<BFObjectStateUpdate> GetSyncRecord() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::int32_t mTeam = -1; // of people the company; -1: none
    std::uint16_t mPoolID = kNoPool;
    bool mIsOfMap = false; // such things survive a restart

protected:
    BFRef<BFGameMessage> MakeHitReport(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                       const BFVector3& direction, const BFRayCastResult& hit, bool notify);
    // The wound that a reported shot makes, and the gun that fired it. Null: it can't have come so far.
    const Firearm* ReadHit(const BFGameMessage& shotHit, float rangeOffset, float damageScale,
                           DamageInfo& damage) const;
    // Objects listen to messages that name them, all through one operation.
    void ListenTo(std::span<const std::uint16_t> ids);
    void StopListeningTo(std::span<const std::uint16_t> ids);

    std::uint32_t mFlags = kNoticeable | kDamageable;
};
