#include "common/code/network/transport/BFNetLink.h"

#include "common/code/network/transport/BFTransportDataMessage.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

namespace {

// All connections share the memory for queued messages, so one that lets this many bytes pile up is closed.
// They also share a limited number of buffers, so short messages count as kLeastSize bytes.
constexpr std::size_t kMostQueued = 1 << 20;
constexpr std::size_t kLeastSize = 256;

std::size_t GetQueuedSize(const BFNetStream& bytes)
{
    return std::max<std::size_t>(bytes.GetLength(), kLeastSize);
}

constexpr std::uint32_t kMostReceived = 64;

// Unreliable messages that share a datagram are written one after another as nested streams. Such a datagram
// begins with the length of its first message, a single message with its type. Types are larger than any such
// length, except that of the data message, which is recognised by its own length field.
bool IsCombined(BFNetStream bytes, std::size_t limit)
{
    std::uint16_t first = 0, userID = 0, length = 0;
    bytes.Rewind();
    if (bytes.IsTagged() || !bytes.ReadU16(first) || first >= limit) {
        return false;
    }
    const bool isData = first == BFTransportDataMessage::kType && bytes.ReadU16(userID) &&
                        bytes.ReadU16(length) && length + 7 == bytes.GetLength();
    return !isData;
}

} // namespace

BFNetLink::BFNetLink(BFWinKTPNetworkInfo& info, int slot, std::unique_ptr<BFKTPSocket> socket)
    : mInfo(info), mSlot(slot), mSocket(std::move(socket))
{
}

bool BFNetLink::Open(const BFAddress& address, std::uint16_t bufferSize)
{
    mSocket.reset(); // first: the new one may need its port
    mSocket = mInfo.CreateSocket(address, bufferSize);
    return mSocket != nullptr;
}

bool BFNetLink::OpenDatagram(const BFAddress& local, std::uint16_t bufferSize)
{
    const bool isDatagram = local.GetKind() == BFAddress::kUnreliable || local.GetKind() == BFAddress::kVoice;
    return isDatagram && Open(local, bufferSize);
}

bool BFNetLink::OpenReliable(const BFAddress& listener, std::uint16_t bufferSize)
{
    const bool isReliable =
        listener.GetKind() == BFAddress::kOrdered || listener.GetKind() == BFAddress::kUnordered;
    return isReliable && Open(listener, bufferSize);
}

void BFNetLink::Stop()
{
    mSocket.reset();
    ClearOutgoing();
    mIncoming.Clear();
}

void BFNetLink::ClearOutgoing()
{
    mOutgoing.Clear();
    mQueuedSize = 0;
}

bool BFNetLink::QueueMessage(const BFNetStream& bytes)
{
    if (!IsOpened() || !mSocket->IsReliable() || !CanCarry(bytes)) {
        return false;
    }
    mQueuedSize += GetQueuedSize(bytes);
    if (mQueuedSize > kMostQueued) {
        mSocket->Close();
        ClearOutgoing();
        return false;
    }
    mOutgoing.PushBack(BFRawMessage(mSlot, BFAddress(), bytes));
    return true;
}

bool BFNetLink::QueueMessageTo(const BFAddress& destination, const BFNetStream& bytes)
{
    if (!IsOpened() || mSocket->IsReliable() || !CanCarry(bytes)) {
        return false;
    }
    mOutgoing.PushBack(BFRawMessage(mSlot, destination, bytes));
    return true;
}

bool BFNetLink::CanCarry(const BFNetStream& bytes) const
{
    return bytes.GetLength() > 0 && bytes.GetLength() <= mSocket->GetLongestMessage();
}

void BFNetLink::Flush()
{
    while (!mOutgoing.IsEmpty() && IsOpened()) {
        const std::size_t length = std::max(mOutgoing.Front().GetBytes().GetLength(), GetCombineLimit());
        if (!mSocket->CanFit(length)) {
            mSocket->UpdateSend();
        }
        if (!mSocket->CanFit(length)) {
            break;
        }
        if (mSocket->IsReliable()) {
            mSocket->Send(BFKTPSocket::GetMessageFlags(), mOutgoing.Front().GetBytes().GetBytes());
            mQueuedSize -= GetQueuedSize(mOutgoing.Front().GetBytes());
            mOutgoing.PopFront();
        } else {
            SendCombined();
        }
    }
    if (mSocket) {
        mSocket->UpdateSend();
    }
}

std::uint16_t BFNetLink::GetCombineLimit() const
{
    return mSocket->IsReliable() ? std::uint16_t(0) : mInfo.GetSettings().GetCombineLimit();
}

void BFNetLink::SendCombined()
{
    const BFRawMessage front = mOutgoing.Front();
    mOutgoing.PopFront();
    BFNetStream all;
    all.WriteStream(front.GetBytes());
    bool isAlone = true;
    for (auto next = mOutgoing.begin(); next != mOutgoing.end();) {
        BFNetStream longer = all;
        const BFAddress& destination = next->GetAddress();
        if (destination.SameEndpoint(front.GetAddress()) &&
            destination.GetLogicalPort() == front.GetAddress().GetLogicalPort() &&
            longer.WriteStream(next->GetBytes()) && longer.GetLength() <= GetCombineLimit() &&
            IsCombined(longer, GetCombineLimit())) {
            all = longer;
            isAlone = false;
            next = mOutgoing.Remove(next);
        } else {
            ++next;
        }
    }
    const BFNetStream& bytes = isAlone ? front.GetBytes() : all;
    mSocket->SendTo(front.GetAddress(), BFKTPSocket::GetMessageFlags(), bytes.GetBytes());
}

void BFNetLink::Hear()
{
    if (mSocket) {
        mSocket->UpdateReceive();
    }
}

void BFNetLink::Receive()
{
    Hear();
    if (!mSocket) {
        return;
    }
    BFAddress sender;
    BFNetStream bytes;
    // Backpressure: messages that aren't taken wait in the socket, and finally at the sender.
    while (mIncoming.GetCount() < kMostReceived && mSocket->HasMessage()) {
        mSocket->GetMessageSender(sender);
        if (!mSocket->ReadMessage(bytes)) {
            break;
        }
        if (mPeer.GetKind() != BFAddress::kNone && !mPeer.Matches(sender)) {
            continue;
        }
        if (!mSocket->IsReliable() && IsCombined(bytes, GetCombineLimit())) {
            BFNetStream part;
            while (bytes.ReadStream(part)) {
                mIncoming.PushBack(BFRawMessage(mSlot, sender, part));
            }
        } else {
            mIncoming.PushBack(BFRawMessage(mSlot, sender, bytes));
        }
    }
}

std::optional<BFRawMessage> BFNetLink::TakeMessage()
{
    if (mIncoming.IsEmpty()) {
        return std::nullopt;
    }
    std::optional<BFRawMessage> message = mIncoming.Front();
    mIncoming.PopFront();
    return message;
}
