#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

// Sockets and names of hosts, IPv4 only. Addresses are in network byte order, ports in host order. Nothing
// here waits longer than it is told to, except for a name server.
namespace net {

enum Error {
    None = 0,
    NotOpen = 9,
    WouldBlock = 11,
    MessageSize = 90,
    ConnectionReset = 104,
    TimedOut = 110,
    Refused = 111
}; // or an errno
enum Wait : unsigned { Connected = 1, Readable = 2, Closed = 4 };

class Socket {
public:
    Socket() = default;
    Socket(Socket&& other) noexcept : mHandle(std::exchange(other.mHandle, -1)), mError(other.mError) {}
    Socket& operator=(Socket&& other) noexcept;
    ~Socket() { Close(); }

    bool Open(bool stream);
    bool Bind(std::uint32_t address, std::uint16_t port);
    bool Connect(std::uint32_t address, std::uint16_t port, int timeoutMs); // 0: only starts it

    // Bytes moved, or -1. A datagram that the buffer cannot hold is lost and answers MessageSize.
    int Send(std::span<const std::byte> bytes);
    int SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port);
    int Receive(std::span<std::byte> bytes); // 0 when the other side has closed
    int ReceiveFrom(std::span<std::byte> bytes, std::uint32_t& address, std::uint16_t& port,
                    bool peek = false);
    bool TakeRefused(std::uint32_t& address, std::uint16_t& port); // a peer that refused an earlier datagram

    unsigned WaitFor(unsigned what, int timeoutMs); // 0 after the time
    bool SetOption(int level, int name, int value);
    bool SetNonBlocking(bool on);
    bool AllowBroadcast(bool on = true); // to send to everyone on the local network
    bool ShareAddress(bool on = true);   // before Bind: others may use the same one
    bool SetNoDelay(bool on);            // streams: small pieces go out at once
    bool SetSendBuffer(int bytes);
    bool SetReceiveBuffer(int bytes);
    bool GetPeer(std::uint32_t& address, std::uint16_t& port) const;
    std::uint32_t GetOwnAddress() const; // at which a peer has reached us; 0 when not connected
    bool Close();
    bool IsOpen() const { return mHandle >= 0; }
    int GetError() const { return mError; } // errno of the last call, 0 after success

private:
    friend class Listener;
    explicit Socket(int handle) : mHandle(handle) {}
    template <class T> T Keep(T result); // notes the error of a call that answered -1

    int mHandle = -1;
    int mError = 0;
};

struct Interface {
    std::uint32_t address, netmask;
};

bool Parse(const std::string& text, std::uint32_t& address); // "10.1.2.3"
std::string Format(std::uint32_t address);                   // the same way back
bool Resolve(const std::string& name, std::vector<std::uint32_t>& addresses);
std::vector<Interface> GetInterfaces(); // those that are up: first the way to others, last the loopback
std::string GetHostName();
std::vector<std::uint32_t> GetHostAddresses(); // of this machine, as others see it

} // namespace net
