#pragma once

#include "common/code/onlineservice/link/JVByteQueue.h"
#include "common/code/onlineservice/link/JVSocket.h"
#include "common/code/onlineservice/link/JVTime.h"

// A TCP connection that only blocks in Connect. An error persists until the next connection.
class JVTcpStream {
public:
    static constexpr int kIdleTooLong = 151; // returned by GetError(); other errors are the socket's

    // If JVPatience allows waiting, returns whether it has succeeded. Otherwise, it may still be connecting:
    // nothing can be sent yet, and PumpReceive reports a failure after 5 s at the latest.
    bool Connect(std::uint32_t address, std::uint16_t port);
    bool Accept(net::Socket connected); // takes over a connected socket
    bool Disconnect();
    bool IsOpen() const { return mState != kClosed; }
    bool IsConnected() const { return mState == kConnected; }

    bool PumpReceive();  // false after an error, but keeps what arrived before it
    bool FlushPending(); // also false after an error
    bool SendBytes(std::span<const std::byte> bytes); // false: nothing was taken, so try again
    int SendNow(std::span<const std::byte> bytes);    // bypasses the queue

    JVByteQueue& GetReceived() { return mReceived; }
    JVSocket& GetSocket() { return mSocket; }
    bool GetPeerAddress(std::uint32_t& address, std::uint16_t& port);
    void SetIdleTimeout(int seconds) { mIdleTimeout = seconds; } // drops a silent peer; 0: never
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
