#pragma once

#include "platform/net/Socket.h"

// A socket as the service's client sees it: nothing to read answers 0, a closed connection -1.
class JVSocket {
public:
    static constexpr int kClosedByPeer = -1; // as the last error; all others are an errno

    JVSocket() = default;
    explicit JVSocket(net::Socket connected) : mSocket(std::move(connected)) {}

    bool OpenStream();
    bool OpenDatagram();
    bool Bind(std::uint32_t address, std::uint16_t port);

    // Waits up to 5 s, as far as the thread's patience goes. Without any it only starts, and answers true;
    // then IsConnected tells how it went. The socket never waits from here on.
    bool Connect(std::uint32_t address, std::uint16_t port);
    bool IsConnected();  // false also while it still tries
    bool IsConnecting(); // false once it has succeeded or failed

    // How many bytes went out, or -1.
    int Send(std::span<const std::byte> bytes);
    int SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port);
    int SendTo(std::span<const std::byte> bytes, const char* host, std::uint16_t port);

    int Receive(std::span<std::byte> bytes);
    // One datagram. The buffer grows until it fits.
    int ReceiveFrom(std::vector<std::byte>& buffer, std::uint32_t& address, std::uint16_t& port);
    int ReceiveFrom(std::vector<std::byte>& buffer, std::string& address, std::uint16_t& port);
    int ReceiveFrom(std::span<std::byte> bytes, std::uint32_t& address, std::uint16_t& port, bool peek);

    bool GetPeerAddress(std::uint32_t& address, std::uint16_t& port);
    bool Close();
    bool SetNonBlocking(bool on);
    bool SetNoDelay(bool on);
    bool SetReuseAddress(bool on);
    bool SetBroadcast(bool on);
    bool SetSendBufferSize(int bytes);
    bool SetReceiveBufferSize(int bytes);

    bool IsOpen() const { return mSocket.IsOpen(); }
    int GetLastError() const { return mLastError; }
    net::Socket& GetSocket() { return mSocket; } // to wait for

private:
    template <class T> T Keep(T result); // notes the error of the call that gave it

    net::Socket mSocket;
    int mLastError = 0;
};
