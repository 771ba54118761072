#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"
#include "common/code/onlineservice/link/JVSocket.h"

#include <deque>
#include <map>

struct JVDatagram {
    std::uint32_t address = 0; // where it comes from or goes to
    std::uint16_t port = 0;
    JVBytes bytes;
};

// Whoever gets datagrams by his number at an endpoint.
class JVUdpPeer {
public:
    virtual ~JVUdpPeer() = default;
    virtual void EnqueueInbound(JVDatagram datagram) { mInbound.push_back(std::move(datagram)); }

protected:
    std::deque<JVDatagram> mInbound;
};

// One UDP socket for many connections. Each has a number there, which every datagram for it carries.
class JVUdpEndpoint {
public:
    static constexpr std::uint16_t kNewcomers = 0; // whose datagrams have no number yet

    bool Open(std::uint32_t bindAddress, std::uint16_t& localPort, bool isExact);
    bool AllocateId(std::uint16_t& id);
    void Register(std::uint16_t id, JVUdpPeer& peer) { mPeers[id] = &peer; }
    void Release(std::uint16_t id); // the last one closes the endpoint, which is gone then

    void Poll(); // hands on what has come
    bool Send(const JVDatagram& datagram);
    bool EnsureReceiveBuffer(std::size_t size); // false when datagrams may not be as large
    std::size_t GetPeerCount() const { return mPeers.size(); }
    std::uint16_t GetPort() const { return mPort; }
    net::Socket& GetSocket() { return mSocket.GetSocket(); } // to wait for

private:
    std::uint16_t mPort = 0;
    JVSocket mSocket;
    JVBytes mBuffer = JVBytes(32);
    std::map<std::uint16_t, JVUdpPeer*> mPeers;
    std::deque<std::uint16_t> mFreeIds; // given back, and handed out before new ones
    std::uint16_t mLastId = 0;
};

// A place at an endpoint that exists, or at a new one; null when there is none. The port is only where the
// search for a free one starts, unless it has to be exactly this.
JVUdpEndpoint* JVUdpEndpointAcquire(std::uint32_t bindAddress, std::uint16_t& localPort, std::uint16_t& id,
                                    JVUdpPeer& peer, bool isExact);
