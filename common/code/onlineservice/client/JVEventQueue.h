#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

#include <list>
#include <mutex>
#include <optional>

// A message of the service that waits to be told.
struct JVQueuedMessage {
    std::uint8_t type = 0;
    JVMessageTree tree;
    std::int32_t origin = 0; // the server whose link has brought it

    // What it is about: an answer has the number of its request. 0 when it has no readable number.
    std::uint16_t GetEventId() const;
    bool Matches(std::uint16_t eventId) const; // or its type alone
};

// The only place where messages wait between their link and their listener.
class JVEventQueue {
public:
    void Push(JVQueuedMessage message);                         // drops what nobody could take out again
    std::uint16_t PeekEventId() const;                          // of the first one; 0 when empty
    std::optional<JVQueuedMessage> Take(std::uint16_t eventId); // the first that matches
    void Clear();

private:
    mutable std::mutex mMutex;
    std::list<JVQueuedMessage> mMessages;
};
