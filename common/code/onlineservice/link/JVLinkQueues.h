#pragma once

#include "common/code/onlineservice/link/JVMessage.h"

#include <list>

// By which both queues order: kind, priority (0 comes first), whether a newer one replaces it, and a number.
struct JVQueueRank {
    JVQueueRank(const JVMessage& message, std::int16_t number)
        : kind(message.GetKind()), flags(message.GetFlags()), key(number)
    {
    }
    JVMessageKind kind;
    std::uint8_t flags;
    std::int16_t key;
};

// Messages that go out, as the bytes of their frames.
class JVSendQueue {
public:
    // False when the message is too long to be sent.
    bool Push(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers);
    bool Append(std::int16_t key, const JVMessage& message, JVCipherContext& ciphers); // behind all others
    JVBytes TakeBatch(std::size_t budget) const; // the first frames below this size, at least one
    void DropSent(std::size_t bytes);            // those that lie within it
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
    std::unique_ptr<JVMessage> Pop(); // null when empty
    std::size_t GetCount() const { return mEntries.size(); }

private:
    struct Entry {
        JVQueueRank rank;
        std::unique_ptr<JVMessage> message;
    };
    std::list<Entry> mEntries;
};
