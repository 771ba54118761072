#include "common/code/network/transport/BFWinKTPMultiplexer.h"

#include "common/code/core/BFErrorRecord.h"

#include <mutex>

namespace {

constexpr const char* kConstructor = "BFWinKTPMultiplexer::BFWinKTPMultiplexer";

} // namespace

BFWinKTPMultiplexer::BFWinKTPMultiplexer(const BFAddress& local, const BFKTPSettings& settings,
                                         std::uint16_t firstPort)
    : BFKTPMultiplexer(local, settings), mFirstPort(firstPort)
{
    if (!IsValid()) {
        return;
    }
    const bool isFirst = local.GetPhysicalPort() == firstPort;
    if (!OpenSocket() || (!OpenBroadcasts() && !isFirst)) { // a later copy can't be found without broadcasts
        mSocket.Close();
        Invalidate();
    }
}

bool BFWinKTPMultiplexer::OpenSocket()
{
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    if (!mSocket.Open(false)) {
        BFErrorRecord(kConstructor, 68)
            << "Ostrand: UDP socket() call fails with error " << mSocket.GetError() << '\n';
    } else if (!mSocket.AllowBroadcast()) {
        BFErrorRecord(kConstructor, 79) << "Ostrand: UDP setsockopt() error " << mSocket.GetError() << '\n';
    } else if (!mSocket.SetNonBlocking(true)) {
        BFErrorRecord(kConstructor, 91) << "Ostrand: UDP ioctlsocket() " << mSocket.GetError() << '\n';
    } else if (!GetLocalAddress().ToSockaddr(address, port)) {
        BFErrorRecord(kConstructor, 100) << "Ostrand: UDP illegal local address\n";
    } else if (!mSocket.Bind(address, port)) {
        BFErrorRecord(kConstructor, 110) << "Ostrand: UDP bind() error " << mSocket.GetError()
                                         << " binding to " << GetLocalAddress() << '\n';
    } else {
        return true;
    }
    return false;
}

bool BFWinKTPMultiplexer::OpenBroadcasts()
{
    // A socket bound to a specific address receives no broadcasts on Linux, so a second one listens for them.
    // Games on the same machine share its port. Without it, only the search for local games suffers.
    const bool isOpen = mBroadcasts.Open(false) && mBroadcasts.SetNonBlocking(true) &&
                        mBroadcasts.ShareAddress() && mBroadcasts.Bind(BFAddress::kBroadcast, mFirstPort);
    if (!isOpen) {
        mBroadcasts.Close();
    }
    return isOpen;
}

// Players who start a second copy on the host's machine look for the game at 127.0.0.1, with or without the
// host's port.
void BFWinKTPMultiplexer::ListenAtLoopback()
{
    std::uint32_t loopback = 0;
    net::Parse("127.0.0.1", loopback);
    const std::array ports = {mFirstPort, GetLocalAddress().GetPhysicalPort()};
    for (std::size_t i = 0; i < ports.size(); ++i) {
        net::Socket& socket = mLoopbacks[i];
        const bool isOpen = socket.IsOpen() || (socket.Open(false) && socket.SetNonBlocking(true) &&
                                                socket.Bind(loopback, ports[i]));
        if (!isOpen) { // 127.0.0.1 is the local address, or another game uses the port
            socket.Close();
        }
    }
}

BFWinKTPMultiplexer::~BFWinKTPMultiplexer()
{
    {
        const std::scoped_lock lock(GetLock());
        CloseAllPorts();
    }
    StopThread(); // its last pass notifies the other machines
}

int BFWinKTPMultiplexer::SendTo(const BFAddress& destination, std::span<const std::uint8_t> bytes)
{
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    const auto peer = mLoopbackPeers.find(destination);
    net::Socket& socket = peer != mLoopbackPeers.end() ? *peer->second : mSocket;
    return destination.ToSockaddr(address, port) ? socket.SendTo(std::as_bytes(bytes), address, port) : -1;
}

bool BFWinKTPMultiplexer::Receive(BFAddress& sender, std::size_t& length)
{
    if (ReceiveFrom(mSocket, sender, length) || ReceiveFrom(mBroadcasts, sender, length)) {
        mLoopbackPeers.erase(sender);
        return true;
    }
    for (net::Socket& loopback : mLoopbacks) {
        if (ReceiveFrom(loopback, sender, length)) {
            mLoopbackPeers[sender] = &loopback;
            return true;
        }
    }
    for (net::Socket* const socket : {&mSocket, &mLoopbacks[0], &mLoopbacks[1]}) {
        std::uint32_t address = 0;
        std::uint16_t port = 0;
        while (socket->IsOpen() && socket->TakeRefused(address, port)) {
            if (BFKTPChannel* channel = FindChannel(BFAddress::FromSockaddr(address, port))) {
                channel->Abort();
            }
        }
    }
    return false;
}

bool BFWinKTPMultiplexer::ReceiveFrom(net::Socket& socket, BFAddress& sender, std::size_t& length)
{
    // A datagram that is too long, or the report of a refused one, must not block those behind it.
    constexpr int kMostFailures = 100;
    for (int failures = 0; socket.IsOpen() && failures < kMostFailures; ++failures) {
        std::uint32_t address = 0;
        std::uint16_t port = 0;
        const int received = socket.ReceiveFrom(std::as_writable_bytes(GetBuffer()), address, port);
        if (received >= 0) {
            sender = BFAddress::FromSockaddr(address, port);
            length = std::size_t(received);
            return true;
        }
        if (socket.GetError() == net::WouldBlock) {
            break;
        }
    }
    return false;
}
