/*
 * Turns UDP datagrams into an ordered byte stream with one sliding window for each direction.
 * SendBytes only queues; a Step of an established connection polls the endpoint, handles what
 * arrived, packs queued bytes into the send window, sends what is due and confirms what it
 * received. A handshake first exchanges window size, id, key and payload size. After Shutdown,
 * both sides send their remaining data and a farewell before the object returns to Idle through
 * Reset. Timeouts follow mNow, which the caller of Step provides.
 */
#include "common/code/onlineservice/link/JVPeerConnection.h"

#include "common/code/onlineservice/link/JVMessage.h"
#include "platform/crypto/Digest.h"

#include <algorithm>
#include <cstring>

// Copied to and from datagrams as raw memory: these six fields in this order make up the 12 bytes
// of kHeaderSize.
struct JVPeerConnection::Header {
    std::uint16_t checksum = 0;
    std::uint16_t receiver = 0; // the peer's id; 0 while it is unknown
    std::uint16_t length = 0;   // payload size
    std::uint16_t type = 0;
    std::uint16_t number = 0;
    std::uint16_t confirmed = 0;
};

// Follows the header as raw memory too, so a datagram that opens a connection has 12 + 8 = 20
// bytes.
struct JVPeerConnection::OpenPayload {
    std::uint16_t window, id, key, largestPayload;
};

namespace {

// The flags are combined with kData, whose own bits pass the check in Receive: 0x3040 & 0x0FC0 =
// 0x0040.
enum Type : std::uint16_t {
    kData = 0x3040,
    kFin = 0x01,
    kSyn = 0x02,
    kAck = 0x04,
    kRst = 0x08,
    kTypeMask = 0x0FC0,
    kTypeBits = 0x0040
};
// Marks datagrams outside the send window, which are neither resent nor confirmed.
constexpr std::uint16_t kNoNumber = 0xFFFF;
constexpr std::uint16_t kOwnWindow = 10;
constexpr std::size_t kHeaderSize = 12;
constexpr std::uint16_t kLargestDatagram = 548, kLargestPayload = kLargestDatagram - kHeaderSize;
constexpr std::size_t kMostUnread = MAXMESSAGESIZE;     // a whole message has to fit
constexpr int kShortestResend = 2, kLongestResend = 24; // in seconds, like all times here
constexpr double kConnectTime = 15, kLinger = 60;

template <class T> T Read(std::span<const std::byte> bytes)
{
    T value;
    std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}

// The checksum of a whole datagram, with the key in place of its first two bytes.
std::uint16_t GetChecksum(std::span<const std::byte> datagram, std::uint16_t key)
{
    JVBytes bytes(datagram.begin(), datagram.end());
    std::memcpy(bytes.data(), &key, sizeof key);
    std::uint32_t sum = 0;
    // With an odd size the first byte counts alone, and the pairs start at index 1.
    std::size_t i = bytes.size() % 2;
    if (i == 1) {
        sum = std::uint32_t(std::int32_t(std::int8_t(bytes[0]))); // sign-extended
    }
    for (; i < bytes.size(); i += 2) {
        sum += Read<std::uint16_t>(std::span(bytes).subspan(i));
    }
    // Adds the carries back into the lower 16 bits. The second step is needed because the first
    // can carry again: 0x1FFFF becomes 0x10000, then 0x10001, and the inverted result is 0xFFFE.
    sum = (sum & 0xFFFF) + (sum >> 16);
    sum += sum >> 16;
    return std::uint16_t(~sum);
}

void Seal(JVBytes& datagram, std::uint16_t key)
{
    const std::uint16_t checksum = GetChecksum(datagram, key);
    std::memcpy(datagram.data(), &checksum, sizeof checksum);
}

} // namespace

JVPeerConnection::JVPeerConnection(int keepAliveSeconds, int idleSeconds)
    : mKeepAliveSeconds(keepAliveSeconds), mIdleSeconds(idleSeconds)
{
    // The peer learns this key from the open payload and needs it to seal what it sends here.
    crypto::FillRandom(std::as_writable_bytes(std::span(&mKey, 1)));
    Reset();
}

JVPeerConnection::~JVPeerConnection()
{
    // Close only announces the end and leaves the cleanup to the next Step. None will follow here,
    // so Reset releases the endpoint.
    if (mState != State::Idle) {
        Close();
    }
    Reset();
}

void JVPeerConnection::Reset()
{
    mState = State::Idle;
    mToSend.Clear();
    mDelivered.Clear();
    mSent.ResetToSend(kOwnWindow);
    mReceived.ResetToReceive(kOwnWindow);
    mFarewell.reset();
    mOwesFarewell = false;
    mResendSeconds = kLongestResend;
    mPeerId = mPeerKey = 0;
    mInbound.clear();
    if (mEndpoint) {
        // The pointer is cleared along with the release, so a repeated Reset doesn't release the
        // id twice.
        std::exchange(mEndpoint, nullptr)->Release(mId);
    }
}

void JVPeerConnection::Enter(State state)
{
    mState = state;
    // Each change of state restarts all the deadlines; Step and KeepAlive look only at those of
    // the current state.
    mClosingEnd = state == State::Closing ? mNow + kLinger : 0;
    mConnectEnd = mNow + kConnectTime;
    mIdleEnd = mNow + mIdleSeconds;
    mKeepAliveAt = mNow + mKeepAliveSeconds;
}

bool JVPeerConnection::Connect(std::uint32_t address, std::uint16_t port, std::uint16_t localPort,
                               bool isExact)
{
    if (mState != State::Idle) {
        return false;
    }
    mPeerAddress = address;
    mPeerPort = port;
    mEndpoint = JVUdpEndpointAcquire(0, localPort, mId, *this, isExact);
    if (!mEndpoint) {
        return false;
    }
    mNow = JVSeconds();
    Enter(State::Connecting);
    mEndpoint->EnsureReceiveBuffer(kLargestDatagram);
    // Sealed with key 0, because the peer's key is unknown until its answer arrives. Accept checks
    // the request with 0 accordingly.
    return SendNow({.length = sizeof(OpenPayload), .type = kData | kSyn}, MakeOpenPayload());
}

JVBytes JVPeerConnection::MakeOpenPayload() const
{
    const OpenPayload payload{kOwnWindow, mId, mKey, kLargestPayload};
    const auto bytes = std::as_bytes(std::span(&payload, 1));
    return {bytes.begin(), bytes.end()};
}

bool JVPeerConnection::Accept(std::uint16_t localPort, const JVDatagram& request)
{
    mPeerAddress = request.address;
    mNow = JVSeconds();
    mEndpoint = JVUdpEndpointAcquire(0, localPort, mId, *this, true);
    // TakeOpening has to come last: it needs the endpoint and already enters Established.
    if (!mEndpoint || GetChecksum(request.bytes, 0) != Read<std::uint16_t>(request.bytes) ||
        !TakeOpening(request)) {
        return false;
    }
    // Unlike the request, the answer takes a number in the send window, so it is resent until the
    // client confirms it. The next Step sends it.
    AddToWindow(kData | kSyn | kAck, MakeOpenPayload());
    return true;
}

// Reads the other side's parameters. With an empty window or payload, no data could ever be sent.
bool JVPeerConnection::TakeOpening(const JVDatagram& datagram)
{
    if (datagram.bytes.size() < kHeaderSize + sizeof(OpenPayload)) {
        return false;
    }
    const auto payload = Read<OpenPayload>(std::span(datagram.bytes).subspan(kHeaderSize));
    if (payload.window == 0 || payload.window > JVPeerWindow::kMostCapacity || payload.largestPayload == 0 ||
        !mEndpoint->EnsureReceiveBuffer(payload.largestPayload + kHeaderSize)) {
        return false;
    }
    mPeerId = payload.id;
    mPeerKey = payload.key;
    mPeerPayload = payload.largestPayload;
    mPeerPort = datagram.port;
    mSent.ResetToSend(kOwnWindow);
    // The peer's numbers wrap at twice its own window, so the receive window must have the peer's
    // size: a window of 4 uses the numbers 0 to 7.
    mReceived.ResetToReceive(payload.window);
    Enter(State::Established);
    return true;
}

bool JVPeerConnection::Step(double now)
{
    mNow = now;
    switch (mState) {
    case State::Idle:
        return false;
    case State::Connecting:
        if (mNow > mConnectEnd) {
            Close();
            return false;
        }
        // This path ends before SendConfirmations, so the confirmation of the answer waits for the
        // next Step, where it can travel with data.
        mEndpoint->Poll();
        Receive();
        return true;
    case State::Established:
        mEndpoint->Poll();
        // Has to run between Poll, which fills mInbound, and Receive, which empties it.
        KeepAlive();
        break;
    case State::Closing:
        if (mNow > mClosingEnd) {
            Reset();
            return false;
        }
        mEndpoint->Poll();
        break;
    }
    Receive();
    Pack();
    SendHeld();
    SendConfirmations();
    return true;
}

void JVPeerConnection::KeepAlive()
{
    if (!mInbound.empty()) {
        mIdleEnd = mNow + mIdleSeconds;
        mKeepAliveAt = mNow + mKeepAliveSeconds;
    } else if (mNow > mKeepAliveAt) {
        // Idleness is checked only when a keep-alive is due. With 55 and 300 s and a Step each
        // second, that is after 56, 112, 168, 224, 280 and 336 s of silence, so the connection
        // closes at 336 s.
        if (mNow > mIdleEnd) {
            Close();
            return;
        }
        mKeepAliveAt = mNow + mKeepAliveSeconds;
        // Held datagrams are resent anyway. If there are none, an empty one makes the peer send a
        // confirmation.
        if (mSent.IsEmpty()) {
            AddToWindow(kData);
        }
    }
}

void JVPeerConnection::Receive()
{
    while (!mInbound.empty()) {
        JVDatagram datagram = std::move(mInbound.front());
        mInbound.pop_front();
        // The answer may come from another port than the one addressed; TakeOpening adopts it, and
        // from then on it is required.
        const bool isFromPeer =
            datagram.address == mPeerAddress && (mState == State::Connecting || datagram.port == mPeerPort);
        if (isFromPeer && datagram.bytes.size() >= kHeaderSize &&
            (Read<Header>(datagram.bytes).type & kTypeMask) == kTypeBits &&
            GetChecksum(datagram.bytes, mKey) == Read<std::uint16_t>(datagram.bytes)) {
            Handle(datagram);
        }
    }
    Deliver();
}

void JVPeerConnection::Handle(JVDatagram& datagram)
{
    const auto header = Read<Header>(datagram.bytes);
    if (header.type & kSyn) {
        if (mState == State::Connecting && (header.type & kAck)) {
            // Resets the windows before the answer's number is offered below, so that it is
            // confirmed like that of a data datagram.
            TakeOpening(datagram);
        }
        datagram.bytes.resize(kHeaderSize); // its payload isn't part of the stream
    } else if (header.type & kAck) {
        HandleConfirmed(header.confirmed);
        if (header.number == kNoNumber && mState != State::Closing) {
            return;
        }
    }
    if (header.type & kFin) {
        HandleEnd((header.type & kRst) != 0);
    }
    // Offer refuses numbers outside the window. One that was delivered before comes again because
    // its confirmation was lost or late, so it is confirmed once more.
    if (!mReceived.Offer(header.number, std::move(datagram)) && mReceived.IsDelivered(header.number)) {
        mToConfirm.push_back(header.number); // otherwise it would be resent forever
    }
}

void JVPeerConnection::HandleConfirmed(std::uint16_t number)
{
    const JVPeerWindow::Slot* slot = mSent.Find(number);
    if (!slot) {
        return;
    }
    // Counts whole seconds. From the initial 5 s, a sample of 0 gives 0.9 * 5 = 4.5 s and a resend
    // after 9 s; before the first sample it is 24 s.
    const int sample = int(mNow - slot->sentAt);
    mRoundTrip = 0.1 * sample + 0.9 * mRoundTrip;
    mResendSeconds = std::clamp(int(2 * mRoundTrip), kShortestResend, kLongestResend);
    mSent.Release(number);
    // In this state mIsClosedHere is false once the peer has ended its side, so with our farewell
    // confirmed both directions are done.
    if (mState == State::Closing && mFarewell == number && !mIsClosedHere) {
        Close();
    }
}

void JVPeerConnection::HandleEnd(bool isAborted)
{
    if (mState != State::Closing) {
        Enter(State::Closing);
        if (isAborted) {
            mClosingEnd = 0;
        } else {
            // The peer ended first. Pack still sends our queued data and then our own farewell.
            mOwesFarewell = true;
        }
    } else if (mIsClosedHere) {
        // This is the peer's answer to our farewell. Staying for 2 * 24 = 48 s leaves time to
        // confirm it again if the confirmation gets lost.
        mClosingEnd = mNow + 2 * kLongestResend;
        mIsClosedHere = false;
    } else {
        mClosingEnd = 0;
    }
}

// Unread data isn't acknowledged, so a flood stays with its sender.
void JVPeerConnection::Deliver()
{
    std::uint16_t number = 0;
    // Checked before each datagram, so the limit can be exceeded by less than one payload. Take
    // stops at the first gap, which keeps the stream in order.
    while (mDelivered.GetCount() < kMostUnread) {
        const std::optional<JVDatagram> datagram = mReceived.Take(number);
        if (!datagram) {
            break;
        }
        mToConfirm.push_back(number);
        // The length excludes the padding, and taking the minimum keeps a length larger than the
        // datagram from reading past its end.
        const auto payload = std::span(datagram->bytes).subspan(kHeaderSize);
        mDelivered.Append(
            payload.first(std::min<std::size_t>(Read<Header>(datagram->bytes).length, payload.size())));
    }
}

// All datagrams with data are padded to the same size.
void JVPeerConnection::Pack()
{
    JVBytes payload;
    while (mToSend.GetCount() > 0 && mSent.HasRoom()) {
        // With 777 bytes queued and a peer payload of 536, this makes datagrams of 536 and 241
        // bytes, the second one padded to 536.
        payload.resize(std::min<std::size_t>(mToSend.GetCount(), mPeerPayload));
        mToSend.Consume(payload);
        AddToWindow(kData, payload, mPeerPayload);
    }
    if (mOwesFarewell && mToSend.GetCount() == 0 && mSent.HasRoom()) {
        mOwesFarewell = false;
        // The number has to be noted before AddToWindow moves on to the next, because
        // HandleConfirmed recognises our farewell by it.
        mFarewell = mSent.GetNext();
        AddToWindow(kData | kFin);
    }
}

// Neither sends nor seals: SendHeld may change the confirmation at each attempt, so the checksum
// can only be computed there. A size above that of the payload adds zeros, while the header keeps
// the true length.
void JVPeerConnection::AddToWindow(std::uint16_t type, std::span<const std::byte> payload, std::size_t size)
{
    const Header header{.receiver = mPeerId,
                        .length = std::uint16_t(payload.size()),
                        .type = type,
                        .number = mSent.GetNext()};
    JVDatagram datagram{mPeerAddress, mPeerPort, JVBytes(kHeaderSize + std::max(size, payload.size()))};
    std::memcpy(datagram.bytes.data(), &header, sizeof header);
    std::ranges::copy(payload, datagram.bytes.begin() + kHeaderSize);
    mSent.Add(std::move(datagram));
}

void JVPeerConnection::SendHeld()
{
    mSent.ForEachHeld([this](JVPeerWindow::Slot& slot) {
        if (slot.resendAt >= mNow) {
            return true;
        }
        auto header = Read<Header>(slot.datagram.bytes);
        const bool isOpening = (header.type & kSyn) != 0; // the handshake uses these flags differently
        // A waiting confirmation travels along, which saves a datagram of its own.
        if (!mToConfirm.empty() && !isOpening) {
            header.type = std::uint16_t(header.type | kAck);
            header.confirmed = mToConfirm.front();
            mToConfirm.pop_front();
        } else if (!isOpening && !mReceived.IsDelivered(header.confirmed)) {
            header.type = std::uint16_t(header.type & ~kAck); // the number now belongs to a newer datagram
        }
        std::memcpy(slot.datagram.bytes.data(), &header, sizeof header);
        Seal(slot.datagram.bytes, mPeerKey);
        // A failed send leaves the slot's times unchanged, so it is still due in the next Step.
        if (!mEndpoint->Send(slot.datagram)) {
            return false;
        }
        slot.sentAt = mNow;
        slot.resendAt = mNow + mResendSeconds;
        return true;
    });
}

void JVPeerConnection::SendConfirmations()
{
    // Handles the confirmations that found no place in a held datagram. Each is removed only after
    // it was sent, so a failure is retried in the next Step.
    while (!mToConfirm.empty() &&
           SendNow({.type = kData | kAck, .number = kNoNumber, .confirmed = mToConfirm.front()})) {
        mToConfirm.pop_front();
    }
}

bool JVPeerConnection::SendNow(const Header& header, std::span<const std::byte> payload)
{
    JVDatagram datagram{mPeerAddress, mPeerPort, JVBytes(kHeaderSize + payload.size())};
    Header addressed = header;
    addressed.receiver = mPeerId;
    std::memcpy(datagram.bytes.data(), &addressed, sizeof addressed);
    std::ranges::copy(payload, datagram.bytes.begin() + kHeaderSize);
    Seal(datagram.bytes, mPeerKey);
    return mEndpoint->Send(datagram);
}

std::size_t JVPeerConnection::SendBytes(std::span<const std::byte> bytes)
{
    constexpr std::size_t kMostWaiting = 500;
    // The limit applies to what is already waiting, not to the new bytes: with 500 bytes queued, a
    // piece of 100000 is still taken whole.
    if (mState != State::Established || mToSend.GetCount() > kMostWaiting) {
        return 0;
    }
    mToSend.Append(bytes);
    return bytes.size();
}

bool JVPeerConnection::ReadBytes(std::span<std::byte> out, bool peek)
{
    return mDelivered.GetCount() >= out.size() && (peek ? mDelivered.Peek(out) : mDelivered.Consume(out));
}

void JVPeerConnection::Shutdown()
{
    // In the other states there is nothing to do, so a second call doesn't queue a second
    // farewell.
    if (mState == State::Connecting || mState == State::Established) {
        Enter(State::Closing);
        mIsClosedHere = mOwesFarewell = true;
    }
}

void JVPeerConnection::Close()
{
    constexpr int kTimes = 3; // some may get lost
    // An Accept that failed may have left an endpoint behind although the state is still Idle.
    if (mState == State::Idle) {
        Reset();
        return;
    }
    for (int i = 0; i < kTimes; ++i) {
        SendNow({.type = kData | kFin | kRst, .number = kNoNumber});
    }
    // Enter sets mClosingEnd, so the 0 has to follow it; the next Step then finds the time passed
    // and resets. A Reset right here would clear mEndpoint, which Step still uses after KeepAlive
    // or Receive has closed the connection.
    Enter(State::Closing);
    mClosingEnd = 0;
}
