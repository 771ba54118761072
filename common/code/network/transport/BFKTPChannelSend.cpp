#include "common/code/network/transport/BFKTPChannel.h"
#include "common/code/network/transport/BFKTPDatagramWriter.h"
#include "common/code/network/transport/BFKTPMultiplexer.h"

std::size_t BFKTPChannel::BuildDatagram(std::span<std::uint8_t> out)
{
    BFKTPDatagramWriter datagram(out);
    // Prevents starvation: one kind of data could fill every datagram, and acknowledgements could leave too
    // little room to resend a full packet. So reliable data goes first in every other datagram, and the kinds
    // of data take turns.
    const bool dataFirst = mTurn % 2 != 0;
    const bool swapped = mTurn % 4 >= 2;
    ++mTurn;

    if (!dataFirst) {
        PackAcknowledgements(datagram);
        datagram.Reserve(GetWaitingSize());
    }
    PackResends<BFKTPOrderedDataPacketElement>(datagram, mOrderedSent);
    if (swapped) {
        PackUnordered(datagram);
        PackStreams(datagram);
    } else {
        PackStreams(datagram);
        PackUnordered(datagram);
    }
    datagram.Reserve(0);
    PackPing(datagram);
    PackControls(datagram);
    if (swapped) {
        PackDatagrams<BFKTPVoiceDataPacketElement>(datagram, mVoiceToSend);
    }
    PackDatagrams<BFKTPUnreliableDataPacketElement>(datagram, mUnreliableToSend);
    PackDatagrams<BFKTPVoiceDataPacketElement>(datagram, mVoiceToSend);
    if (dataFirst) {
        PackAcknowledgements(datagram);
    }

    const std::size_t length = datagram.Finish();
    if (length > 0) {
        mLastActivity = mMultiplexer->GetTime();
    }
    return length;
}

void BFKTPChannel::PackAcknowledgements(BFKTPDatagramWriter& datagram)
{
    if (mPingAsked && datagram.Add(BFKTPPingPacketElement(true, mPingAnswer))) {
        mPingAsked = false;
    }
    constexpr std::size_t kMostPortsWhenIdle = 4;
    const std::uint64_t now = mMultiplexer->GetTime();
    bool isBusy = !mUnorderedToSend.IsEmpty() || !mUnreliableToSend.IsEmpty() || !mVoiceToSend.IsEmpty();
    for (const std::uint8_t number : mAttachedPorts) {
        BFKTPPort& port = *FindPort(number);
        if (port.mState != BFKTPPort::kOpen) {
            continue;
        }
        isBusy = isBusy || !port.mStream.empty();
        const unsigned interval = isBusy ? mRoundTripTime : mMultiplexer->GetSettings().GetIdleAckInterval();
        const bool isDue =
            mAttachedPorts.size() <= kMostPortsWhenIdle && now - port.mAcknowledgeTime >= interval;
        if (!port.mAcknowledgeNow && !isDue) {
            continue;
        }
        BFKTPAcknowledgePacketElement acknowledge;
        acknowledge.mDestinationPort = port.mRemote.GetLogicalPort();
        acknowledge.mSourcePort = number;
        acknowledge.mHighest = port.mReceived.GetHighest();
        acknowledge.mMissing = port.mReceived.GetMissing();
        if (datagram.Add(acknowledge)) {
            port.mAcknowledgeNow = false;
            port.mAcknowledgeTime = now;
        }
    }
}

namespace {

template <class Element> Element MakeData(const BFKTPPacketRecord& packet)
{
    Element element;
    element.mDestinationPort = packet.mRemotePort;
    element.mSourcePort =
        std::same_as<Element, BFKTPVoiceDataPacketElement> ? std::uint8_t(0) : packet.mLocalPort;
    element.mPayload = packet.GetBytes();
    if constexpr (std::derived_from<Element, BFKTPReliableDataPacketElement>) {
        element.mSequence = packet.mSequence;
    }
    return element;
}

// Gives a packet the next sequence number of its port.
void Number(BFKTPPort& port, BFKTPPacketRecord& packet, std::uint64_t now)
{
    packet.mTime = now;
    packet.mSequence = port.mLastSent = SeqAdvance(port.mLastSent, 1);
    if (port.mOutstanding.empty()) {
        port.mProgressTime = now; // until now, the peer has had nothing to acknowledge
    }
    port.mOutstanding.push_back(packet.mSequence);
}

} // namespace

template <class Element> void BFKTPChannel::PackResends(BFKTPDatagramWriter& datagram, BFKTPPacketRing& sent)
{
    const std::uint64_t now = mMultiplexer->GetTime();
    const unsigned timeout = std::max(3 * mRoundTripTime, mMultiplexer->GetSettings().GetMinRetransmitTime());
    while (!sent.IsEmpty() && now - sent.Front().mTime >= timeout) {
        if (!datagram.Add(MakeData<Element>(sent.Front()))) {
            return;
        }
        BFKTPPacketRecord packet = std::move(sent.Front());
        sent.PopFront();
        packet.mTime = now;
        sent.PushBack(std::move(packet));
    }
}

void BFKTPChannel::PackStreams(BFKTPDatagramWriter& datagram)
{
    constexpr std::size_t kHeadSize = BFKTPReliableDataPacketElement::kHeadSize;
    // Round robin: begins after the port that was served last.
    for (std::size_t left = mAttachedPorts.size(); left > 0 && datagram.GetRoom() > kHeadSize; --left) {
        const auto next = mAttachedPorts.upper_bound(mLastStream);
        const std::uint8_t number = next == mAttachedPorts.end() ? *mAttachedPorts.begin() : *next;
        mLastStream = number;
        BFKTPPort& port = *FindPort(number);
        if (port.mState != BFKTPPort::kOpen || port.mStream.empty() ||
            port.mOutstanding.size() >= BFKTPReceiveTracker::kWindow) {
            continue;
        }
        const std::size_t length = std::min(port.mStream.size(), datagram.GetRoom() - kHeadSize);
        BFKTPPacketRecord packet{.mLocalPort = number,
                                 .mRemotePort = port.mRemote.GetLogicalPort(),
                                 .mPayload = mMultiplexer->CopyToSend(std::span(port.mStream).first(length))};
        if (!packet.mPayload) {
            return;
        }
        Number(port, packet, mMultiplexer->GetTime());
        datagram.Add(MakeData<BFKTPOrderedDataPacketElement>(packet));
        mOrderedSent.PushBack(std::move(packet));
        port.mStream.erase(port.mStream.begin(), port.mStream.begin() + std::ptrdiff_t(length));
    }
}

void BFKTPChannel::PackUnordered(BFKTPDatagramWriter& datagram)
{
    PackResends<BFKTPUnorderedDataPacketElement>(datagram, mUnorderedSent);
    for (auto packet = mUnorderedToSend.begin(); packet != mUnorderedToSend.end();) {
        BFKTPPort& port = *FindPort(packet->mLocalPort);
        const std::size_t size = BFKTPReliableDataPacketElement::kHeadSize + packet->GetBytes().size();
        if (size > datagram.GetRoom() || port.mOutstanding.size() >= BFKTPReceiveTracker::kWindow) {
            ++packet;
            continue;
        }
        Number(port, *packet, mMultiplexer->GetTime());
        datagram.Add(MakeData<BFKTPUnorderedDataPacketElement>(*packet));
        mUnorderedSent.PushBack(std::move(*packet));
        packet = mUnorderedToSend.Remove(packet);
    }
}

template <class Element>
void BFKTPChannel::PackDatagrams(BFKTPDatagramWriter& datagram, BFKTPPacketRing& queue)
{
    while (!queue.IsEmpty() && datagram.Add(MakeData<Element>(queue.Front()))) {
        queue.PopFront();
    }
}

void BFKTPChannel::PackPing(BFKTPDatagramWriter& datagram)
{
    // A brief disturbance can make the round trip seem long. As lost packets are resent late until the next
    // measurement, that one comes soon.
    constexpr unsigned kSlow = 300, kSlowInterval = 2000;
    const bool isSlow = mRoundTripTime > kSlow && !mAttachedPorts.empty();
    const unsigned interval = isSlow ? kSlowInterval : mMultiplexer->GetSettings().GetPingInterval();
    const std::uint64_t now = mMultiplexer->GetTime();
    if (mRemote.GetIPv4() != BFAddress::kBroadcast && now - mPingTime >= interval &&
        datagram.Add(BFKTPPingPacketElement(false, std::uint16_t(now)))) {
        mPingTime = now;
    }
}

void BFKTPChannel::PackControls(BFKTPDatagramWriter& datagram)
{
    while (!mControls.IsEmpty() && datagram.Add(*mControls.Front())) {
        mControls.PopFront();
    }
}

std::size_t BFKTPChannel::GetWaitingSize() const
{
    std::size_t size = 0;
    for (const BFKTPElementRef& element : mControls) {
        size += element->Size();
    }
    for (const BFKTPPacketRing* queue : {&mUnreliableToSend, &mVoiceToSend}) {
        for (const BFKTPPacketRecord& packet : *queue) {
            size += BFKTPDatagramPacketElement::kHeadSize + packet.GetBytes().size();
        }
    }
    return size;
}
