#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

#include <list>
#include <mutex>
#include <optional>

// A message from the service, queued for a listener.
struct JVQueuedMessage {
    std::uint8_t type = 0;
    JVMessageTree tree;
    std::int32_t origin = 0; // the id of the server that sent it

    // The event's id; for a reply, the number of its request. 0 if the message has no readable number.
    std::uint16_t GetEventId() const;
    bool Matches(std::uint16_t eventId) const; // the type alone also counts as an id
};

// Holds messages between their link and their listener.
class JVEventQueue {
public:
    void Push(JVQueuedMessage message); // drops messages without an event id: Take couldn't find them
    std::uint16_t PeekEventId() const;  // event id of the first message; 0 if empty
    std::optional<JVQueuedMessage> Take(std::uint16_t eventId); // the first match
    void Clear();

private:
    mutable std::mutex mMutex;
    std::list<JVQueuedMessage> mMessages;
};
