#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"
#include "common/code/onlineservice/link/JVSocket.h"

// A non-blocking UDP socket.
class JVDatagramChannel {
public:
    JVDatagramChannel(int sendBufferSize, int receiveBufferSize) // 0: system default
        : mSendBufferSize(sendBufferSize), mReceiveBufferSize(receiveBufferSize)
    {
    }
    bool Open(std::uint32_t localAddress, std::uint16_t localPort, bool mayBroadcast, bool sharesPort);
    bool Close() { return mSocket.Close(); }

    bool SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port);
    bool SendToHost(std::span<const std::byte> bytes, const char* host, std::uint16_t port);
    JVBytes ReceiveFrom(std::uint32_t& address, std::uint16_t& port); // empty if nothing has arrived
    JVBytes ReceiveFrom(std::string& address, std::uint16_t& port);
    int GetError() const { return mError; }

private:
    template <class Address> JVBytes ReceiveOne(Address& address, std::uint16_t& port);

    int mSendBufferSize, mReceiveBufferSize;
    JVSocket mSocket;
    int mError = 0;
};
