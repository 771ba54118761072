#pragma once

#include "common/code/framework/BFGameMessageQueue.h"
#include "common/code/framework/BFMemberCallback.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <list>
#include <vector>

// Hands every message to the handlers registered for its id on this machine, and to the network when it is
// for others. A post is delivered at once, also from inside a handler, unless message 906 holds the dispatch.
class OzeMessageMgr : public BFRunnable, public BFSingleton<OzeMessageMgr> {
public:
    static constexpr std::uint16_t kHighestMessageId = 3200;
    using RemoteSender = void (*)(BFGameMessage& message, BFStreamable* sender);

    ~OzeMessageMgr() override;

    void Post(BFGameMessage& message, BFStreamable* sender = nullptr);
    void Dispatch(BFGameMessage& message, BFStreamable* sender = nullptr); // past a hold
    void PostDeferred(BFGameMessage& message);                             // with the next update
    // Only where the local machine is the team's authority.
    void PostIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender = nullptr);
    void SendIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender = nullptr);

    // An object has at most one handler for an id. Higher priorities are called first, and of equals the
    // newest.
    void RegisterHandler(std::uint16_t id, BFMemberCallback callback, int priority = 0);
    void UnregisterHandler(std::uint16_t id, const void* object);
    void UnregisterObject(const void* object); // from all ids
    bool HasHandlerFor(const void* object) const;
    std::uint16_t GetHighestMessageId() const { return kHighestMessageId; }

    void SetRemoteSender(RemoteSender sender)
    {
        mSendRemote = sender;
    } // the network manager, once there is one

    void Update() override;
    void Release() override;
    const char* GetName() const override { return "Messaging"; }
    std::uint16_t GetClassID() const override { return 28; }

protected:
    int InitCreators() override;
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeMessageMgr>;

    struct HandlerRecord {
        BFMemberCallback callback;
        int priority;
        bool removed;
    };

    OzeMessageMgr();
    void Deliver(BFGameMessage& message);
    void HandleDispatchHold(const BFGameMessage& message);

    std::vector<std::list<HandlerRecord>>
        mHandlers;                        // by message id; lists, as handlers come and go during a walk
    std::vector<std::uint16_t> mDirtyIds; // with removed records, unlinked by the next update
    BFGameMessageQueue mHeld;
    BFGameMessageQueue mDeferred;
    int mHoldCount = 0;
    RemoteSender mSendRemote = nullptr;
};

// One row of the table with which a class registers its handlers.
template <class T> struct BFHandlerRow {
    std::uint16_t id;
    void (T::*method)(const BFGameMessage&);
    int priority = 0;
};

template <class T, std::size_t N> int RegisterHandlers(T& object, const BFHandlerRow<T> (&rows)[N])
{
    for (const BFHandlerRow<T>& row : rows) {
        OzeMessageMgr::Get()->RegisterHandler(row.id, BFMemberCallback(&object, row.method), row.priority);
    }
    return 0;
}

template <class T, std::size_t N> void UnregisterHandlers(const T& object, const BFHandlerRow<T> (&rows)[N])
{
    for (const BFHandlerRow<T>& row : rows) {
        OzeMessageMgr::Get()->UnregisterHandler(row.id, &object);
    }
}

void PostToLocalSlot(BFGameMessage& message);
void PostToLocalSlot(std::uint16_t id, bool value); // a message with only that
void DispatchMessageToLocal(BFGameMessage& message); // with the next update
void PostMessageToTeamMask0(std::uint8_t team, BFGameMessage& message);
void PostMessageToTeamMask2(std::uint8_t team, BFGameMessage& message);
void SendMessageToTeamMask0(std::uint8_t team, BFGameMessage& message); // from the team's authority only
void SendMessageToTeamMask1(std::uint8_t team, BFGameMessage& message, BFStreamable* sender = nullptr);
