#include "common/code/network/transport/BFKTPChannel.h"

#include "common/code/network/transport/BFKTPMultiplexer.h"

namespace {

constexpr unsigned kFirstRoundTripTime = 100;

// Even an idle machine sends a ping every minute, so one that is silent for this long has gone.
constexpr std::uint64_t kSilenceTime = 300000;

} // namespace

void BFKTPChannel::Bind(BFKTPMultiplexer& multiplexer, const BFAddress& remote)
{
    Reset();
    mMultiplexer = &multiplexer;
    mRemote = remote;
    mRoundTripTime = kFirstRoundTripTime;
    mLastActivity = mLastReceive = multiplexer.GetTime();
}

void BFKTPChannel::Reset()
{
    *this = BFKTPChannel();
}

bool BFKTPChannel::IsUnused() const
{
    return mAttachedPorts.empty() && mDatagramPorts.empty() && mUnreliableToSend.IsEmpty() &&
           mVoiceToSend.IsEmpty() && mControls.IsEmpty() && mOrderedReceived.IsEmpty() &&
           mUnorderedReceived.IsEmpty();
}

bool BFKTPChannel::IsIdle() const
{
    return IsUnused() &&
           mMultiplexer->GetTime() - mLastActivity > mMultiplexer->GetSettings().GetChannelIdleTime();
}

BFKTPPort* BFKTPChannel::FindPort(std::uint8_t number) const
{
    return mMultiplexer->FindPort(number);
}

template <class Element> Element* BFKTPChannel::Queue(std::uint8_t destination, std::uint8_t source)
{
    // Limits the answers to a flood of requests. Those that matter are repeated anyway.
    constexpr std::uint32_t kMostWaiting = 64;
    BFKTPElementRef element =
        mControls.GetCount() < kMostWaiting ? mMultiplexer->MakeElement<Element>() : BFKTPElementRef();
    if (!element) {
        return nullptr;
    }
    element->mDestinationPort = destination;
    element->mSourcePort = source;
    auto* queued = static_cast<Element*>(element.get());
    mControls.PushBack(std::move(element));
    return queued;
}

template <class Element> void BFKTPChannel::Refuse(std::uint8_t destination, std::uint8_t source)
{
    if (mAnsweredPorts.insert(destination).second) {
        Queue<Element>(destination, source);
    }
}

template BFKTPReliableOpenCompletePacketElement* BFKTPChannel::Queue(std::uint8_t, std::uint8_t);
template void BFKTPChannel::Refuse<BFKTPResetPacketElement>(std::uint8_t, std::uint8_t);
template void BFKTPChannel::Refuse<BFKTPReliableClosePacketElement>(std::uint8_t, std::uint8_t);

void BFKTPChannel::QueueHandshake(std::uint8_t number)
{
    BFKTPPort& port = *FindPort(number);
    const std::uint8_t remotePort = port.mRemote.GetLogicalPort();
    port.mStateTime = mMultiplexer->GetTime();
    if (port.mState == BFKTPPort::kRequesting) {
        if (auto* request = Queue<BFKTPReliableRequestOpenPacketElement>(remotePort, number)) {
            request->mOrdered = port.mKind == BFKTPPort::kOrdered;
        }
    } else if (auto* answer = Queue<BFKTPReliableAcknowledgeOpenPacketElement>(remotePort, number)) {
        answer->mSequence = port.mInitialSequence;
    }
}

void BFKTPChannel::Connect(std::uint8_t number)
{
    BFKTPPort& port = *FindPort(number);
    if (port.IsReliable() && port.mState == BFKTPPort::kAllocated) {
        mMultiplexer->SetPortState(number, BFKTPPort::kRequesting);
        port.mHandshakeStart = port.mStateTime;
        mAttachedPorts.insert(number);
        QueueHandshake(number);
    }
}

void BFKTPChannel::Close(std::uint8_t number)
{
    BFKTPPort& port = *FindPort(number);
    const bool hasPeer = port.mState != BFKTPPort::kRequesting;
    EndPort(number, BFKTPPort::kClosing);
    PurgePort(number);
    if (hasPeer) {
        RepeatClose(number);
    } else {
        port.mRemote.Clear(); // so far, it only names the listener's port
    }
}

void BFKTPChannel::RepeatClose(std::uint8_t number)
{
    Refuse<BFKTPReliableClosePacketElement>(FindPort(number)->mRemote.GetLogicalPort(), number);
}

void BFKTPChannel::EndPort(std::uint8_t number, BFKTPPort::State state)
{
    // What has arrived can still be read until the port is released.
    mMultiplexer->SetPortState(number, state);
    mAttachedPorts.erase(number);
    for (BFKTPPacketRing* queue : {&mUnorderedToSend, &mOrderedSent, &mUnorderedSent}) {
        queue->RemovePort(number);
    }
}

void BFKTPChannel::PurgePort(std::uint8_t number)
{
    mAttachedPorts.erase(number);
    mDatagramPorts.erase(number);
    FindPort(number)->mArrived.clear();
    for (BFKTPPacketRing* queue :
         {&mUnorderedToSend, &mUnreliableToSend, &mVoiceToSend, &mOrderedSent, &mUnorderedSent,
          &mOrderedReceived, &mUnorderedReceived, &mUnreliableReceived, &mVoiceReceived}) {
        queue->RemovePort(number);
    }
}

void BFKTPChannel::Abort()
{
    while (!mAttachedPorts.empty()) {
        EndPort(*mAttachedPorts.begin(), BFKTPPort::kClosed);
    }
    mUnreliableToSend.Clear();
    mVoiceToSend.Clear();
    mControls.Clear();
    DropDatagrams();
}

void BFKTPChannel::DropDatagrams()
{
    for (const std::uint8_t number : mDatagramPorts) {
        std::erase(FindPort(number)->mSenders, this);
    }
    mDatagramPorts.clear();
    mUnreliableReceived.Clear();
    mVoiceReceived.Clear();
}

bool BFKTPChannel::IsLost(const BFKTPPort& port) const
{
    const BFKTPSettings& settings = mMultiplexer->GetSettings();
    const std::uint64_t now = mMultiplexer->GetTime();
    if (port.IsHandshaking()) {
        return now - port.mHandshakeStart >= settings.GetHandshakeTimeout();
    }
    // A full window may empty again on a bad line. The connection is only stuck if it stays full.
    const bool isStuck = port.mStalled && now - port.mProgressTime >= settings.GetDeadPeerTime();
    const std::uint64_t lastSign = std::max(mLastReceive, port.mProgressTime);
    const bool isUnanswered = !port.mOutstanding.empty() && now - lastSign >= settings.GetDeadPeerTime();
    return isStuck || isUnanswered || now - mLastReceive >= kSilenceTime;
}

void BFKTPChannel::PeriodicPass()
{
    mAnsweredPorts.clear();
    for (const std::uint8_t number : mAttachedPorts) {
        const BFKTPPort& port = *FindPort(number);
        if (IsLost(port)) {
            EndPort(number, BFKTPPort::kClosed);
            return; // the other ports wait for the next pass
        }
        if (port.IsHandshaking() && mMultiplexer->GetTime() - port.mStateTime >=
                                        mMultiplexer->GetSettings().GetHandshakeResendInterval()) {
            QueueHandshake(number);
        }
    }
}

std::size_t BFKTPChannel::WriteStream(std::uint8_t number, std::span<const std::uint8_t> bytes)
{
    BFKTPPort& port = *FindPort(number);
    if (port.mState != BFKTPPort::kOpen) {
        return 0;
    }
    std::size_t accepted = 0;
    if (port.mKind == BFKTPPort::kOrdered) {
        accepted =
            std::min(bytes.size(), mMultiplexer->GetSettings().GetMaxDatagramSize() - port.mStream.size());
        port.mStream.insert(port.mStream.end(), bytes.begin(), bytes.begin() + std::ptrdiff_t(accepted));
    } else if (mUnorderedToSend.CountPort(number) < BFKTPReceiveTracker::kWindow) {
        if (auto payload = mMultiplexer->CopyToSend(bytes)) {
            mUnorderedToSend.PushBack({.mLocalPort = number,
                                       .mRemotePort = port.mRemote.GetLogicalPort(),
                                       .mPayload = std::move(payload)});
            accepted = bytes.size();
        }
    }
    port.mStalled =
        port.mStalled || (accepted == 0 && port.mOutstanding.size() >= BFKTPReceiveTracker::kWindow);
    return accepted;
}

std::size_t BFKTPChannel::ReadStream(std::uint8_t number, std::span<std::uint8_t> bytes)
{
    BFKTPPort& port = *FindPort(number);
    if (port.mKind == BFKTPPort::kUnordered) {
        const auto packet = mUnorderedReceived.FindFirst(number);
        if (packet == mUnorderedReceived.end() || packet->GetBytes().size() > bytes.size()) {
            return 0;
        }
        const std::size_t length = packet->GetBytes().size();
        std::ranges::copy(packet->GetBytes(), bytes.begin());
        mUnorderedReceived.Remove(packet);
        return length;
    }
    const std::size_t length = std::min(port.mArrived.size(), bytes.size());
    const auto end = port.mArrived.begin() + std::ptrdiff_t(length);
    std::copy(port.mArrived.begin(), end, bytes.begin());
    port.mArrived.erase(port.mArrived.begin(), end);
    return length;
}

std::size_t BFKTPChannel::WriteDatagram(std::uint8_t number, std::uint8_t remotePort,
                                        std::span<const std::uint8_t> bytes)
{
    const BFKTPSettings& settings = mMultiplexer->GetSettings();
    const bool isVoice = FindPort(number)->mKind == BFKTPPort::kVoice;
    BFKTPPacketRing& queue = isVoice ? mVoiceToSend : mUnreliableToSend;
    if (queue.GetCount() >= (isVoice ? settings.GetVoiceQueueLimit() : settings.GetUnreliableQueueLimit())) {
        queue.PopFront(); // the newest matter most
    }
    auto payload = mMultiplexer->CopyToSend(bytes);
    if (!payload && !queue.IsEmpty()) {
        queue.Clear();
        payload = mMultiplexer->CopyToSend(bytes);
    }
    if (!payload) {
        return 0;
    }
    queue.PushBack({.mLocalPort = number, .mRemotePort = remotePort, .mPayload = std::move(payload)});
    return bytes.size();
}

std::size_t BFKTPChannel::ReadDatagram(std::uint8_t number, BFAddress& sender, std::span<std::uint8_t> bytes)
{
    const bool isVoice = FindPort(number)->mKind == BFKTPPort::kVoice;
    BFKTPPacketRing& queue = isVoice ? mVoiceReceived : mUnreliableReceived;
    const auto packet = queue.FindFirst(number);
    if (packet == queue.end() || packet->GetBytes().size() > bytes.size()) {
        return 0;
    }
    const std::size_t length = packet->GetBytes().size();
    std::ranges::copy(packet->GetBytes(), bytes.begin());
    sender.SetWithKind(isVoice ? BFAddress::kVoice : BFAddress::kUnreliable, mRemote, packet->mRemotePort);
    queue.Remove(packet);
    if (queue.FindFirst(number) == queue.end()) {
        mDatagramPorts.erase(number);
    }
    return length;
}
