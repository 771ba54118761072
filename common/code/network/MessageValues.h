#pragma once

class BFGameMessage;

// What the values of a message may be. It is asked once for each message that has come from outside and has
// the right to be said, so whoever handles it may count on places on the map and on numbers that are some.
class MessageValues {
public:
    static bool AreSound(const BFGameMessage& message);
};
