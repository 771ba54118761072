#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/network/transport/BFKTPReceiveTracker.h"

#include <deque>
#include <set>
#include <vector>

class BFKTPChannel;

// One of a multiplexer's 255 logical ports: a listener, one end of a reliable connection, or an endpoint for
// unreliable or voice data.
struct BFKTPPort {
    enum Kind { kFree, kListener, kOrdered, kUnordered, kUnreliable, kVoice };
    enum State {
        kReleased,
        kOpen,
        kAllocated,
        kRequesting,    // asked a listener to open a connection
        kAcknowledging, // created for a peer's request, not confirmed yet
        // Ports in the remaining states linger, so that late packets can't reach a new connection.
        kReset,
        kClosing,
        kClosed,
    };

    bool IsReliable() const { return mKind == kOrdered || mKind == kUnordered; }
    bool IsDatagram() const { return mKind == kUnreliable || mKind == kVoice; }
    bool IsOver() const { return mState >= kReset; }
    bool IsHandshaking() const { return mState == kRequesting || mState == kAcknowledging; }
    bool IsConnectedTo(const BFAddress& peer, std::uint8_t remotePort) const
    {
        return IsReliable() && mRemote.SameEndpoint(peer) && mRemote.GetLogicalPort() == remotePort;
    }
    void StartCounting(std::uint16_t sequence); // the same initial number on both sides
    bool IsOutstanding(std::uint16_t sequence) const;

    Kind mKind = kFree;
    std::uint32_t mUse = 0; // id of the allocation, as port numbers are reused
    State mState = kReleased;
    std::uint64_t mStateTime = 0; // when the state changed, or the handshake was last repeated
    std::uint64_t mHandshakeStart = 0;
    std::set<std::uint8_t> mPendingAccepts; // listeners only: connections not accepted yet
    std::deque<BFKTPChannel*> mSenders;     // datagram ports only: channels with unread data

    BFAddress mRemote;
    std::uint16_t mInitialSequence = 0;

    std::uint16_t mLastSent = 0;
    std::vector<std::uint16_t> mOutstanding; // sent and not acknowledged yet
    std::vector<std::uint8_t> mStream;       // ordered ports only: written and not sent yet
    std::uint64_t mProgressTime = 0;         // when the peer last acknowledged something new
    bool mStalled = false;                   // a write has failed because the window is full

    BFKTPReceiveTracker mReceived;
    bool mAcknowledgeNow = false;
    std::uint64_t mAcknowledgeTime = 0;
    std::uint16_t mLastInOrder = 0;     // ordered ports only: the last packet received without a gap
    std::vector<std::uint8_t> mArrived; // ordered ports only: bytes up to mLastInOrder, not read yet
};
