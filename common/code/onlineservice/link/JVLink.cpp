#include "common/code/onlineservice/link/JVLink.h"

#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVMessageNames.h"
#include "common/code/onlineservice/link/JVPatience.h"

namespace {
constexpr int kLongestWait = 5000;
constexpr std::size_t kBatchSize = 4096;
constexpr std::size_t kMostReceived = 100; // messages; the rest is read after these are taken
} // namespace

JVLink::JVLink(int flags, int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow,
               int idleTimeout, int sendBufferSize, int receiveBufferSize)
    : mKeepAliveSeconds(keepAliveSeconds), mClassHigh(classHigh), mClassLow(classLow)
{
    if (flags & kHasStream) {
        mStream = std::make_unique<JVTcpStream>();
        mStream->SetIdleTimeout(idleTimeout);
    }
    if (flags & kHasDatagrams) {
        mDatagrams = std::make_unique<JVDatagramChannel>(sendBufferSize, receiveBufferSize);
    }
}

JVLink::~JVLink()
{
    JVLink::Update(); // sends messages that are still queued
}

bool JVLink::Connect(const std::string& host, std::uint16_t port, std::uint16_t datagramPort)
{
    mServerPort = port;
    mDatagramPort = datagramPort;
    mReceiveQueue = {}; // drops messages from the previous server
    mIsSecured = false;
    if (net::Parse(host, mServerAddress)) {
        return Open();
    }
    if (JVPatience::Limit(kLongestWait) == 0) { // Update takes the name server's answer in a later frame
        mLookup.emplace(host);
        mLookupEnd = JVSeconds() + kLongestWait / 1000;
        return true;
    }
    return JVResolveHost(host, mServerAddress) && Open();
}

bool JVLink::Accept(net::Socket connected)
{
    return mStream && mStream->Accept(std::move(connected));
}

bool JVLink::Open()
{
    return (!mStream || mStream->Connect(mServerAddress, mServerPort)) && (!mDatagrams || OpenDatagrams());
}

bool JVLink::UpdateLookup()
{
    const std::optional<std::vector<std::uint32_t>> answer = mLookup->Wait(0);
    if (!answer) {
        return JVSeconds() < mLookupEnd;
    }
    mLookup.reset();
    mServerAddress = answer->empty() ? 0 : answer->front();
    return mServerAddress != 0 && Open();
}

bool JVLink::Close()
{
    Update();
    mLookup.reset();
    mSendQueue = {};
    if (mStream && !mStream->Disconnect()) {
        return false;
    }
    if (mDatagrams) {
        if (!mDatagrams->Close()) {
            return false;
        }
        mSessionId = mClientId = 0;
    }
    return true;
}

bool JVLink::Update()
{
    if (mLookup) {
        return UpdateLookup();
    }
    if (mStream && !mStream->IsOpen()) {
        return false;
    }
    // Receives nothing more while a whole frame is waiting, so a flood stays with its sender. Messages sent
    // before the server disconnected are still read.
    const bool isAlive = !mStream || (mStream->FlushPending() && (HasWholeFrame() || mStream->PumpReceive()));
    if (!ReadFrames() || (!isAlive && !HasWholeFrame())) {
        return false;
    }
    FlushSendQueue();
    KeepAlive();
    FlushDatagrams();
    return true;
}

bool JVLink::HasWholeFrame() const
{
    const JVByteQueue& bytes = mStream->GetReceived();
    return bytes.GetCount() >= JVHEADERSIZE && JVFrameLength(bytes.View()) <= bytes.GetCount();
}

bool JVLink::ReadFrames()
{
    if (!mStream) {
        return true;
    }
    JVByteQueue& bytes = mStream->GetReceived();
    while (bytes.GetCount() >= JVHEADERSIZE && mReceiveQueue.GetCount() < kMostReceived) {
        if (!JVCheckFrameHeader(bytes.View())) {
            return false;
        }
        if (!HasWholeFrame()) {
            break; // the rest hasn't arrived yet
        }
        const std::uint32_t length = JVFrameLength(bytes.View());
        std::unique_ptr<JVMessage> message = JVMessage::Make(JVFrameKind(bytes.View()));
        const bool isWhole = message && message->Decode(mCiphers, bytes.View().first(length));
        bytes.Drop(length);
        if (!isWhole) {
            return false;
        }
        mReceiveQueue.Push(0, std::move(message));
    }
    return true;
}

void JVLink::FlushSendQueue()
{
    if (mStream && !mStream->IsConnected()) {
        return;
    }
    while (mSendQueue.GetCount() > 0) {
        const JVBytes batch = mSendQueue.TakeBatch(kBatchSize);
        if (mStream && !mStream->SendBytes(batch)) {
            break; // tries again in the next update
        }
        mSendQueue.DropSent(batch.size());
    }
}

void JVLink::KeepAlive()
{
    const double now = JVSeconds();
    if (mStream && mStream->IsConnected() && mKeepAliveSeconds != 0 &&
        now - mStream->GetLastSendTime() > mKeepAliveSeconds &&
        now - mLastKeepAliveTime > mKeepAliveSeconds) {
        SendTree(kJVStillAlive, mClassHigh, mClassLow, {});
        mLastKeepAliveTime = now;
    }
}

std::unique_ptr<JVMessage> JVLink::Receive(Channel* channel)
{
    std::unique_ptr<JVMessage> message = ReceiveStream();
    const bool isByStream = message != nullptr;
    if (!message) {
        message = ReceiveDatagram();
    }
    if (message && channel) {
        *channel = isByStream ? kByStream : kByDatagram;
    }
    return message;
}

// Handles the link's own messages, and returns the next one for its owner.
std::unique_ptr<JVMessage> JVLink::ReceiveStream()
{
    while (std::unique_ptr<JVMessage> message = mReceiveQueue.Pop()) {
        if (IsKeyExchange(*message)) {
            HandleKeyExchange(static_cast<const JVTreeMessage&>(*message).GetTree());
        } else if (message->GetKind() == JVMessageKind::Tree && message->GetTypeId() == kJVRegister) {
            static_cast<const JVTreeMessage&>(*message).GetTree().GetNumber(mSessionId, 0);
            SendDatagramHello();
        } else {
            return message;
        }
    }
    return nullptr;
}

bool JVLink::SendTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                      const JVMessageTree& tree)
{
    return SendMessage(JVTreeMessage(typeId, 0, classHigh, classLow, tree));
}

bool JVLink::SendTreeAtEnd(std::uint8_t typeId, const JVMessageTree& tree)
{
    return mSendQueue.Append(0, JVTreeMessage(typeId, 0, mClassHigh, mClassLow, tree), mCiphers);
}

bool JVLink::SendSecureTree(std::uint8_t typeId, std::uint8_t classHigh, std::uint8_t classLow,
                            const JVMessageTree& tree)
{
    return mIsSecured && SendMessage(JVSecureTreeMessage(typeId, 0, classHigh, classLow, tree));
}

bool JVLink::SendMessage(const JVMessage& message)
{
    return mSendQueue.Push(0, message, mCiphers);
}
