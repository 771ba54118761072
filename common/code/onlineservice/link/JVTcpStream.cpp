/*
 * Keeps a TCP connection going without holding up the caller: PumpReceive collects what has
 * arrived in mReceived, and FlushPending sends what the socket didn't take at first. PumpReceive
 * also completes a connection that is still being made, so it has to be called repeatedly even
 * before there is data. Errors stay in mError until Begin clears it.
 */
#include "common/code/onlineservice/link/JVTcpStream.h"

#include "common/code/onlineservice/link/JVPatience.h"

#include <algorithm>
#include <array>

namespace {
constexpr std::size_t kPiece = 4096;       // bytes per call
constexpr std::size_t kMostAtOnce = 40960; // bytes per pump, so that a flood can't block the frame
constexpr double kLongestConnecting = 5;
} // namespace

// Both clocks start here, for the connecting and the idle limit. mLastSendTime can time the
// connecting because SendBytes and FlushPending send nothing before kConnected.
void JVTcpStream::Begin(State state)
{
    mState = state;
    mError = 0;
    mReceived.Clear();
    mLastSendTime = mLastReceiveTime = JVSeconds();
}

bool JVTcpStream::Connect(std::uint32_t address, std::uint16_t port)
{
    if (!mSocket.OpenStream() || !mSocket.Bind(0, 0) || !mSocket.SetNonBlocking(true) ||
        !mSocket.Connect(address, port)) {
        // Read before Close, which overwrites the socket's last error.
        mError = mSocket.GetLastError();
        mSocket.Close();
        return false;
    }
    mSocket.SetNoDelay(true);
    Begin(kConnecting);
    // If Connect waited for the outcome, this makes IsConnected() true at once, without a pump.
    CheckConnecting();
    return true;
}

bool JVTcpStream::Accept(net::Socket connected)
{
    mSocket = JVSocket(std::move(connected));
    if (!mSocket.SetNonBlocking(true) || !mSocket.SetNoDelay(true)) {
        mError = mSocket.GetLastError();
        mSocket.Close();
        return false;
    }
    Begin(kConnected);
    return true;
}

void JVTcpStream::CheckConnecting()
{
    if (mState != kConnecting) {
        return;
    }
    if (mSocket.IsConnected()) {
        Begin(kConnected);
    } else if (!mSocket.IsConnecting()) {
        // Some error must be set, since PumpReceive judges by mError alone.
        mError = mSocket.GetLastError() != 0 ? mSocket.GetLastError() : int(net::Refused);
    } else if (JVSeconds() - mLastSendTime > kLongestConnecting) {
        mError = net::TimedOut;
    }
}

bool JVTcpStream::Disconnect()
{
    mState = kClosed;
    mPending.Clear();
    if (!mSocket.Close()) {
        mError = mSocket.GetLastError();
        return false;
    }
    return true;
}

bool JVTcpStream::PumpReceive()
{
    CheckConnecting();
    if (mState != kConnected) {
        return mError == 0;
    }
    std::array<std::byte, kPiece> piece;
    int received = 0;
    std::size_t total = 0;
    // A piece that isn't full means that the socket is drained for now. With full ones, the loop
    // ends after 10, as 10 * 4096 = 40960.
    do {
        received = mSocket.Receive(piece);
        if (received > 0) {
            mReceived.Append(std::span(piece).first(std::size_t(received)));
            mLastReceiveTime = JVSeconds();
            total += std::size_t(received);
        }
    } while (received == int(piece.size()) && total < kMostAtOnce);

    // Checked after reading, so that data that was already waiting counts as a sign of life.
    if (mIdleTimeout != 0 && JVSeconds() - mLastReceiveTime > mIdleTimeout) {
        mError = kIdleTooLong;
    }
    if (mSocket.GetLastError() != 0) {
        mError = mSocket.GetLastError();
    }
    return mError == 0;
}

bool JVTcpStream::FlushPending()
{
    while (mState == kConnected && mPending.GetCount() > 0) {
        const auto piece = mPending.View().first(std::min(mPending.GetCount(), kPiece));
        const int sent = mSocket.Send(piece);
        if (sent <= 0) {
            break;
        }
        mPending.Drop(std::size_t(sent));
        mLastSendTime = JVSeconds();
    }
    return mError == 0;
}

bool JVTcpStream::SendBytes(std::span<const std::byte> bytes)
{
    if (mState != kConnected) {
        return false;
    }
    // New bytes must queue behind older ones, or they would overtake them.
    if (mPending.GetCount() > 0) {
        mPending.Append(bytes);
        return true;
    }
    bool hasSent = false;
    while (!bytes.empty()) {
        const int sent = mSocket.Send(bytes.first(std::min(bytes.size(), kPiece)));
        if (sent <= 0) {
            break;
        }
        hasSent = true;
        mLastSendTime = JVSeconds();
        bytes = bytes.subspan(std::size_t(sent));
    }
    // Once a part has gone out, the rest must be queued and the call succeed, as a retry would
    // send the start twice. Of 10000 bytes, 8192 may go out and 1808 wait.
    if (hasSent) {
        mPending.Append(bytes);
    }
    return hasSent;
}

// The socket may take fewer bytes than given. The rest isn't queued, and bytes still in mPending
// are overtaken.
int JVTcpStream::SendNow(std::span<const std::byte> bytes)
{
    const int sent = mSocket.Send(bytes);
    if (mSocket.GetLastError() != 0) {
        mError = mSocket.GetLastError();
    }
    return sent;
}

bool JVTcpStream::GetPeerAddress(std::uint32_t& address, std::uint16_t& port)
{
    mSocket.GetPeerAddress(address, port);
    return true;
}
