#include "common/code/onlineservice/link/JVDatagramChannel.h"

bool JVDatagramChannel::Open(std::uint32_t localAddress, std::uint16_t localPort, bool mayBroadcast,
                             bool sharesPort)
{
    const bool isOpen = mSocket.OpenDatagram();
    mSocket.SetNonBlocking(true);
    if (sharesPort) {
        mSocket.SetReuseAddress(true);
    }
    if (mayBroadcast) {
        mSocket.SetBroadcast(true);
    }
    if (mSendBufferSize > 0) {
        mSocket.SetSendBufferSize(mSendBufferSize);
    }
    if (mReceiveBufferSize > 0) {
        mSocket.SetReceiveBufferSize(mReceiveBufferSize);
    }
    const bool isBound = isOpen && mSocket.Bind(localAddress, localPort);
    mError = isBound ? 0 : mSocket.GetLastError();
    return isBound;
}

bool JVDatagramChannel::SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port)
{
    return mSocket.SendTo(bytes, address, port) == int(bytes.size());
}

bool JVDatagramChannel::SendToHost(std::span<const std::byte> bytes, const char* host, std::uint16_t port)
{
    return mSocket.SendTo(bytes, host, port) == int(bytes.size());
}

template <class Address> JVBytes JVDatagramChannel::ReceiveOne(Address& address, std::uint16_t& port)
{
    constexpr std::size_t kFirstSize = 1024;
    JVBytes buffer(kFirstSize);
    const int received = mSocket.ReceiveFrom(buffer, address, port);
    mError = mSocket.GetLastError();
    buffer.resize(std::size_t(std::max(received, 0)));
    return buffer;
}

JVBytes JVDatagramChannel::ReceiveFrom(std::uint32_t& address, std::uint16_t& port)
{
    return ReceiveOne(address, port);
}

JVBytes JVDatagramChannel::ReceiveFrom(std::string& address, std::uint16_t& port)
{
    return ReceiveOne(address, port);
}
