#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"
#include "common/code/onlineservice/link/JVSocket.h"

#include <deque>
#include <map>

struct JVDatagram {
    std::uint32_t address = 0; // source or destination
    std::uint16_t port = 0;
    JVBytes bytes;
};

// Receives the datagrams for one id at an endpoint.
class JVUdpPeer {
public:
    virtual ~JVUdpPeer() = default;
    virtual void EnqueueInbound(JVDatagram datagram) { mInbound.push_back(std::move(datagram)); }

protected:
    std::deque<JVDatagram> mInbound;
};

// A UDP socket shared by many connections. Each has an id, which all datagrams for it contain.
class JVUdpEndpoint {
public:
    static constexpr std::uint16_t kNewcomers = 0; // the id in datagrams that open a connection

    bool Open(std::uint32_t bindAddress, std::uint16_t& localPort, bool isExact);
    bool AllocateId(std::uint16_t& id);
    void Register(std::uint16_t id, JVUdpPeer& peer) { mPeers[id] = &peer; }
    void Release(std::uint16_t id); // releasing the last id deletes the endpoint

    void Poll(); // passes received datagrams to their peers
    bool Send(const JVDatagram& datagram);
    bool EnsureReceiveBuffer(std::size_t size); // false if the size exceeds the limit
    std::size_t GetPeerCount() const { return mPeers.size(); }
    std::uint16_t GetPort() const { return mPort; }
    net::Socket& GetSocket() { return mSocket.GetSocket(); } // to wait for its events

private:
    std::uint16_t mPort = 0;
    JVSocket mSocket;
    JVBytes mBuffer = JVBytes(32);
    std::map<std::uint16_t, JVUdpPeer*> mPeers;
    std::deque<std::uint16_t> mFreeIds; // released ids, reused before new ones
    std::uint16_t mLastId = 0;
};

// Registers a peer at an existing or a new endpoint; null on failure. Unless isExact is set, localPort is
// only where the search for a free port starts.
JVUdpEndpoint* JVUdpEndpointAcquire(std::uint32_t bindAddress, std::uint16_t& localPort, std::uint16_t& id,
                                    JVUdpPeer& peer, bool isExact);
