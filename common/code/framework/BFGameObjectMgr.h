#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameObject.h"
#include "common/code/framework/BFMemberCallback.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <vector>

// Keeps every game object under its index, the object id that all machines share. Messages create, load and
// delete objects, reach the one whose id is their first payload, and carry the states from machine to
// machine.
class BFGameObjectMgr : public BFRunnable, private BFSingleton<BFGameObjectMgr> {
public:
    struct GameObjectRec {
        BFRef<BFGameObject> object;
        bool marked = false;                             // for deletion
        std::uint8_t savedOwner = BFGameObject::kNoSlot; // while a replay owns it
    };
    struct HandlerRec;

    // Ids come from other machines and saved games. No mission has nearly as many objects.
    static constexpr std::int32_t kMostObjects = 65536;

    static BFGameObjectMgr* Instance() { return Create(); } // made on the first call
    static void Destroy();
    ~BFGameObjectMgr() override;

    // The handlers of an object for a message id form a chain, called in the order of their registration.
    // Objects release their chains when they go.
    void RegisterMessageHandler(std::uint16_t id, std::int32_t index, BFMemberCallback handler);
    void ReleaseHandlerChain(std::uint16_t id, std::int32_t index);
    void ClearGameObjectMessageHandlers(); // names the objects that did not

    std::int32_t AllocateObjectIndex(); // the lowest free one, for a message that creates an object; -1: full
    bool IsObjectIndexActive(std::int32_t index) const;   // there, and not about to be deleted
    BFGameObject* GetObject(std::int32_t index) const;    // null when there is none
    template <class T> static T* Find(std::int32_t index) // null also for an object of another kind
    {
        return dynamic_cast<T*>(Instance()->GetObject(index));
    }
    // Takes the place of an object already there. Null when the class is unknown.
    BFGameObject* CreateObjectAt(std::uint16_t classID, std::int32_t index, std::uint8_t ownerMachine,
                                 std::uint8_t controller);
    void DeleteObject(std::int32_t index); // when it is marked for deletion
    void ResetObjects();

    BFRef<BFGameMessage> BuildObjectUpdate(BFGameObject& object) const; // null when there is nothing to tell
    void SendAllObjectStates(std::uint8_t machine);
    void SetStateBroadcast(bool on);

    int Initialize() override;
    void Update() override;
    void Notify(std::int32_t what) override;
    void Release() override; // empties the world; the manager goes on
    const char* GetName() const override { return "Object Manager"; }
    std::uint16_t GetClassID() const override { return 37; }
    void ReadBin(std::istream& in) override; // posts the messages that load the objects
    void WriteBin(std::ostream& out) const override;

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<BFGameObjectMgr>;

    struct MessageRow {
        bool listening = false;          // to the message manager
        std::vector<HandlerRec*> chains; // by object index
    };

    BFGameObjectMgr();
    GameObjectRec* GetRecord(std::int32_t index) const { return mRecords.Get(std::uint32_t(index)); }
    void RemoveObject(std::uint32_t index);
    void FreeReleasedHandlers();
    template <class Visit> void VisitObjects(const Visit& visit) const
    {
        for (std::uint32_t i = mRecords.GetSize(); i-- > 0;) {
            if (GameObjectRec* record = mRecords.Get(i)) { // the table may have changed in the last visit
                const BFRef<BFGameObject> object = record->object;
                visit(*object);
            }
        }
    }
    void AnnounceObjects() const; // to objects that wait for others to be there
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
    BFArray<std::uint8_t> mUsed;      // indices given out; the object may still be on its way
    std::vector<MessageRow> mMessages;
    std::vector<HandlerRec*> mReleasedHandlers; // until the next update: one of them may be running
    std::vector<std::int32_t> mDoomed;          // objects to delete with the next update
    std::int32_t mHighestIndex = -1;
    std::uint32_t mGameState = 0; // the game state's word
    bool mStateBroadcast = false;
    bool mHasLostObject = false; // one of those that came as bytes could not be read
};
