/*
 * Holds a listener port of the multiplexer and turns its pending connections into sockets.
 * Connections wait as port numbers in the listener port's mPendingAccepts until Accept() hands one
 * to a new BFKTPReliableSocket.
 */
#include "common/code/network/transport/BFKTPListener.h"

#include "common/code/network/transport/BFKTPReliableSocket.h"

#include <mutex>

BFKTPListener::BFKTPListener(BFKTPMultiplexer& multiplexer, const BFAddress& address)
    : mMultiplexer(multiplexer)
{
    BFAddress raw;
    // If the address isn't that of the multiplexer, mPort stays kNoPort and IsOpened() returns
    // false.
    if (multiplexer.IsValid() && raw.MakeRaw(address) && raw.Matches(multiplexer.GetLocalAddress())) {
        const std::scoped_lock lock(mMultiplexer.GetLock());
        mPort = mMultiplexer.AllocatePort(BFKTPPort::kListener, address.GetLogicalPort());
    }
}

BFKTPListener::~BFKTPListener()
{
    if (IsOpened()) {
        const std::scoped_lock lock(mMultiplexer.GetLock());
        mMultiplexer.ReleaseSocketPort(mPort); // also closes connections not accepted yet
    }
}

// Needs the lock held by the caller. Pending ports that aren't kOpen yet are passed over, not
// removed.
std::uint8_t BFKTPListener::FindConnected() const
{
    for (const std::uint8_t number : mMultiplexer.GetPort(mPort).mPendingAccepts) {
        if (mMultiplexer.GetPort(number).mState == BFKTPPort::kOpen) {
            return number;
        }
    }
    return BFKTPMultiplexer::kNoPort;
}

bool BFKTPListener::Listen()
{
    const std::scoped_lock lock(mMultiplexer.GetLock());
    return FindConnected() != BFKTPMultiplexer::kNoPort;
}

bool BFKTPListener::Accept(std::unique_ptr<BFKTPSocket>& socket, std::uint16_t bufferSize)
{
    const std::scoped_lock lock(mMultiplexer.GetLock());
    const std::uint8_t number = FindConnected();
    if (number == BFKTPMultiplexer::kNoPort) {
        mError = BFKTPSocket::kNothingToAccept;
        return false;
    }
    // The number must leave the pending ports here, or closing the listener would also close the
    // accepted connection.
    mMultiplexer.GetPort(mPort).mPendingAccepts.erase(number);
    socket = std::make_unique<BFKTPReliableSocket>(mMultiplexer, number, bufferSize);
    mError = BFKTPSocket::kSuccess;
    return true;
}
