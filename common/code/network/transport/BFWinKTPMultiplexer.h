#pragma once

#include "common/code/network/transport/BFKTPMultiplexer.h"
#include "platform/net/Socket.h"

#include <array>
#include <map>

// A multiplexer with a real UDP socket.
class BFWinKTPMultiplexer final : public BFKTPMultiplexer {
public:
    BFWinKTPMultiplexer(const BFAddress& local, const BFKTPSettings& settings, std::uint16_t firstPort);
    ~BFWinKTPMultiplexer() override;

    void ListenAtLoopback() override;
    int SendTo(const BFAddress& destination, std::span<const std::uint8_t> bytes) override;

private:
    bool Receive(BFAddress& sender, std::size_t& length) override;
    bool ReceiveFrom(net::Socket& socket, BFAddress& sender, std::size_t& length);
    bool OpenSocket();
    bool OpenBroadcasts();

    const std::uint16_t mFirstPort; // receives broadcasts for all copies of the game on this machine
    net::Socket mSocket;
    net::Socket mBroadcasts;
    std::array<net::Socket, 2> mLoopbacks;            // bound to mFirstPort and to this copy's own port
    std::map<BFAddress, net::Socket*> mLoopbackPeers; // peers to answer through a loopback socket
};
