#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/framework/BFRunnableBase.h"

class BFGameMessage;
class BFObjectState;
class BFObjectStateUpdate;

// Base class of everything in the game's world. All machines know an object by the same id. The machine that
// owns it simulates it; the others show a replica that follows the received updates.
class BFGameObject : public BFStreamable, public BFRunnableBase {
public:
    static constexpr std::uint8_t kNoSlot = 255;
    enum ControlState : std::int32_t { kLocalPlayer, kLocal, kReplica };

    // The game-object manager calls these in this order and holds a reference to the object while it does.
    virtual void RegisterMessageHandlers() {}
    virtual void InitializeFromMessage(const BFGameMessage& setup) = 0; // not called for loaded objects
    virtual void HandleMessage(const BFGameMessage& message) = 0;
    virtual void UnregisterMessageHandlers() {} // before the manager releases the object

    // Called each frame while states are broadcast: apply received updates, then provide the next one.
    virtual void ProcessStateUpdates() {}
    virtual bool HasStateChanges() const { return false; }
    virtual BFRef<BFObjectStateUpdate> MakeStateUpdate(); // the changes; null if there are none
    virtual BFRef<BFObjectStateUpdate> GetSyncRecord();   // the full state
    virtual const BFObjectState* GetSyncSource() const { return nullptr; }
    virtual void OnOwnerRestored() {} // called when a replay on this machine has ended

    std::int32_t GetObjectID() const { return mObjectID; }
    void SetObjectID(std::int32_t id) { mObjectID = id; }
    std::uint8_t GetOwnerSlot() const { return mOwnerSlot; } // a machine, not a player slot
    void SetOwnerSlot(std::uint8_t machine) { mOwnerSlot = machine; }
    std::uint8_t GetControllerSlot() const { return mControllerSlot; } // a player slot
    void SetControllerSlot(std::uint8_t slot) { mControllerSlot = slot; }
    void SetControlState(ControlState state) { mControlState = state; }

    bool IsOwnedBy(std::uint8_t machine) const { return mOwnerSlot == machine; }
    bool IsLocallyOwned() const;
    bool IsLocalPlayerControlled() const { return mControlState == kLocalPlayer; }
    bool IsNotPlayerControlled() const;

    bool IsNetDirty() const { return mNetDirty; } // the full state must be sent
    void SetNetDirty(bool dirty);
    void ScheduleNextSync();
    void MakeSyncDue();
    bool IsSyncDue(float time) const { return time >= mNextSyncTime; }

    void Update() override {}
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    std::int32_t mObjectID = -1;
    ControlState mControlState = kLocal;
    float mNextSyncTime = 0; // in seconds of game time
    std::uint8_t mOwnerSlot = kNoSlot;
    std::uint8_t mControllerSlot = kNoSlot;
    bool mNetDirty = false;
};
