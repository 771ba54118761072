#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

namespace {

enum Routing : std::uint8_t { kToGroup = 2, kToPlayer = 3 }; // two payload bytes then identify the receiver

// Whether both have the same event and receiver, so that the newer datagram replaces the older one.
bool TellsTheSame(const JVRawMessage& a, const JVRawMessage& b)
{
    const bool hasReceiver = a.GetTypeId() == kToGroup || a.GetTypeId() == kToPlayer;
    const std::size_t compared = hasReceiver ? 3 : 1;
    const auto getStart = [compared](const JVRawMessage& message) {
        return std::span(message.GetPayload()).first(std::min(compared, message.GetPayload().size()));
    };
    return a.GetTypeId() == b.GetTypeId() && a.GetSender() == b.GetSender() &&
           std::ranges::equal(getStart(a), getStart(b));
}

} // namespace

bool JVLink::OpenDatagrams()
{
    if (!mDatagrams->Open(0, mDatagramPort, false, true)) {
        return false;
    }
    while (mClientId == 0) {
        crypto::FillRandom(std::as_writable_bytes(std::span(&mClientId, 1)));
    }
    mServerDatagramPort = std::uint16_t(mServerPort + 1);
    Register();
    return true;
}

void JVLink::Register()
{
    constexpr std::uint8_t kClassHigh = 2, kClassLow = 8;
    SendTree(kJVRegister, kClassHigh, kClassLow, JVList(mClientId));
}

void JVLink::SendDatagramHello()
{
    const std::byte nothing{};
    SendRaw(JVRawMessage(0, kJVDatagramHello, JVMessage::kLatestOnly, {&nothing, 1}));
}

bool JVLink::SendRaw(const JVRawMessage& message)
{
    if (!(message.GetFlags() & JVMessage::kLatestOnly)) {
        return mSendQueue.Push(message.GetSender(), message, mCiphers);
    }
    if (!mDatagrams || mSessionId == 0) {
        return false;
    }
    if (mServerDatagramPort == 0) {
        Register();
        return false;
    }
    const auto older = std::ranges::find_if(
        mPendingDatagrams, [&](const JVRawMessage& pending) { return TellsTheSame(pending, message); });
    if (older != mPendingDatagrams.end()) {
        mPendingDatagrams.erase(older);
    }
    mPendingDatagrams.push_back(message);
    return true;
}

void JVLink::FlushDatagrams()
{
    while (!mPendingDatagrams.empty()) {
        const JVRawMessage& message = mPendingDatagrams.front();
        JVBytes payload = JVWord(mSessionId);
        payload.insert(payload.end(), message.GetPayload().begin(), message.GetPayload().end());
        JVBytes frame;
        const JVRawMessage datagram(message.GetSender(), message.GetTypeId(), message.GetFlags(), payload);
        if (datagram.Encode(mCiphers, frame) &&
            !mDatagrams->SendTo(frame, mServerAddress, mServerDatagramPort)) {
            break; // tries again in the next update
        }
        mPendingDatagrams.pop_front();
    }
}

// Datagrams for this client begin with its id.
std::unique_ptr<JVRawMessage> JVLink::DecodeDatagram(std::span<const std::byte> datagram)
{
    auto message = std::make_unique<JVRawMessage>();
    if (!JVCheckFrameHeader(datagram) || JVFrameKind(datagram) != std::uint8_t(JVMessageKind::Raw) ||
        !message->Decode(mCiphers, datagram)) {
        return nullptr;
    }
    const std::span<const std::byte> payload = message->GetPayload();
    const JVBytes prefix = JVWord(mClientId);
    if (payload.size() < prefix.size() || !std::ranges::equal(payload.first(prefix.size()), prefix)) {
        return nullptr;
    }
    return std::make_unique<JVRawMessage>(message->GetSender(), message->GetTypeId(), message->GetFlags(),
                                          payload.subspan(prefix.size()));
}

std::unique_ptr<JVMessage> JVLink::ReceiveDatagram()
{
    if (!mDatagrams || mClientId == 0) {
        return nullptr;
    }
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    const JVBytes datagram = mDatagrams->ReceiveFrom(address, port);
    std::unique_ptr<JVRawMessage> message = address == mServerAddress ? DecodeDatagram(datagram) : nullptr;
    if (!message) {
        return nullptr;
    }
    mServerDatagramPort = port;
    return message->GetTypeId() == kJVDatagramHello ? nullptr : std::move(message);
}
