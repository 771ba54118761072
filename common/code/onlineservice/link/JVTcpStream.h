#pragma once

#include "common/code/onlineservice/link/JVByteQueue.h"
#include "common/code/onlineservice/link/JVSocket.h"
#include "common/code/onlineservice/link/JVTime.h"

// A TCP connection that never waits, except in Connect. An error stays until the next one is made.
class JVTcpStream {
public:
    static constexpr int kIdleTooLong = 151; // as an error; others are those of the socket

    // With a patient thread it answers how it went. Else it may still be connecting: then nothing can be sent
    // yet, and PumpReceive notices the end of it, after 5 s at the latest.
    bool Connect(std::uint32_t address, std::uint16_t port);
    bool Accept(net::Socket connected); // one that somebody else has opened
    bool Disconnect();
    bool IsOpen() const { return mState != kClosed; }
    bool IsConnected() const { return mState == kConnected; }

    bool PumpReceive();  // false after an error; what came before it is there all the same
    bool FlushPending(); // the same
    bool SendBytes(std::span<const std::byte> bytes); // false: nothing was taken, offer it again
    int SendNow(std::span<const std::byte> bytes);    // past all that waits

    JVByteQueue& GetReceived() { return mReceived; }
    JVSocket& GetSocket() { return mSocket; }
    bool GetPeerAddress(std::uint32_t& address, std::uint16_t& port);
    void SetIdleTimeout(int seconds) { mIdleTimeout = seconds; } // of the other side's silence; 0: never
    int GetError() const { return mError; }
    double GetLastSendTime() const { return mLastSendTime; }

private:
    enum State : std::uint8_t { kClosed, kConnecting, kConnected };
    void Begin(State state);
    void CheckConnecting();

    JVByteQueue mReceived, mPending;
    JVSocket mSocket;
    int mError = 0;
    State mState = kClosed;
    double mLastSendTime = JVSeconds(), mLastReceiveTime = JVSeconds();
    int mIdleTimeout = 0;
};
