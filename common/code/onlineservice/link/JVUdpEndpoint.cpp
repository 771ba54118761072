/*
 * Lets many connections share UDP sockets: JVUdpEndpointAcquire finds or opens an endpoint and
 * gives the peer an id, Poll hands received datagrams to the peer whose id they carry, and Release
 * takes the id back. sEndpoints owns the endpoints, so an acquired pointer is valid until the last
 * id there is released.
 */
#include "common/code/onlineservice/link/JVUdpEndpoint.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <memory>

namespace {
std::map<std::uint16_t, std::unique_ptr<JVUdpEndpoint>> sEndpoints; // by port
}

JVUdpEndpoint* JVUdpEndpointAcquire(std::uint32_t bindAddress, std::uint16_t& localPort, std::uint16_t& id,
                                    JVUdpPeer& peer, bool isExact)
{
    constexpr std::size_t kMostByChance = 32766; // a fuller endpoint only takes peers that request its port
    const auto found =
        isExact ? sEndpoints.find(localPort) : std::ranges::find_if(sEndpoints, [](const auto& entry) {
            return entry.second->GetPeerCount() <= kMostByChance;
        });
    if (found != sEndpoints.end()) {
        JVUdpEndpoint& endpoint = *found->second;
        if (!endpoint.AllocateId(id)) {
            return nullptr;
        }
        endpoint.Register(id, peer);
        return &endpoint;
    }
    auto endpoint = std::make_unique<JVUdpEndpoint>();
    if (!endpoint->Open(bindAddress, localPort, isExact) || !endpoint->AllocateId(id)) {
        return nullptr;
    }
    endpoint->Register(id, peer);
    // After Open, localPort equals mPort, so the key is the one by which Release erases the entry.
    return (sEndpoints[localPort] = std::move(endpoint)).get();
}

bool JVUdpEndpoint::Open(std::uint32_t bindAddress, std::uint16_t& localPort, bool isExact)
{
    constexpr int kFirstPort = 1024, kPorts = 65536 - kFirstPort;
    if (mSocket.OpenDatagram() && mSocket.SetNonBlocking(true)) {
        if (isExact) {
            mPort = localPort;
            if (mSocket.Bind(0, mPort)) {
                return true;
            }
        } else {
            const int start = std::max<int>(localPort, kFirstPort) - kFirstPort;
            // Tries the ports from 1024 up once, wrapping at the end: if the start is 65535, i = 1
            // gives 1024 + 64512 % 64512 = 1024.
            for (int i = 0; i < kPorts; ++i) {
                mPort = std::uint16_t(kFirstPort + (start + i) % kPorts);
                if (mSocket.Bind(bindAddress, mPort)) {
                    localPort = mPort;
                    return true;
                }
            }
        }
    }
    mSocket.Close();
    return false;
}

bool JVUdpEndpoint::AllocateId(std::uint16_t& id)
{
    if (!mFreeIds.empty()) {
        id = mFreeIds.front();
        mFreeIds.pop_front();
        return true;
    }
    // Another increment would wrap to 0, which is kNewcomers. The first id handed out is 1.
    if (mLastId == std::numeric_limits<std::uint16_t>::max()) {
        return false;
    }
    id = ++mLastId;
    return true;
}

void JVUdpEndpoint::Release(std::uint16_t id)
{
    if (mPeers.erase(id) == 0) {
        return;
    }
    if (mPeers.empty()) {
        // This destroys the object itself, so nothing after it may touch a member.
        sEndpoints.erase(mPort);
    } else if (id != kNewcomers) {
        // Id 0 must not get here, or AllocateId would hand it out. Queueing at the back reuses the
        // longest unused id first, so late datagrams are less likely to reach a new owner.
        mFreeIds.push_back(id);
    }
}

void JVUdpEndpoint::Poll()
{
    constexpr int kMostAtOnce = 1000;
    constexpr std::size_t kIdPlace = 2, kShortest = 8;
    for (int i = 0; i < kMostAtOnce; ++i) {
        JVDatagram datagram;
        // This overload doesn't grow the buffer, so EnsureReceiveBuffer must have made it large
        // enough for the expected datagrams.
        const int received = mSocket.ReceiveFrom(mBuffer, datagram.address, datagram.port, false);
        if (received <= 0) {
            return;
        }
        if (std::size_t(received) < kShortest) {
            continue;
        }
        std::uint16_t id = 0;
        std::memcpy(&id, &mBuffer[kIdPlace], sizeof id);
        if (const auto peer = mPeers.find(id); peer != mPeers.end()) {
            datagram.bytes.assign(mBuffer.begin(), mBuffer.begin() + received);
            // A peer must not release the endpoint's last id in here, as the loop goes on using
            // the endpoint.
            peer->second->EnqueueInbound(std::move(datagram));
        }
    }
}

bool JVUdpEndpoint::Send(const JVDatagram& datagram)
{
    return mSocket.SendTo(datagram.bytes, datagram.address, datagram.port) == int(datagram.bytes.size());
}

bool JVUdpEndpoint::EnsureReceiveBuffer(std::size_t size)
{
    constexpr std::size_t kLargest = 4096;
    // The buffer is shared, so a smaller request doesn't shrink it. A request for 5000 grows it to
    // 4096 and returns false.
    if (size > mBuffer.size()) {
        mBuffer.resize(std::min(size, kLargest));
    }
    return size <= kLargest;
}
