#pragma once

#include "common/code/network/transport/BFKTPSocket.h"

// Accepts connections on a well-known logical port.
class BFKTPListener {
public:
    BFKTPListener(BFKTPMultiplexer& multiplexer, const BFAddress& address);
    ~BFKTPListener();
    BFKTPListener(const BFKTPListener&) = delete;
    BFKTPListener& operator=(const BFKTPListener&) = delete;

    bool Listen(); // true if a connection is waiting to be accepted
    bool Accept(std::unique_ptr<BFKTPSocket>& socket, std::uint16_t bufferSize);
    bool IsOpened() const { return mPort != BFKTPMultiplexer::kNoPort; }
    BFKTPSocket::Error GetLastError() const { return mError; }

private:
    std::uint8_t FindConnected() const; // kNoPort if there is none

    BFKTPMultiplexer& mMultiplexer;
    std::uint8_t mPort = BFKTPMultiplexer::kNoPort;
    BFKTPSocket::Error mError = BFKTPSocket::kSuccess;
};
