#pragma once

#include "common/code/framework/BFGameMessageQueue.h"
#include "common/code/framework/BFMemberCallback.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <functional>
#include <list>
#include <vector>

// Passes each message to the handlers registered for its id on this machine, and to the network if it is
// addressed to other machines. Posted messages are delivered immediately, even from inside a handler, unless
// message 906 holds the dispatch.
class OzeMessageMgr : public BFRunnable, public BFSingleton<OzeMessageMgr> {
public:
    static constexpr std::uint16_t kHighestMessageId = 3200;
    using RemoteSender = std::function<void(BFGameMessage& message, BFStreamable* sender)>;

    ~OzeMessageMgr() override;

    // Both deliver immediately to the message's destination. A hold delays only Post.
    void Post(BFGameMessage& message, BFStreamable* sender = nullptr);
    void Dispatch(BFGameMessage& message, BFStreamable* sender = nullptr);
    void PostDeferred(BFGameMessage& message); // only on this machine, in the next update
    // Both do nothing unless this machine is the team's authority. PostIfAuthority posts the message;
    // SendIfAuthority sends it to the other machines immediately and delivers it here in the next update.
    void PostIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender = nullptr);
    void SendIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender = nullptr);

    // An object has at most one handler per id. Handlers with higher priorities are called first; of equal
    // ones, the newest.
    void RegisterHandler(std::uint16_t id, BFMemberCallback callback, int priority = 0);
    void UnregisterHandler(std::uint16_t id, BFObjectKey object);
    void UnregisterObject(BFObjectKey object); // removes all its handlers
    bool HasHandlerFor(BFObjectKey object) const;
    std::uint16_t GetHighestMessageId() const { return kHighestMessageId; }

    void SetRemoteSender(RemoteSender sender) { mSendRemote = std::move(sender); } // set by the network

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
        mHandlers;                        // by message id; lists, as handlers may be added during a dispatch
    std::vector<std::uint16_t> mDirtyIds; // ids whose removed records the next update erases
    BFGameMessageQueue mHeld;
    BFGameMessageQueue mDeferred;
    int mHoldCount = 0;
    RemoteSender mSendRemote;
};

// One row of the table in which a class lists its message handlers.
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

// These post a message, or create one from an id and typed payloads. The notes name the recipients. Delivery
// is immediate except for DispatchMessageToLocal. A team is a rules team such as kPlayersTeam.
void PostToLocalSlot(BFGameMessage& message);                           // this machine
void DispatchMessageToLocal(BFGameMessage& message);                    // this machine, in the next update
void PostToMachine(std::uint8_t machine, BFGameMessage& message);       // that machine
void PostMessageToTeamMask0(std::uint8_t team, BFGameMessage& message); // this machine, if it is in the team
void PostMessageToTeamMask2(std::uint8_t team, BFGameMessage& message); // the team's authority, for requests
// Only the authority sends these. On other machines they do nothing, so all machines can run the same code.
void SendMessageToTeamMask0(std::uint8_t team, BFGameMessage& message); // the authority itself
void SendMessageToTeamMask1(std::uint8_t team, BFGameMessage& message,
                            BFStreamable* sender = nullptr);            // the whole team, including itself
void SendMessageToTeamMask3(std::uint8_t team, BFGameMessage& message); // all others in the team

template <class... Values> void PostToLocalSlot(std::uint16_t id, const Values&... values)
{
    PostToLocalSlot(*BFGameMessage::Create(id, values...));
}
template <class... Values> void DispatchMessageToLocal(std::uint16_t id, const Values&... values)
{
    DispatchMessageToLocal(*BFGameMessage::Create(id, values...));
}
template <class... Values> void PostToMachine(std::uint8_t machine, std::uint16_t id, const Values&... values)
{
    PostToMachine(machine, *BFGameMessage::Create(id, values...));
}
template <class... Values>
void PostMessageToTeamMask0(std::uint8_t team, std::uint16_t id, const Values&... values)
{
    PostMessageToTeamMask0(team, *BFGameMessage::Create(id, values...));
}
template <class... Values>
void PostMessageToTeamMask2(std::uint8_t team, std::uint16_t id, const Values&... values)
{
    PostMessageToTeamMask2(team, *BFGameMessage::Create(id, values...));
}
template <class... Values>
void SendMessageToTeamMask0(std::uint8_t team, std::uint16_t id, const Values&... values)
{
    SendMessageToTeamMask0(team, *BFGameMessage::Create(id, values...));
}
template <class... Values>
void SendMessageToTeamMask1(std::uint8_t team, std::uint16_t id, const Values&... values)
{
    SendMessageToTeamMask1(team, *BFGameMessage::Create(id, values...));
}
template <class... Values>
void SendMessageToTeamMask3(std::uint8_t team, std::uint16_t id, const Values&... values)
{
    SendMessageToTeamMask3(team, *BFGameMessage::Create(id, values...));
}
