#include "common/code/network/transport/BFKTPChannel.h"
#include "common/code/network/transport/BFKTPMultiplexer.h"
#include "common/code/network/transport/BFKTPPacketHeader.h"

template <class Element> void BFKTPChannel::ReceiveAs(std::span<const std::uint8_t> bytes)
{
    Element element;
    if (element.Read(bytes)) {
        Receive(element);
    }
}

bool BFKTPChannel::ParseDatagram(std::span<const std::uint8_t> datagram)
{
    BFKTPPacketHeader header;
    if (!header.Read(datagram)) {
        return false;
    }
    mLastActivity = mLastReceive = mMultiplexer->GetTime();
    datagram = datagram.subspan(BFKTPPacketHeader::kSize);
    for (const std::uint16_t length : header.GetLengths()) {
        if (length > datagram.size()) {
            break;
        }
        const std::span<const std::uint8_t> bytes = datagram.first(length);
        datagram = datagram.subspan(length);
        const std::uint8_t dataType = bytes[0] & 0x0F;
        switch (dataType != 0 ? dataType : bytes[0]) {
        case BFKTPPacketElement::kRequestOpen:
            ReceiveAs<BFKTPReliableRequestOpenPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kAcknowledgeOpen:
            ReceiveAs<BFKTPReliableAcknowledgeOpenPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kOpenComplete:
            ReceiveAs<BFKTPReliableOpenCompletePacketElement>(bytes);
            break;
        case BFKTPPacketElement::kPing:
            ReceiveAs<BFKTPPingPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kReset:
            ReceiveAs<BFKTPResetPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kAcknowledge:
            ReceiveAs<BFKTPAcknowledgePacketElement>(bytes);
            break;
        case BFKTPPacketElement::kClose:
            ReceiveAs<BFKTPReliableClosePacketElement>(bytes);
            break;
        case BFKTPPacketElement::kOrderedData:
            ReceiveAs<BFKTPOrderedDataPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kUnorderedData:
            ReceiveAs<BFKTPUnorderedDataPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kUnreliableData:
            ReceiveAs<BFKTPUnreliableDataPacketElement>(bytes);
            break;
        case BFKTPPacketElement::kVoiceData:
            ReceiveAs<BFKTPVoiceDataPacketElement>(bytes);
            break;
        }
    }
    return true;
}

void BFKTPChannel::Receive(const BFKTPReliableRequestOpenPacketElement& request)
{
    BFKTPPort* listener = FindPort(request.mDestinationPort);
    if (!listener || listener->mKind != BFKTPPort::kListener || listener->mState != BFKTPPort::kOpen) {
        return;
    }
    const BFKTPPort::Kind kind = request.mOrdered ? BFKTPPort::kOrdered : BFKTPPort::kUnordered;
    unsigned unconfirmed = 0;
    for (const std::uint8_t number : mAttachedPorts) {
        const BFKTPPort& port = *FindPort(number);
        if (port.mRemote.GetLogicalPort() == request.mSourcePort) {
            if (port.mKind == kind && port.mState == BFKTPPort::kAcknowledging) {
                QueueHandshake(number); // our answer may have got lost
            } else if (port.mState == BFKTPPort::kOpen) {
                // Either a late request, or a new program that knows nothing of the old one's connection. The
                // new one answers this with a reset, and its next request then succeeds.
                Queue<BFKTPReliableOpenCompletePacketElement>(request.mSourcePort, number);
            }
            return;
        }
        unconfirmed += port.mState == BFKTPPort::kAcknowledging;
    }
    constexpr unsigned kMostUnconfirmed = 8; // one machine must not take all ports with requests alone
    const std::uint8_t number =
        unconfirmed < kMostUnconfirmed ? mMultiplexer->AllocatePort(kind) : BFKTPMultiplexer::kNoPort;
    if (number == BFKTPMultiplexer::kNoPort) {
        return;
    }
    BFKTPPort& port = *FindPort(number);
    port.mRemote.SetWithKind(request.mOrdered ? BFAddress::kOrdered : BFAddress::kUnordered, mRemote,
                             request.mSourcePort);
    port.StartCounting(port.mInitialSequence);
    mMultiplexer->SetPortState(number, BFKTPPort::kAcknowledging);
    port.mHandshakeStart = port.mAcknowledgeTime = port.mStateTime;
    mAttachedPorts.insert(number);
    listener->mPendingAccepts.insert(number);
    QueueHandshake(number);
}

void BFKTPChannel::Receive(const BFKTPReliableAcknowledgeOpenPacketElement& answer)
{
    const std::uint8_t number = answer.mDestinationPort;
    BFKTPPort* port = FindPort(number);
    const std::uint16_t sequence = std::min<std::uint16_t>(answer.mSequence, 0xFFFE);
    if (!port || !port->IsReliable() || !port->mRemote.SameEndpoint(mRemote)) {
        Refuse<BFKTPResetPacketElement>(answer.mSourcePort, number);
    } else if (port->mState == BFKTPPort::kRequesting) {
        port->mRemote.SetWithLogicalPort(port->mRemote, answer.mSourcePort);
        port->StartCounting(sequence);
        mMultiplexer->SetPortState(number, BFKTPPort::kOpen);
        Queue<BFKTPReliableOpenCompletePacketElement>(answer.mSourcePort, number);
    } else if (port->mState == BFKTPPort::kOpen) {
        if (port->mInitialSequence == sequence && port->mRemote.GetLogicalPort() == answer.mSourcePort) {
            Queue<BFKTPReliableOpenCompletePacketElement>(answer.mSourcePort, number);
        } else {
            Refuse<BFKTPResetPacketElement>(answer.mSourcePort, number);
        }
    }
}

void BFKTPChannel::Receive(const BFKTPReliableOpenCompletePacketElement& complete)
{
    const std::uint8_t number = complete.mDestinationPort;
    const BFKTPPort* port = FindPort(number);
    const bool isOurs = port && port->IsConnectedTo(mRemote, complete.mSourcePort);
    if (isOurs && port->mState == BFKTPPort::kAcknowledging) {
        mMultiplexer->SetPortState(number, BFKTPPort::kOpen);
    } else if (!isOurs || port->mState != BFKTPPort::kOpen) {
        Refuse<BFKTPResetPacketElement>(complete.mSourcePort, number);
    }
}

void BFKTPChannel::Receive(const BFKTPPingPacketElement& ping)
{
    if (!ping.mIsReply) {
        mPingAsked = true;
        mPingAnswer = ping.mStamp;
        return;
    }
    constexpr std::uint64_t kLongestWait = 60000;
    // A longer time means that a machine was held up, not that the line is slow. Waiting that long for each
    // lost packet would stall the connection.
    constexpr unsigned kLongestRoundTrip = 2000;
    const std::uint64_t now = mMultiplexer->GetTime();
    const auto clock = std::uint16_t(now);
    // On a slow line, further requests may have been sent before this answer arrived.
    if (now - mPingTime <= kLongestWait && clock > ping.mStamp) {
        mRoundTripTime = std::min(unsigned(clock - ping.mStamp), kLongestRoundTrip);
    }
}

void BFKTPChannel::End(const BFKTPPacketElement& element, BFKTPPort::State state)
{
    const BFKTPPort* port = FindPort(element.mDestinationPort);
    if (port && port->IsConnectedTo(mRemote, element.mSourcePort) &&
        (port->mState == BFKTPPort::kOpen || port->IsHandshaking())) {
        EndPort(element.mDestinationPort, state);
    }
}

void BFKTPChannel::Receive(const BFKTPResetPacketElement& reset)
{
    End(reset, BFKTPPort::kReset);
}

void BFKTPChannel::Receive(const BFKTPReliableClosePacketElement& close)
{
    End(close, BFKTPPort::kClosed);
}

void BFKTPChannel::Receive(const BFKTPAcknowledgePacketElement& acknowledge)
{
    BFKTPPort* port = FindPort(acknowledge.mDestinationPort);
    if (!port || !port->IsConnectedTo(mRemote, acknowledge.mSourcePort) || port->mState != BFKTPPort::kOpen) {
        return;
    }
    const std::size_t arrived = std::erase_if(port->mOutstanding, [&](std::uint16_t sequence) {
        return sequence == acknowledge.mHighest ||
               (SeqBefore(sequence, acknowledge.mHighest) &&
                std::ranges::find(acknowledge.mMissing, sequence) == acknowledge.mMissing.end());
    });
    if (arrived > 0) {
        port->mProgressTime = mMultiplexer->GetTime();
        port->mStalled = false;
        // Freed at once, as all connections share the memory.
        for (BFKTPPacketRing* sent : {&mOrderedSent, &mUnorderedSent}) {
            sent->RemoveIf([&](const BFKTPPacketRecord& packet) {
                return packet.mLocalPort == acknowledge.mDestinationPort &&
                       !port->IsOutstanding(packet.mSequence);
            });
        }
    }
}

void BFKTPChannel::Receive(const BFKTPOrderedDataPacketElement& data)
{
    ReceiveReliable(data, BFKTPPort::kOrdered, mOrderedReceived);
}

void BFKTPChannel::Receive(const BFKTPUnorderedDataPacketElement& data)
{
    ReceiveReliable(data, BFKTPPort::kUnordered, mUnorderedReceived);
}

void BFKTPChannel::ReceiveReliable(const BFKTPReliableDataPacketElement& data, BFKTPPort::Kind kind,
                                   BFKTPPacketRing& queue)
{
    const std::uint8_t number = data.mDestinationPort;
    BFKTPPort* port = FindPort(number);
    const bool isOurs = port && port->mKind == kind && port->IsConnectedTo(mRemote, data.mSourcePort);
    if (!isOurs || (port->mState != BFKTPPort::kOpen && port->mState != BFKTPPort::kAcknowledging)) {
        if (isOurs && kind == BFKTPPort::kUnordered) {
            Refuse<BFKTPReliableClosePacketElement>(data.mSourcePort, number);
        } else {
            Refuse<BFKTPResetPacketElement>(data.mSourcePort, number);
        }
        return;
    }
    if (!port->mReceived.IsDuplicate(data.mSequence)) {
        // A packet that is too far ahead or finds no room isn't acknowledged, so it will be sent again.
        if (data.mSequence == BFKTPPacketRecord::kNoSequence || !port->mReceived.InWindow(data.mSequence) ||
            !Store(*port, data, queue)) {
            return;
        }
        port->mReceived.Record(data.mSequence);
        if (port->mState == BFKTPPort::kAcknowledging) { // data proves that our answer has arrived
            mMultiplexer->SetPortState(number, BFKTPPort::kOpen);
        }
    }
    port->mAcknowledgeNow = true;
}

bool BFKTPChannel::Store(BFKTPPort& port, const BFKTPReliableDataPacketElement& data, BFKTPPacketRing& queue)
{
    const std::uint8_t number = data.mDestinationPort;
    if (port.mKind == BFKTPPort::kOrdered && data.mSequence == SeqAdvance(port.mLastInOrder, 1)) {
        // Data that can be read at once takes no buffer from the pool. Otherwise, packets behind a gap could
        // use up all buffers, and the gap would never close.
        constexpr std::size_t kMostUnread = 65536;
        if (port.mArrived.size() >= kMostUnread) {
            return false;
        }
        port.mArrived.insert(port.mArrived.end(), data.mPayload.begin(), data.mPayload.end());
        port.mLastInOrder = data.mSequence;
        for (;;) {
            const auto next = queue.FindFirst(number, SeqAdvance(port.mLastInOrder, 1));
            if (next == queue.end()) {
                return true;
            }
            port.mArrived.insert(port.mArrived.end(), next->GetBytes().begin(), next->GetBytes().end());
            port.mLastInOrder = next->mSequence;
            queue.Remove(next);
        }
    }
    auto payload = mMultiplexer->CopyReceived(data.mPayload, true);
    if (!payload) {
        return false;
    }
    queue.PushBack({.mLocalPort = number,
                    .mRemotePort = data.mSourcePort,
                    .mSequence = data.mSequence,
                    .mPayload = std::move(payload)});
    return true;
}

void BFKTPChannel::Receive(const BFKTPUnreliableDataPacketElement& data)
{
    ReceiveDatagram(data, BFKTPPort::kUnreliable, mUnreliableReceived);
}

void BFKTPChannel::Receive(const BFKTPVoiceDataPacketElement& data)
{
    ReceiveDatagram(data, BFKTPPort::kVoice, mVoiceReceived);
}

void BFKTPChannel::ReceiveDatagram(const BFKTPDatagramPacketElement& data, BFKTPPort::Kind kind,
                                   BFKTPPacketRing& queue)
{
    const std::uint8_t number = data.mDestinationPort;
    BFKTPPort* port = FindPort(number);
    if (!port || port->mKind != kind || port->mState != BFKTPPort::kOpen) {
        return;
    }
    auto payload = mMultiplexer->CopyReceived(data.mPayload, false);
    if (!payload) {
        return;
    }
    queue.PushBack({.mLocalPort = number, .mRemotePort = data.mSourcePort, .mPayload = std::move(payload)});
    if (mDatagramPorts.insert(number).second) {
        port->mSenders.push_back(this);
    }
}
