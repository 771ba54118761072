// Message handlers of individual game objects.
#include "common/code/framework/BFGameObjectMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryPool.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <optional>
#include <utility>

struct BFGameObjectMgr::HandlerRec {
    // Filled on registration and reset before the record returns to the pool, so a pooled record
    // keeps no callback.
    std::optional<BFMemberCallback> callback;
    HandlerRec* next = nullptr;
};

template <> inline constexpr std::uint32_t kBFElementSize<BFGameObjectMgr::HandlerRec> = 12;

namespace {

constexpr std::size_t kFirstChains = 32;

BFMemoryPool<BFGameObjectMgr::HandlerRec>& GetPool()
{
    static auto* pool =
        new BFMemoryPool<BFGameObjectMgr::HandlerRec>(256, 20, 1, "BFGameObjectMgr::HandlerRec");
    return *pool; // outlives the manager
}

} // namespace

void BFGameObjectMgr::RegisterMessageHandler(std::uint16_t id, std::int32_t index, BFMemberCallback handler)
{
    if (id >= mMessages.size() || index < 0 || index >= kMostObjects) {
        BFErrorRecord("BFGameObjectMgr::RegisterMessageHandler")
            << "Refused message " << id << " for object " << index << '\n';
        return;
    }
    MessageRow& row = mMessages[id];
    // The first handler for an id subscribes the manager itself. Later ones are only chained, so
    // each message arrives here once, however many objects listen.
    if (!std::exchange(row.listening, true)) {
        OzeMessageMgr::Get()->RegisterHandler(
            id, BFMemberCallback(this, &BFGameObjectMgr::HandleGameObjectMessage));
    }
    if (row.chains.size() <= std::size_t(index)) {
        // Index 5 gives 32 entries, index 40 gives 41. Growing can move the entries, so a delivery
        // must not keep a pointer into them.
        row.chains.resize(std::max(kFirstChains, std::size_t(index) + 1));
    }
    // Points to the link instead of the record, so an empty chain needs no special case.
    HandlerRec** end = &row.chains[std::size_t(index)];
    while (*end) {
        end = &(*end)->next;
    }
    *end = GetPool().Allocate();
    (*end)->callback.emplace(std::move(handler));
}

void BFGameObjectMgr::ReleaseHandlerChain(std::uint16_t id, std::int32_t index)
{
    // A negative index becomes a huge unsigned value and fails the second test.
    if (id >= mMessages.size() || std::size_t(index) >= mMessages[id].chains.size()) {
        return;
    }
    // The table entry is empty at once, so a new object at this index starts its own chain while
    // the old records await the next update.
    HandlerRec* handler = std::exchange(mMessages[id].chains[std::size_t(index)], nullptr);
    while (handler) {
        mReleasedHandlers.push_back(handler);
        handler = std::exchange(handler->next, nullptr); // ends a delivery in progress
    }
}

void BFGameObjectMgr::FreeReleasedHandlers()
{
    for (HandlerRec* handler : mReleasedHandlers) {
        handler->callback.reset();
        GetPool().Free(handler);
    }
    mReleasedHandlers.clear();
}

void BFGameObjectMgr::ClearGameObjectMessageHandlers()
{
    for (std::size_t id = mMessages.size(); id-- > 0;) {
        for (std::size_t index = mMessages[id].chains.size(); index-- > 0;) {
            if (mMessages[id].chains[index]) {
                BFErrorRecord("BFGameObjectMgr::ClearGameObjectMessageHandlers", 1489)
                    << "did not clean up game object id: " << index << '\n';
                ReleaseHandlerChain(std::uint16_t(id), std::int32_t(index));
            }
        }
        // HandleGameObjectMessage reports a message for a row without entries as unregistered.
        mMessages[id].chains = {};
    }
}

void BFGameObjectMgr::HandleGameObjectMessage(const BFGameMessage& message)
{
    const std::vector<HandlerRec*>& chains = mMessages[message.GetID()].chains;
    std::int32_t index = -1;
    message.GetInt(0, index);
    if (chains.empty()) {
        BFErrorRecord("BFGameObjectMgr::HandleGameObjectMessage", 1574)
            << "unregistered message id: " << message.GetID() << " sent to game object id: " << index << '\n';
        return;
    }
    // Catches negative indices too, including the -1 that stays if the message has no id.
    if (std::size_t(index) >= chains.size()) {
        return;
    }
    const BFRef<BFGameObject> object(GetObject(index)); // a handler may delete it
    // The next link is read after the call, so a handler appended meanwhile still gets this
    // message, and a released chain ends here. Its records remain allocated until the next update.
    for (const HandlerRec* handler = chains[std::size_t(index)]; handler; handler = handler->next) {
        handler->callback->Invoke(message);
    }
}
