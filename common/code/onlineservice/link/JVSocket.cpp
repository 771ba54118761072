/*
 * Passes calls on to a net::Socket and stores the error beside the result, for GetLastError(). On
 * top of that, it tells an idle connection from a closed one, grows a buffer until a datagram
 * fits, and bounds the wait for a connection. A socket must be opened before the other calls can
 * work.
 */
#include "common/code/onlineservice/link/JVSocket.h"

#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVPatience.h"

// The argument is evaluated before the body runs, so GetError() already describes the call that
// produced it.
template <class T> T JVSocket::Keep(T result)
{
    mLastError = mSocket.GetError();
    return result;
}

bool JVSocket::OpenStream()
{
    return Keep(mSocket.Open(true));
}

bool JVSocket::OpenDatagram()
{
    return Keep(mSocket.Open(false));
}

bool JVSocket::Bind(std::uint32_t address, std::uint16_t port)
{
    return Keep(mSocket.Bind(address, port));
}

bool JVSocket::Connect(std::uint32_t address, std::uint16_t port)
{
    constexpr int kLongestWait = 5000;
    if (!Keep(mSocket.Connect(address, port, 0))) {
        return false;
    }
    if (JVPatience::Limit(kLongestWait) == 0) {
        return true;
    }
    if (JVPatience::Wait(mSocket, kLongestWait, net::Connected)) {
        mLastError = 0;
        return true;
    }
    // If the socket has no error of its own, TimedOut stands in, so that a failure here doesn't
    // come with error 0.
    mLastError = mSocket.GetError() != 0 ? mSocket.GetError() : int(net::TimedOut);
    return false;
}

bool JVSocket::IsConnected()
{
    return Keep(mSocket.WaitFor(net::Connected, 0)) == net::Connected;
}

bool JVSocket::IsConnecting()
{
    return Keep(mSocket.WaitFor(net::Connected, 0)) == 0;
}

int JVSocket::Send(std::span<const std::byte> bytes)
{
    return Keep(mSocket.Send(bytes));
}

int JVSocket::SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port)
{
    return Keep(mSocket.SendTo(bytes, address, port));
}

int JVSocket::SendTo(std::span<const std::byte> bytes, const char* host, std::uint16_t port)
{
    const auto target = JVMakeSocketAddress(host, port);
    return target ? SendTo(bytes, target->address, target->port) : -1;
}

int JVSocket::Receive(std::span<std::byte> bytes)
{
    const int received = Keep(mSocket.Receive(bytes));
    // On a stream, 0 bytes mean that the peer has closed its side. That becomes -1, since 0 has to
    // mean that nothing has arrived.
    if (received == 0) {
        mLastError = kClosedByPeer;
        return -1;
    }
    // The error must be cleared, since JVTcpStream::PumpReceive takes a nonzero one for a failure.
    if (received < 0 && mLastError == net::WouldBlock) {
        mLastError = 0;
        return 0;
    }
    return received;
}

int JVSocket::ReceiveFrom(std::vector<std::byte>& buffer, std::uint32_t& address, std::uint16_t& port)
{
    constexpr int kMostGrowths = 25;
    int received = ReceiveFrom(buffer, address, port, true);
    // Peeking leaves the datagram queued while the buffer doubles: starting from 32 bytes, one of
    // 5000 fits after 8 steps, at 8192. An empty buffer goes to 2 first.
    for (int i = 0; i < kMostGrowths && received < 0 && mLastError == net::MessageSize; ++i) {
        buffer.resize(std::max<std::size_t>(1, buffer.size()) * 2);
        received = ReceiveFrom(buffer, address, port, true);
    }
    // This call removes the datagram that was peeked at. It also runs after a peek of 0 bytes,
    // since an empty datagram would otherwise stay at the head of the queue.
    return received < 0 || mLastError != 0 ? received : ReceiveFrom(buffer, address, port, false);
}

int JVSocket::ReceiveFrom(std::vector<std::byte>& buffer, std::string& address, std::uint16_t& port)
{
    std::uint32_t sender = 0;
    const int received = ReceiveFrom(buffer, sender, port);
    if (received > 0) {
        address = net::Format(sender);
    }
    return received;
}

int JVSocket::ReceiveFrom(std::span<std::byte> bytes, std::uint32_t& address, std::uint16_t& port, bool peek)
{
    // Locals keep the caller's address and port unchanged unless a datagram was received.
    std::uint32_t sender = 0;
    std::uint16_t senderPort = 0;
    const int received = Keep(mSocket.ReceiveFrom(bytes, sender, senderPort, peek));
    if (received >= 0) {
        address = sender;
        port = senderPort;
        return received;
    }
    if (mLastError == net::WouldBlock) {
        mLastError = 0;
        return 0;
    }
    return -1;
}

bool JVSocket::GetPeerAddress(std::uint32_t& address, std::uint16_t& port)
{
    const bool isConnected = mSocket.GetPeer(address, port);
    mLastError = isConnected ? 0 : int(net::NotOpen);
    return isConnected;
}

bool JVSocket::Close()
{
    if (!mSocket.IsOpen()) {
        mLastError = net::NotOpen;
        return false;
    }
    return Keep(mSocket.Close());
}

bool JVSocket::SetNonBlocking(bool on)
{
    return Keep(mSocket.SetNonBlocking(on));
}

bool JVSocket::SetNoDelay(bool on)
{
    return Keep(mSocket.SetNoDelay(on));
}

bool JVSocket::SetReuseAddress(bool on)
{
    return Keep(mSocket.ShareAddress(on));
}

bool JVSocket::SetBroadcast(bool on)
{
    return Keep(mSocket.AllowBroadcast(on));
}

bool JVSocket::SetSendBufferSize(int bytes)
{
    return Keep(mSocket.SetSendBuffer(bytes));
}

bool JVSocket::SetReceiveBufferSize(int bytes)
{
    return Keep(mSocket.SetReceiveBuffer(bytes));
}
