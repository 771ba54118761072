/*
 * Carries the frames of a link over a JVPeerConnection. Update does the work: it cuts the bytes
 * that arrived into messages, hands queued frames to the connection and steps it, so it must be
 * called regularly. Connect calls it in a loop until the handshake is done, and Receive only takes
 * from the queue that Update fills.
 */
#include "common/code/onlineservice/link/JVPeerLink.h"

#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVPatience.h"

JVPeerLink::JVPeerLink(int keepAliveSeconds, std::uint8_t classHigh, std::uint8_t classLow, int idleTimeout)
    : JVLink(0, keepAliveSeconds, classHigh, classLow, idleTimeout),
      mConnection(keepAliveSeconds, idleTimeout)
{
}

JVPeerLink::~JVPeerLink()
{
    mConnection.Close();
}

bool JVPeerLink::Connect(const std::string& host, std::uint16_t port, std::uint16_t localPort)
{
    constexpr int kLongestWait = 3000, kStep = 50; // in ms
    if (!JVResolveHost(host, mServerAddress) || !mConnection.Connect(mServerAddress, port, localPort)) {
        return false;
    }
    const double end = JVSeconds() + JVPatience::Limit(kLongestWait) / 1000.0;
    while (Update()) {
        if (IsConnected()) {
            return true;
        }
        // Checked after Update, so even a limit of 0 ms gives the connection one step.
        if (JVSeconds() > end || JVPatience::IsStopped()) {
            break;
        }
        // Update returned true, so the connection isn't idle and its endpoint isn't null.
        JVPatience::Wait(mConnection.GetEndpoint()->GetSocket(), kStep);
    }
    mConnection.Close();
    return false;
}

bool JVPeerLink::Accept(std::uint16_t localPort, const JVDatagram& request)
{
    return mConnection.Accept(localPort, request);
}

bool JVPeerLink::Close()
{
    mConnection.Shutdown();
    return true;
}

bool JVPeerLink::Update()
{
    // Reads before the step, because a step that ends the connection clears what is unread.
    // Flushing before it lets new frames leave in the same update.
    if (!ReadPeerFrames()) {
        Close();
        return false;
    }
    FlushIntoConnection();
    return mConnection.Step();
}

std::unique_ptr<JVMessage> JVPeerLink::Receive()
{
    std::unique_ptr<JVMessage> message = mReceiveQueue.Pop();
    if (message && IsKeyExchange(*message)) {
        HandleKeyExchange(static_cast<const JVTreeMessage&>(*message).GetTree());
        // Null here doesn't mean that the queue is empty: a key exchange was handled and more
        // messages may follow.
        return nullptr;
    }
    return message;
}

void JVPeerLink::FlushIntoConnection()
{
    while (mSendQueue.GetCount() > 0) {
        const std::size_t sent = mConnection.SendBytes(mSendQueue.GetFirst());
        if (sent == 0) {
            break; // tries again in the next update
        }
        mSendQueue.DropSent(sent);
    }
}

bool JVPeerLink::ReadPeerFrames()
{
    // Once this many wait, bytes stay in the connection, which in turn stops confirming when it is
    // full and so slows down the sender.
    constexpr std::size_t kMostReceived = 101; // messages; the rest is read after these are taken
    std::array<std::byte, JVHEADERSIZE + 1> start;
    while (mReceiveQueue.GetCount() < kMostReceived && mConnection.ReadBytes(start, true)) {
        if (!JVCheckFrameHeader(start)) {
            return false;
        }
        JVBytes frame(JVFrameLength(start));
        // Only peeks, so an incomplete frame stays in the connection for the next update.
        if (!mConnection.ReadBytes(frame, true)) {
            break; // the rest hasn't arrived yet
        }
        mConnection.ReadBytes(frame, false);
        std::unique_ptr<JVMessage> message = JVMessage::Make(JVFrameKind(frame));
        if (!message || message->GetKind() == JVMessageKind::SecureTree ||
            !message->Decode(mCiphers, frame)) {
            // Frames are found only by the lengths of those before them, so reading can't resume
            // after a bad one.
            return false;
        }
        mReceiveQueue.Append(0, std::move(message));
    }
    return true;
}
