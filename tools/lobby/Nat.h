#pragma once

#include "common/code/onlineservice/link/JVPeerLink.h"

#include <list>
#include <random>

// Tells players how it sees the port of their game: they ask over a link of their own, and send what they get
// as an answer from that port.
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
    JVSocket mTokens; // where they come
    std::uint16_t mTokenPort = 0;
    std::list<Player> mPlayers;
    // Games outlive a restart of the service: theirs must not pass for a new one.
    std::int32_t mLastToken = std::int32_t(std::random_device()() & 0x3FFFFFFF);
};
