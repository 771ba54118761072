#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameObject.h"
#include "common/code/framework/BFMemberCallback.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <vector>

// Owns all game objects, indexed by the object id that all machines share. Messages create, load and delete
// objects. A message whose first payload is an object id is passed to that object, and state updates keep the
// other machines in sync.
class BFGameObjectMgr : public BFRunnable, private BFSingleton<BFGameObjectMgr> {
public:
    struct GameObjectRec {
        BFRef<BFGameObject> object;
        bool marked = false;                             // will be deleted by the next update
        std::uint8_t savedOwner = BFGameObject::kNoSlot; // restored when a replay ends
    };
    struct HandlerRec;

    // Guards against damaged ids from other machines or saved games. No mission has nearly as many objects.
    static constexpr std::int32_t kMostObjects = 65536;

    static BFGameObjectMgr* Instance() { return Create(); } // creates the instance on the first call
    static void Destroy();
    ~BFGameObjectMgr() override;

    // The handlers of an object for a message id form a chain, called in the order of their registration.
    // Objects must release their chains before they are deleted.
    void RegisterMessageHandler(std::uint16_t id, std::int32_t index, BFMemberCallback handler);
    void ReleaseHandlerChain(std::uint16_t id, std::int32_t index);
    void ClearGameObjectMessageHandlers(); // logs objects that left handlers behind

    std::int32_t AllocateObjectIndex(); // the lowest free one, for a new object; -1 if none is free
    bool IsObjectIndexActive(std::int32_t index) const;   // exists and isn't marked for deletion
    BFGameObject* GetObject(std::int32_t index) const;    // null if there is none
    template <class T> static T* Find(std::int32_t index) // null also for an object of another class
    {
        return dynamic_cast<T*>(Instance()->GetObject(index));
    }
    // Replaces any object that has this index. Returns null if the class is unknown.
    BFGameObject* CreateObjectAt(std::uint16_t classID, std::int32_t index, std::uint8_t ownerMachine,
                                 std::uint8_t controller);
    void DeleteObject(std::int32_t index); // only if it is marked for deletion
    void ResetObjects();

    BFRef<BFGameMessage> BuildObjectUpdate(BFGameObject& object) const; // null if there is nothing to send
    void SendAllObjectStates(std::uint8_t machine);
    void SetStateBroadcast(bool on);

    int Initialize() override;
    void Update() override;
    void Notify(std::int32_t what) override;
    void Release() override; // deletes all objects; the manager stays usable
    const char* GetName() const override { return "Object Manager"; }
    std::uint16_t GetClassID() const override { return 37; }
    void ReadBin(std::istream& in) override; // posts the messages that load the objects
    void WriteBin(std::ostream& out) const override;

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<BFGameObjectMgr>;

    struct MessageRow {
        bool listening = false;          // registered with the message manager
        std::vector<HandlerRec*> chains; // by object index
    };

    BFGameObjectMgr();
    GameObjectRec* GetRecord(std::int32_t index) const { return mRecords.Get(std::uint32_t(index)); }
    void RemoveObject(std::uint32_t index);
    void FreeReleasedHandlers();
    template <class Visit> void VisitObjects(const Visit& visit) const
    {
        for (std::uint32_t i = mRecords.GetSize(); i-- > 0;) {
            if (GameObjectRec* record = mRecords.Get(i)) { // an earlier visit may have changed the table
                const BFRef<BFGameObject> object = record->object;
                visit(*object);
            }
        }
    }
    void AnnounceObjects() const; // notifies each object that all others exist
    void BroadcastStates() const;

    void HandleGameObjectMessage(const BFGameMessage& message);
    void HandleCreateGameObject(const BFGameMessage& message);
    void HandleLoadGameObject(const BFGameMessage& message);
    void HandleHighestIndex(const BFGameMessage& message);
    void HandleDelete(const BFGameMessage& message);
    void HandleDeleteNow(const BFGameMessage& message);
    void HandleSetOwner(const BFGameMessage& message);
    void HandleStateBroadcast(const BFGameMessage& message);
    void HandlePushStates(const BFGameMessage& message);
    void HandleAnnounce(const BFGameMessage& message);
    void HandlePlayerTakesObject(const BFGameMessage& message);
    void HandleGameStateChanged(const BFGameMessage& message);
    void HandleJoin(const BFGameMessage& message);
    void HandleLeave(const BFGameMessage& message);

    BFArray<GameObjectRec*> mRecords; // by object index
    BFArray<std::uint8_t> mUsed;      // allocated indices; the object may not exist yet
    std::vector<MessageRow> mMessages;
    std::vector<HandlerRec*> mReleasedHandlers; // freed by the next update, as one may be running
    std::vector<std::int32_t> mDoomed;          // objects that the next update deletes
    std::int32_t mHighestIndex = -1;
    std::uint32_t mGameState = 0; // state word of BFGameStateMgr
    bool mStateBroadcast = false;
    bool mHasLostObject = false; // the state of an object being loaded was unreadable
};
