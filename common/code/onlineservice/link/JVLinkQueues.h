#pragma once

#include "common/code/onlineservice/link/JVMessage.h"

#include <list>

// Determines the order in both queues (by priority, 0 first, then kLatestOnly, then key) and which older
// message a new one replaces.
struct JVQueueRank {
    JVQueueRank(const JVMessage& message, std::int16_t number)
        : kind(message.GetKind()), flags(message.GetFlags()), key(number)
    {
    }
    JVMessageKind kind;
    std::uint8_t flags;
    std::int16_t key;
};

// Outgoing messages, already encoded as frames.
class JVSendQueue {
public:
    // These return false if the message is too long to be sent.
    bool Push(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers);
    bool Append(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers); // after all others
    JVBytes TakeBatch(std::size_t budget) const; // the first frames that fit into the budget, at least one
    void DropSent(std::size_t bytes);            // removes the frames that these bytes contain completely
    std::size_t GetCount() const { return mEntries.size(); }
    const JVBytes& GetFirst() const { return mEntries.front().frame; }

private:
    struct Entry {
        JVQueueRank rank;
        JVBytes frame;
    };
    std::list<Entry> mEntries;
};

class JVReceiveQueue {
public:
    void Push(std::int16_t key, std::unique_ptr<JVMessage> message);
    void Append(std::int16_t key, std::unique_ptr<JVMessage> message);
    std::unique_ptr<JVMessage> Pop(); // null if empty
    std::size_t GetCount() const { return mEntries.size(); }

private:
    struct Entry {
        JVQueueRank rank;
        std::unique_ptr<JVMessage> message;
    };
    std::list<Entry> mEntries;
};
