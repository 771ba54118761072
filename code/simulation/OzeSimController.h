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

// Base class of everything in the simulated world, from people to cloth. The defaults suit inanimate objects.
class OzeSimController : public BFSimEntity, public BFGameObject {
public:
    static constexpr std::uint16_t kClassID = 62;
    static constexpr std::uint16_t kNoPool = 0xFFFF;
    enum Flag : std::uint32_t {
        kCastsShadow = 0x1,
        kOutOfWorld = 0x2, // in no room, and not updated
        kNoticeable = 0x4,
        kDamageable = 0x8,
        kScripted = 0x10, // controlled by a script
        kMissesShot = 0x40,
        kFromPool = 0x100,
        kChanged = 0x200
    };

    explicit OzeSimController(const BFString& name = {}) : BFSimEntity(name) {}

    virtual void Reset();      // prepares for a new mission or a respawn
    virtual void EnterWorld(); // finds its room and joins the update ring
    virtual void LeaveWorld();
    virtual void UpdateVisuals() {}             // once per view
    virtual void SetCinematicScripted(bool on); // scripted people ignore control messages
    virtual void CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const; // appends to the vector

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
    virtual std::int32_t GetLife() const { return 0; } // changes with each respawn, to reject late hits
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
    virtual void OnPartHit(std::uint8_t /*slot*/, const BFVector3& /*target*/, float) {} // its item has fired

    // Damage, in the order of the calls. The authority decides on it and informs all machines.
    virtual void SendHitReport(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                               const BFVector3& direction, const BFRayCastResult& hit, bool notify);
    virtual void ProcessHitLocally(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                   const BFVector3& direction, const BFRayCastResult& hit, float rangeOffset,
                                   float damageScale);
    virtual void ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale);
    virtual void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                                  const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                                  const ExplosionData& explosion, bool isCore);
    virtual void ApplyDamage(const DamageInfo& damage); // the authority sends it to all machines
    virtual void HandleDamageEvent(const BFGameMessage& damage);
    virtual void OnDamage(const DamageInfo&) {}  // runs on every machine
    virtual void OnTouched(const DamageInfo&) {} // the object breaks
    virtual void HandleImpulseMessage(const BFGameMessage& impulse);
    virtual void ApplyImpulse(const ImpulseInfo&) {}

    void SetModelNodePosition(const BFVector3& point);
    BFVector3 GetRandomPointInBounds() const; // in world space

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

    std::int32_t mTeam = -1; // the company of a person; -1: none
    std::uint16_t mPoolID = kNoPool;
    bool mIsOfMap = false; // came with the map, and stays when the mission restarts

protected:
    BFRef<BFGameMessage> MakeHitReport(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                       const BFVector3& direction, const BFRayCastResult& hit, bool notify);
    // Calculates the damage of a reported shot and returns the gun. Null if the gun is gone, or if something
    // blocks the shot on this machine.
    const Firearm* ReadHit(const BFGameMessage& shotHit, float rangeOffset, float damageScale,
                           DamageInfo& damage) const;
    // Registers HandleMessage for messages that are addressed to this object.
    void ListenTo(std::span<const std::uint16_t> ids);
    void StopListeningTo(std::span<const std::uint16_t> ids);

    std::uint32_t mFlags = kNoticeable | kDamageable;
};
