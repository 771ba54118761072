#pragma once

#include "platform/net/Socket.h"

namespace net {

// Accepts incoming connections.
class Listener {
public:
    bool Open(std::uint32_t address, std::uint16_t port = 0); // port 0: any free one
    std::uint16_t GetPort() const { return mPort; }
    Socket Accept(); // not open when no connection is pending
    bool WaitFor(int timeoutMs) { return mSocket.WaitFor(Readable, timeoutMs) != 0; }

private:
    Socket mSocket;
    std::uint16_t mPort = 0;
};

} // namespace net
