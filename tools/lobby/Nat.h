#pragma once

#include "common/code/onlineservice/link/JVPeerLink.h"

#include <list>
#include <random>

// Tells players the public address and port of their game. They ask over a separate link, then send the token
// from the answer out of the game's own port.
class Nat final : JVUdpPeer {
public:
    bool Open();
    std::uint16_t GetPort() const { return mPort; }
    void Update();

private:
    struct Player {
        std::unique_ptr<JVPeerLink> link;
        std::int32_t request = 0, token = 0;
    };
    void Answer(Player& player, const JVMessageTree& question);
    bool OpenTokens(int firstPort);
    void TakeTokens();

    JVUdpEndpoint* mEndpoint = nullptr;
    std::uint16_t mPort = 0, mId = 0;
    JVSocket mTokens;
    std::uint16_t mTokenPort = 0;
    std::list<Player> mPlayers;
    // Random at first: games outlive a restart of this service, and old tokens must not match new ones.
    std::int32_t mLastToken = std::int32_t(std::random_device()() & 0x3FFFFFFF);
};
