/*
 * Keeps messages in arrival order and holds a reference to each until it is popped or cleared, so
 * a queued message cannot return to its pool.
 */
#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/framework/BFGameMessage.h"

#include <deque>
#include <utility>

// A first-in, first-out queue of messages.
class BFGameMessageQueue {
public:
    void Push(BFGameMessage& message) { mMessages.push_back(&message); }
    BFRef<BFGameMessage> Pop() // null if the queue is empty
    {
        if (mMessages.empty()) {
            return {};
        }
        BFRef<BFGameMessage> first = std::move(mMessages.front());
        // Must follow the move, since it destroys the front element.
        mMessages.pop_front();
        return first;
    }
    void Clear() { mMessages.clear(); }
    bool IsEmpty() const { return mMessages.empty(); }
    void Swap(BFGameMessageQueue& other) { mMessages.swap(other.mMessages); }

private:
    std::deque<BFRef<BFGameMessage>> mMessages;
};
