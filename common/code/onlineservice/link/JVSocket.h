#pragma once

#include "platform/net/Socket.h"

// A socket for the service's client. Receiving returns 0 if nothing has arrived, -1 once it is closed.
class JVSocket {
public:
    static constexpr int kClosedByPeer = -1; // returned by GetLastError(); other errors are errno values

    JVSocket() = default;
    explicit JVSocket(net::Socket connected) : mSocket(std::move(connected)) {}

    bool OpenStream();
    bool OpenDatagram();
    bool Bind(std::uint32_t address, std::uint16_t port);

    // Waits for up to 5 s, or less if JVPatience limits it. If that allows no waiting, this returns true
    // while still connecting, and IsConnected reports the outcome. From here on, the socket is non-blocking.
    bool Connect(std::uint32_t address, std::uint16_t port);
    bool IsConnected();  // also false while connecting
    bool IsConnecting(); // false once it has succeeded or failed

    // These return the number of bytes sent, or -1.
    int Send(std::span<const std::byte> bytes);
    int SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port);
    int SendTo(std::span<const std::byte> bytes, const char* host, std::uint16_t port);

    int Receive(std::span<std::byte> bytes);
    // Receives one datagram. The buffer grows until it fits.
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
    net::Socket& GetSocket() { return mSocket; } // to wait for its events

private:
    template <class T> T Keep(T result); // also stores the error of the call that returned it

    net::Socket mSocket;
    int mLastError = 0;
};
