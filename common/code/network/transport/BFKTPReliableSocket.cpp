/*
 * Runs one connection over a multiplexer port and turns its bytes into messages. Send only queues
 * a message; UpdateSend hands the queue to the port, and UpdateReceive follows the handshake,
 * fills the receive buffer and notices the end of the connection, so both must be called
 * regularly. The multiplexer's lock must be recursive, because UpdateReceive calls Close while
 * holding it.
 */
#include "common/code/network/transport/BFKTPReliableSocket.h"

#include "common/code/network/transport/BFKTPSocketMessage.h"

#include <mutex>

namespace {

constexpr std::uint64_t kKeepAliveInterval = 10000;
constexpr std::uint64_t kLongestSilence = 300000;

} // namespace

BFKTPReliableSocket::BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, const BFAddress& remote,
                                         std::uint16_t bufferSize)
    : BFKTPSocket(multiplexer, kConnecting), mOrdered(remote.GetKind() == BFAddress::kOrdered)
{
    // Returning here leaves the socket without buffers, which is why GetLongestMessage tests
    // mToSend.
    if (!multiplexer.IsValid() || remote.GetLogicalPort() == BFAddress::kNoPort ||
        remote.GetPhysicalPort() == 0) {
        return;
    }
    MakeBuffers(bufferSize);
    const std::scoped_lock lock(mMultiplexer.GetLock());
    TakePort(mMultiplexer.AllocatePort(mOrdered ? BFKTPPort::kOrdered : BFKTPPort::kUnordered));
    if (mOpened && !mMultiplexer.AttachPort(mLocal.GetLogicalPort(), remote)) {
        // The destructor releases the port of an opened socket only, so one that couldn't be
        // attached is given back here.
        mMultiplexer.ReleasePort(mLocal.GetLogicalPort());
        mOpened = false;
    }
}

BFKTPReliableSocket::BFKTPReliableSocket(BFKTPMultiplexer& multiplexer, std::uint8_t port,
                                         std::uint16_t bufferSize)
    : BFKTPSocket(multiplexer, kConnected), mOrdered(multiplexer.GetPort(port).mKind == BFKTPPort::kOrdered)
{
    MakeBuffers(bufferSize);
    TakePort(port);
    // This side starts connected, so its clocks start now. A connecting socket starts them when
    // UpdateReceive finds the port open.
    MarkOpened();
}

BFKTPReliableSocket::~BFKTPReliableSocket()
{
    if (mOpened) {
        const std::scoped_lock lock(mMultiplexer.GetLock());
        ReleasePort();
    }
}

void BFKTPReliableSocket::MakeBuffers(std::uint16_t size)
{
    if (mOrdered) {
        auto stream = std::make_unique<BFKTPStreamReceiveBuffer>(size);
        // mReceived owns the buffer. mStream is set for ordered sockets only, so KeepAlive must
        // not run for others.
        mStream = stream.get();
        mReceived = std::move(stream);
        mToSend = std::make_unique<BFKTPStreamSendBuffer>(size);
    } else {
        mReceived = std::make_unique<BFKTPMessageReceiveBuffer>(size);
        mToSend = std::make_unique<BFKTPMessageSendBuffer>(size);
    }
}

void BFKTPReliableSocket::MarkOpened()
{
    mLastCheck = mLastSend = mLastReceive = mMultiplexer.GetTime();
}

void BFKTPReliableSocket::UpdateSend()
{
    if (!mOpened || mStatus != kConnected) {
        return;
    }
    {
        const std::scoped_lock lock(mMultiplexer.GetLock());
        while (FindPort() && !mToSend->IsEmpty()) {
            const std::size_t size = mToSend->Front().size();
            const std::size_t accepted = mMultiplexer.WriteStream(mLocal.GetLogicalPort(), mToSend->Front());
            mToSend->Consume(accepted);
            mLastSend = accepted > 0 ? mMultiplexer.GetTime() : mLastSend;
            // After a short write, the rest stays queued for the next call.
            if (accepted < size) {
                break;
            }
        }
    }
    if (mOrdered) {
        KeepAlive();
    }
}

void BFKTPReliableSocket::UpdateReceive()
{
    if (!mOpened) {
        return;
    }
    const std::scoped_lock lock(mMultiplexer.GetLock());
    BFKTPPort* const port = FindPort();
    if (mStatus == kConnecting) {
        if (port && port->IsHandshaking()) {
            return;
        }
        if (!port || port->mState != BFKTPPort::kOpen) {
            Close();
            // Close derives a status from the port, so this must come after it.
            mStatus = kFailed;
            return;
        }
        mStatus = kConnected;
        MarkOpened();
    }
    std::size_t length = 0;
    while (port && (length = mMultiplexer.ReadStream(mLocal.GetLogicalPort(), mReceived->FreeSpace())) > 0) {
        mReceived->Commit(length);
        mLastReceive = mMultiplexer.GetTime();
    }
    if (port && port->mState == BFKTPPort::kOpen) {
        return;
    }
    if (port) { // saves unread data: during a long load, the port may be reused
        mLastWords.insert(mLastWords.end(), port->mArrived.begin(), port->mArrived.end());
        // Cleared so that the next call doesn't append the same bytes again.
        port->mArrived.clear();
    }
    TakeLastWords();
    // Close empties the receive buffer, so it waits until the owner has popped everything. Until
    // then, each call moves more of mLastWords into the freed space.
    if (!HasMessage()) {
        Close();
    }
}

// Moves data that the peer sent before it closed into the receive buffer, as much as fits.
void BFKTPReliableSocket::TakeLastWords()
{
    // Commit can free space by dropping keep-alives, so one pass may not be enough.
    while (!mLastWords.empty() && !mReceived->FreeSpace().empty()) {
        const std::size_t length = std::min(mLastWords.size(), mReceived->FreeSpace().size());
        const auto end = mLastWords.begin() + std::ptrdiff_t(length);
        std::copy(mLastWords.begin(), end, mReceived->FreeSpace().begin());
        mLastWords.erase(mLastWords.begin(), end);
        mReceived->Commit(length);
    }
}

void BFKTPReliableSocket::KeepAlive()
{
    const std::uint64_t now = mMultiplexer.GetTime();
    const bool wasAway = now - mLastCheck > kKeepAliveInterval; // this side was silent, e.g. during a load
    if (wasAway) {
        // After a pause of 400000 between calls, the old times would exceed kLongestSilence and
        // close the connection.
        mLastSend = mLastReceive = now;
    }
    mLastCheck = now;
    if (now - mLastSend > kLongestSilence || now - mLastReceive > kLongestSilence || mStream->IsBroken()) {
        Close();
    } else if ((wasAway || now - mLastSend > kKeepAliveInterval) && mToSend->IsEmpty()) {
        // Data that is already queued will break the silence itself, so a keep-alive is added to
        // an empty buffer only.
        mToSend->Append(BFKTPSocketMessage::kKeepAlive, {});
    }
}

bool BFKTPReliableSocket::Send(std::uint8_t flags, std::span<const std::uint8_t> bytes)
{
    // Checked first, since a message that is too long won't fit later either, whereas kNotReady
    // may pass.
    if (bytes.size() > GetLongestMessage()) {
        return Answer(kTooLong);
    }
    return Answer(IsReady() && mToSend->Append(flags, bytes) ? kSuccess : kNotReady);
}

std::size_t BFKTPReliableSocket::GetLongestMessage() const
{
    const std::size_t packet = mMultiplexer.GetSettings().GetMaxDatagramSize() - BFKTPPacketHeader::kSize -
                               BFKTPReliableDataPacketElement::kHeadSize;
    const std::size_t buffer = mToSend ? mToSend->GetCapacity() : 0;
    // An ordered message may span packets, but an unordered one must fit into a single packet.
    // Without a buffer, the maximum makes the result 0 instead of letting the subtraction wrap.
    return std::max<std::size_t>(mOrdered ? buffer : std::min(buffer, packet),
                                 BFKTPSocketMessage::kHeadSize) -
           BFKTPSocketMessage::kHeadSize;
}

bool BFKTPReliableSocket::GetPeerAddress(BFAddress& address) const
{
    const std::scoped_lock lock(mMultiplexer.GetLock());
    const BFKTPPort* port = FindPort();
    if (!port || !port->IsReliable() || port->mState == BFKTPPort::kAllocated) {
        return false;
    }
    address = port->mRemote;
    return true;
}

void BFKTPReliableSocket::Close()
{
    if (!mOpened) {
        return;
    }
    mOpened = false;
    const std::scoped_lock lock(mMultiplexer.GetLock());
    const BFKTPPort* port = FindPort();
    // Must come before ReleasePort, as the status depends on the state the port is still in. A
    // port that is gone counts as kReleased and gives kLost.
    switch (port ? port->mState : BFKTPPort::kReleased) {
    case BFKTPPort::kAllocated:
        mStatus = kUnused;
        break;
    case BFKTPPort::kRequesting:
    case BFKTPPort::kAcknowledging:
        mStatus = kFailed;
        break;
    case BFKTPPort::kOpen:
    case BFKTPPort::kReset:
    case BFKTPPort::kClosing:
        mStatus = kClosed;
        break;
    case BFKTPPort::kReleased:
    case BFKTPPort::kClosed:
        mStatus = kLost;
        break;
    }
    ReleasePort();
    mReceived->Clear();
    mToSend->Clear();
}
