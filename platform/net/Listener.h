#pragma once

#include "platform/net/Socket.h"

namespace net {

// Waits for others to connect.
class Listener {
public:
    bool Open(std::uint32_t address, std::uint16_t port = 0); // 0: a free one
    std::uint16_t GetPort() const { return mPort; }
    Socket Accept(); // not open when nobody is waiting
    bool WaitFor(int timeoutMs) { return mSocket.WaitFor(Readable, timeoutMs) != 0; }

private:
    Socket mSocket;
    std::uint16_t mPort = 0;
};

} // namespace net
