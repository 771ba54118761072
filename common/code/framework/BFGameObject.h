#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/framework/BFRunnableBase.h"

class BFGameMessage;
class BFObjectState;
class BFObjectStateUpdate;

// Base of everything in the game's world that all machines know by one object id. The machine that owns an
// object simulates it; the others show a replica that follows the updates they receive.
class BFGameObject : public BFStreamable, public BFRunnableBase {
public:
    static constexpr std::uint8_t kNoSlot = 255;
    enum ControlState : std::int32_t { kLocalPlayer, kLocal, kReplica };

    // What the game-object manager calls, in this order. It holds the object while it does.
    virtual void RegisterMessageHandlers() {}
    virtual void InitializeFromMessage(const BFGameMessage& setup) = 0; // not when it is loaded
    virtual void HandleMessage(const BFGameMessage& message) = 0;
    virtual void UnregisterMessageHandlers() {} // before the manager lets go of it

    // Each frame of a networked game: apply what came in, then say whether and what to send.
    virtual void ProcessStateUpdates() {}
    virtual bool HasStateChanges() const { return false; }
    virtual BFRef<BFObjectStateUpdate> MakeStateUpdate(); // what changed; null when there is nothing to send
    virtual BFRef<BFObjectStateUpdate> GetSyncRecord();   // the whole state
    virtual const BFObjectState* GetSyncSource() const { return nullptr; }
    virtual void OnOwnerRestored() {} // a replay that played on this machine has ended

    std::int32_t GetObjectID() const { return mObjectID; }
    void SetObjectID(std::int32_t id) { mObjectID = id; }
    std::uint8_t GetOwnerSlot() const { return mOwnerSlot; } // a machine
    void SetOwnerSlot(std::uint8_t machine) { mOwnerSlot = machine; }
    std::uint8_t GetControllerSlot() const { return mControllerSlot; } // a player
    void SetControllerSlot(std::uint8_t slot) { mControllerSlot = slot; }
    void SetControlState(ControlState state) { mControlState = state; }

    bool IsOwnedBy(std::uint8_t machine) const { return mOwnerSlot == machine; }
    bool IsLocallyOwned() const;
    bool IsLocalPlayerControlled() const { return mControlState == kLocalPlayer; }
    bool IsNotPlayerControlled() const;

    bool IsNetDirty() const { return mNetDirty; } // its whole state is due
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
    float mNextSyncTime = 0; // in seconds of the game's clock
    std::uint8_t mOwnerSlot = kNoSlot;
    std::uint8_t mControllerSlot = kNoSlot;
    bool mNetDirty = false;
};
