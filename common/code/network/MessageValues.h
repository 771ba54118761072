#pragma once

class BFGameMessage;

// Validates the values of each permitted message from the network, so that its handlers can rely on finite
// numbers and on positions within the map.
class MessageValues {
public:
    static bool AreSound(const BFGameMessage& message);
};
