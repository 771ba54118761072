/*
 * Routes a message along one path: Post queues it during a hold or hands it to Dispatch, which
 * passes remote destinations to the network callback and local ones to Deliver, which calls the
 * handlers of its id. Deferred messages skip Dispatch and reach Deliver from Update. Unregistering
 * only flags a record, so a handler may change the list it is being called from; Update erases the
 * flagged records before it delivers. The free functions at the end set a destination and pick one
 * of these entries.
 */
#include "common/code/framework/OzeMessageMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameRulesMgr.h"

#include <algorithm>

OzeMessageMgr::OzeMessageMgr() : mHandlers(kHighestMessageId + 1) {}

OzeMessageMgr::~OzeMessageMgr() = default;

void OzeMessageMgr::Post(BFGameMessage& message, BFStreamable* sender)
{
    if (mHoldCount > 0) {
        mHeld.Push(message);
    } else {
        Dispatch(message, sender);
    }
}

void OzeMessageMgr::Dispatch(BFGameMessage& message, BFStreamable* sender)
{
    if (!message.IsLocalOnly()) {
        // Must be read before the local destination is removed below. With destination 0b1001 on
        // machine 0 it is true, the network gets 0b1000, and the message is still delivered here.
        const bool forUs = message.IsForLocalSlot();
        if (message.HasRemoteDestination()) {
            message.RemoveLocalDestination(); // the other machines must not send it back
            if (mSendRemote) {
                mSendRemote(message, sender);
            }
        }
        if (!forUs) {
            return;
        }
    }
    Deliver(message);
}

void OzeMessageMgr::Deliver(BFGameMessage& message)
{
    if (message.GetID() > kHighestMessageId) {
        BFErrorRecord("OzeMessageMgr::Dispatch") << "Message id " << message.GetID() << " is out of range\n";
        return;
    }
    const BFRef<BFGameMessage> hold(&message); // a handler may drop the last other reference
    // A record inserted behind the current one is still reached by this message, one inserted
    // ahead of it is not.
    for (const HandlerRecord& handler : mHandlers[message.GetID()]) {
        if (!handler.removed) {
            handler.callback.Invoke(message);
        }
    }
}

void OzeMessageMgr::PostDeferred(BFGameMessage& message)
{
    mDeferred.Push(message);
}

void OzeMessageMgr::PostIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender)
{
    if (IsAuthority(team)) {
        Post(message, sender);
    }
}

void OzeMessageMgr::SendIfAuthority(std::uint8_t team, BFGameMessage& message, BFStreamable* sender)
{
    if (!IsAuthority(team)) {
        return;
    }
    if (message.HasRemoteDestination() && mSendRemote) {
        mSendRemote(message, sender);
    }
    // Update calls Deliver without looking at the destination, so this machine handles the message
    // even if it is addressed only to others, and the network does not get it twice.
    PostDeferred(message);
}

void OzeMessageMgr::RegisterHandler(std::uint16_t id, BFMemberCallback callback, int priority)
{
    if (id > kHighestMessageId) {
        BFErrorRecord("OzeMessageMgr::RegisterHandler") << "Message id " << id << " is out of range\n";
        return;
    }
    UnregisterHandler(id, callback.GetKey());
    std::list<HandlerRecord>& handlers = mHandlers[id];
    // Stops at the first record of equal or lower priority, which puts the new one ahead of its
    // equals. With priorities 5 and 0 in the list, another 0 goes between them.
    const auto next = std::ranges::find_if(
        handlers, [priority](const HandlerRecord& handler) { return handler.priority <= priority; });
    handlers.insert(next, {std::move(callback), priority, false});
}

void OzeMessageMgr::UnregisterHandler(std::uint16_t id, BFObjectKey object)
{
    if (id > kHighestMessageId) {
        return;
    }
    for (HandlerRecord& handler : mHandlers[id]) {
        if (!handler.removed && handler.callback.GetKey() == object) {
            handler.removed = true; // erased by Update, as the list may be in use
            mDirtyIds.push_back(id);
        }
    }
}

void OzeMessageMgr::UnregisterObject(BFObjectKey object)
{
    for (std::uint16_t id = 0; id <= kHighestMessageId; ++id) {
        UnregisterHandler(id, object);
    }
}

bool OzeMessageMgr::HasHandlerFor(BFObjectKey object) const
{
    return std::ranges::any_of(mHandlers, [object](const std::list<HandlerRecord>& handlers) {
        return std::ranges::any_of(
            handlers, [object](const HandlerRecord& handler) { return handler.callback.GetKey() == object; });
    });
}

void OzeMessageMgr::Update()
{
    // An id can be listed twice, and the second pass then finds nothing to remove. Erasing here
    // requires that no Deliver loop is running over these lists.
    for (const std::uint16_t id : mDirtyIds) {
        mHandlers[id].remove_if([](const HandlerRecord& handler) { return handler.removed; });
    }
    mDirtyIds.clear();

    BFGameMessageQueue due; // messages that handlers defer now wait for the next update
    due.Swap(mDeferred);
    while (const BFRef<BFGameMessage> message = due.Pop()) {
        Deliver(*message);
    }
}

void OzeMessageMgr::Release()
{
    if (!IsReleased()) {
        std::ranges::for_each(mHandlers, [](std::list<HandlerRecord>& handlers) { handlers.clear(); });
        mDirtyIds.clear();
        BFRunnable::Release();
    }
}

int OzeMessageMgr::InitCreators()
{
    // The message starts with id 0 and gets its real id when it is read from a stream.
    BFClassUtils::Get()->RegisterCreator(27, [] { return BFRef<BFStreamable>(BFGameMessage::Create(0)); });
    return 0;
}

int OzeMessageMgr::InitHandlers()
{
    static constexpr BFHandlerRow<OzeMessageMgr> kRows[] = {
        {kMsgHoldDispatch, &OzeMessageMgr::HandleDispatchHold}};
    return RegisterHandlers(*this, kRows);
}

void OzeMessageMgr::HandleDispatchHold(const BFGameMessage& message)
{
    bool hold = false;
    if (!message.Read(hold)) {
        return;
    }
    if (hold) {
        // Holds nest: after two holds the first release lowers the count to 1 and delivers
        // nothing, the second reaches 0 and empties the queue.
        ++mHoldCount;
    } else if (mHoldCount > 0 && --mHoldCount == 0) {
        // The count is already 0, so what a handler posts now goes out ahead of the messages still
        // waiting.
        while (const BFRef<BFGameMessage> held = mHeld.Pop()) {
            Dispatch(*held);
        }
    }
}

void PostToLocalSlot(BFGameMessage& message)
{
    message.SetDestination(GetLocalMachine());
    OzeMessageMgr::Get()->Post(message);
}

void DispatchMessageToLocal(BFGameMessage& message)
{
    message.SetDestination(GetLocalMachine());
    OzeMessageMgr::Get()->PostDeferred(message);
}

void PostToMachine(std::uint8_t machine, BFGameMessage& message)
{
    message.SetDestination(machine);
    OzeMessageMgr::Get()->Post(message);
}

void PostMessageToTeamMask0(std::uint8_t team, BFGameMessage& message)
{
    message.SetDestinationTeamMask0(team);
    OzeMessageMgr::Get()->Post(message);
}

void PostMessageToTeamMask2(std::uint8_t team, BFGameMessage& message)
{
    message.SetDestinationTeamMask2(team);
    OzeMessageMgr::Get()->Post(message);
}

void SendMessageToTeamMask0(std::uint8_t team, BFGameMessage& message)
{
    message.SetDestinationTeamMask0(team);
    OzeMessageMgr::Get()->PostIfAuthority(team, message);
}

// The sender reaches only the network callback; Deliver does not pass it to local handlers.
void SendMessageToTeamMask1(std::uint8_t team, BFGameMessage& message, BFStreamable* sender)
{
    message.SetDestinationTeamMask1(team);
    OzeMessageMgr::Get()->PostIfAuthority(team, message, sender);
}

void SendMessageToTeamMask3(std::uint8_t team, BFGameMessage& message)
{
    message.SetDestinationTeamMask3(team);
    OzeMessageMgr::Get()->PostIfAuthority(team, message);
}
