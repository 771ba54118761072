#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

// IPv4 sockets and host names. Addresses are in network byte order, ports in host order. Resolve may block
// for many seconds.
namespace net {

enum Error {
    None = 0,
    NotOpen = 9,
    WouldBlock = 11,
    MessageSize = 90,
    ConnectionReset = 104,
    TimedOut = 110,
    Refused = 111
}; // other values are errno codes, too
enum Wait : unsigned { Connected = 1, Readable = 2, Closed = 4 };

class Socket {
public:
    Socket() = default;
    Socket(Socket&& other) noexcept : mHandle(std::exchange(other.mHandle, -1)), mError(other.mError) {}
    Socket& operator=(Socket&& other) noexcept;
    ~Socket() { Close(); }

    bool Open(bool stream);
    bool Bind(std::uint32_t address, std::uint16_t port);
    bool Connect(std::uint32_t address, std::uint16_t port, int timeoutMs); // 0: doesn't wait

    // Return the number of bytes, or -1. A datagram too long for the buffer is lost: error MessageSize.
    int Send(std::span<const std::byte> bytes);
    int SendTo(std::span<const std::byte> bytes, std::uint32_t address, std::uint16_t port);
    int Receive(std::span<std::byte> bytes); // 0 when the peer has closed the connection
    int ReceiveFrom(std::span<std::byte> bytes, std::uint32_t& address, std::uint16_t& port,
                    bool peek = false);
    bool TakeRefused(std::uint32_t& address, std::uint16_t& port); // a peer that refused an earlier datagram

    unsigned WaitFor(unsigned what, int timeoutMs); // 0 on timeout
    bool SetOption(int level, int name, int value);
    bool SetNonBlocking(bool on);
    bool AllowBroadcast(bool on = true); // needed to send to everyone on the local network
    bool ShareAddress(bool on = true);   // before Bind: other sockets may use the same address
    bool SetNoDelay(bool on);            // streams only: sends small pieces at once
    bool SetSendBuffer(int bytes);
    bool SetReceiveBuffer(int bytes);
    bool GetPeer(std::uint32_t& address, std::uint16_t& port) const;
    std::uint32_t GetOwnAddress() const; // the connection's local address; 0 when not connected
    bool Close();
    bool IsOpen() const { return mHandle >= 0; }
    int GetError() const { return mError; } // errno of the last call, 0 after success

private:
    friend class Listener;
    explicit Socket(int handle) : mHandle(handle) {}
    template <class T> T Keep(T result); // stores errno when the call has returned -1

    int mHandle = -1;
    int mError = 0;
};

struct Interface {
    std::uint32_t address, netmask;
};

bool Parse(const std::string& text, std::uint32_t& address); // "10.1.2.3"
std::string Format(std::uint32_t address);                   // the reverse of Parse
bool Resolve(const std::string& name, std::vector<std::uint32_t>& addresses);
std::vector<Interface> GetInterfaces(); // active ones: first the route to other networks, last the loopback
std::string GetHostName();
std::vector<std::uint32_t> GetHostAddresses(); // without the loopback, unless there is no other

} // namespace net
