#pragma once

#include "common/code/onlineservice/link/JVByteQueue.h"
#include "common/code/onlineservice/link/JVPeerWindow.h"
#include "common/code/onlineservice/link/JVTime.h"

// A reliable, ordered byte stream over UDP: numbered datagrams are resent until the other side acknowledges
// them. It has no thread; its owner calls Step regularly.
class JVPeerConnection : public JVUdpPeer {
public:
    explicit JVPeerConnection(int keepAliveSeconds = 55, int idleSeconds = 300);
    ~JVPeerConnection() override;
    JVPeerConnection(const JVPeerConnection&) = delete;
    JVPeerConnection& operator=(const JVPeerConnection&) = delete;

    bool Connect(std::uint32_t address, std::uint16_t port, std::uint16_t localPort, bool isExact = false);
    bool Accept(std::uint16_t localPort, const JVDatagram& request); // called on the server's side
    bool Step(double now = JVSeconds());                             // false once it has failed or ended

    std::size_t SendBytes(std::span<const std::byte> bytes); // takes all, or returns 0 if too many are queued
    bool ReadBytes(std::span<std::byte> out, bool peek);     // false if fewer have arrived
    void Shutdown();                                         // delivers what was sent, then closes
    void Close();                                            // closes at once

    bool IsEstablished() const { return mState == State::Established; }
    JVUdpEndpoint* GetEndpoint() const { return mEndpoint; } // null while it is idle

private:
    enum class State { Idle, Connecting, Established, Closing };
    struct Header;
    struct OpenPayload;

    void Enter(State state);
    void Reset();
    void Receive();
    void Handle(JVDatagram& datagram);
    bool TakeOpening(const JVDatagram& datagram);
    void HandleConfirmed(std::uint16_t number);
    void HandleEnd(bool isAborted);
    void Deliver();
    void KeepAlive();
    void Pack();
    void SendHeld();
    void SendConfirmations();
    bool SendNow(const Header& header, std::span<const std::byte> payload = {});
    void AddToWindow(std::uint16_t type, std::span<const std::byte> payload = {}, std::size_t size = 0);
    JVBytes MakeOpenPayload() const;

    const int mKeepAliveSeconds, mIdleSeconds;
    State mState = State::Idle;
    double mNow = 0;
    double mConnectEnd = 0, mClosingEnd = 0, mIdleEnd = 0, mKeepAliveAt = 0;

    JVUdpEndpoint* mEndpoint = nullptr;
    std::uint16_t mId = 0; // this side's id at the endpoint
    std::uint32_t mPeerAddress = 0;
    std::uint16_t mPeerPort = 0, mPeerId = 0;
    std::uint16_t mKey, mPeerKey = 0; // each side verifies checksums with its own key
    std::uint16_t mPeerPayload = 0;   // the largest that the peer accepts

    JVPeerWindow mSent, mReceived;
    JVByteQueue mToSend, mDelivered;
    std::deque<std::uint16_t> mToConfirm;
    std::optional<std::uint16_t> mFarewell; // the number of our closing datagram
    double mRoundTrip = 5;                  // in seconds, smoothed
    int mResendSeconds;
    bool mIsClosedHere = false, mOwesFarewell = false;
};
