#include "common/code/network/transport/BFKTPDatagramSocket.h"

#include "common/code/network/transport/BFKTPSocketMessage.h"

#include <mutex>

BFKTPDatagramSocket::BFKTPDatagramSocket(BFKTPMultiplexer& multiplexer, const BFAddress& local,
                                         std::uint16_t bufferSize, BFKTPPort::Kind kind)
    : BFKTPSocket(multiplexer, kListening)
{
    BFAddress raw;
    if (!multiplexer.IsValid() || !raw.MakeRaw(local) || !raw.Matches(multiplexer.GetLocalAddress())) {
        return;
    }
    // Messages are never split. One that doesn't fit into the buffer would block those behind it.
    const std::size_t longest = BFKTPDatagramSocket::GetLongestMessage() + BFKTPSocketMessage::kHeadSize;
    bufferSize = std::max(bufferSize, std::uint16_t(longest));
    mReceived = std::make_unique<BFKTPMessageReceiveBuffer>(bufferSize);
    mToSend = std::make_unique<BFKTPMessageSendBuffer>(bufferSize);
    const std::scoped_lock lock(mMultiplexer.GetLock());
    TakePort(mMultiplexer.AllocatePort(kind, local.GetLogicalPort()));
    mLocal.SetWithKind(local.GetKind(), mLocal, mLocal.GetLogicalPort());
}

BFKTPDatagramSocket::~BFKTPDatagramSocket()
{
    BFKTPDatagramSocket::Close();
}

void BFKTPDatagramSocket::Close()
{
    if (!mOpened) {
        return;
    }
    mOpened = false;
    const std::scoped_lock lock(mMultiplexer.GetLock());
    ReleasePort();
    mReceived->Clear();
    mToSend->Clear();
    mDestinations.Clear();
    mSenders.Clear();
    mStatus = kClosed;
}

void BFKTPDatagramSocket::UpdateSend()
{
    if (!mOpened) {
        return;
    }
    const std::scoped_lock lock(mMultiplexer.GetLock());
    bool isTaken = true;
    while (isTaken && !mToSend->IsEmpty()) {
        const std::span<const std::uint8_t> message = mToSend->Front();
        isTaken = mMultiplexer.WriteDatagram(mLocal.GetLogicalPort(), mDestinations.Front(), message) > 0;
        mToSend->Consume(message.size()); // a refused message is lost, like one lost in transit
        mDestinations.PopFront();
    }
}

void BFKTPDatagramSocket::UpdateReceive()
{
    if (!mOpened) {
        return;
    }
    const std::scoped_lock lock(mMultiplexer.GetLock());
    BFAddress sender;
    std::size_t length = 0;
    while ((length = mMultiplexer.ReadDatagram(mLocal.GetLogicalPort(), sender, mReceived->FreeSpace())) >
           0) {
        for (unsigned messages = mReceived->Commit(length); messages > 0; --messages) {
            mSenders.PushBack(sender);
        }
    }
}

bool BFKTPDatagramSocket::SendTo(const BFAddress& destination, std::uint8_t flags,
                                 std::span<const std::uint8_t> bytes)
{
    if (!IsReady() || !mToSend->CanFit(flags, bytes.size())) {
        return Answer(kNotReady);
    }
    if (destination.GetKind() != mLocal.GetKind() || destination.GetPhysicalPort() == 0) {
        return Answer(kWrongAddress);
    }
    if (bytes.size() > GetLongestMessage()) {
        return Answer(kTooLong);
    }
    mToSend->Append(flags, bytes);
    mDestinations.PushBack(destination);
    return Answer(kSuccess);
}

std::size_t BFKTPDatagramSocket::GetLongestMessage() const
{
    return mMultiplexer.GetSettings().GetMaxDatagramSize() - BFKTPPacketHeader::kSize -
           BFKTPDatagramPacketElement::kHeadSize - BFKTPSocketMessage::kHeadSize;
}

bool BFKTPDatagramSocket::GetMessageSender(BFAddress& address) const
{
    if (mSenders.IsEmpty()) {
        return false;
    }
    address = mSenders.Front();
    return true;
}

void BFKTPDatagramSocket::PopMessage()
{
    if (HasMessage()) {
        BFKTPSocket::PopMessage();
        mSenders.PopFront();
    }
}
