/*
 * Keeps a conversation with a local daemon going over a non-blocking socket, one small step per
 * update. Each update calls the daemon if there is no connection, listens once, and after the
 * greeting paints the page and sends what has changed. The connected flag of the base class
 * decides how incoming bytes are read: as the greeting before it is set, as key states afterwards.
 * Errors lead to HangUp, and a later update calls again.
 */
#include "platform/peripherals/DaemonDisplay.h"

#include <arpa/inet.h>
#include <cstring>

namespace {

constexpr std::string_view kGreeting = "G15 daemon HELLO";
constexpr std::string_view kPacked = "RBUF"; // requests pictures with one bit per pixel
constexpr std::uint32_t kCallMs = 2000;
constexpr int kFirstButton = 23; // bit number; bit 22 switches between the daemon's clients

} // namespace

DaemonDisplay::DaemonDisplay(std::uint16_t port) : mPort(port)
{
    // The base class starts out connected, but here that must wait for the greeting.
    Connect(false);
    Call(100); // a local daemon answers at once
}

void DaemonDisplay::Update(std::uint32_t tick)
{
    // Must come before Listen: it stores the old buttons, against which the keys heard below count
    // as new presses.
    MemoryDisplay::Update(tick);
    if (!mDaemon.IsOpen()) {
        // The unsigned difference stays right when the tick wraps. After a call at 5000, the next
        // is made at 7000 or later.
        if (tick - mLastCall < kCallMs) {
            return;
        }
        mLastCall = tick;
        Call(0);
    }
    Listen();
    if (!IsConnected()) {
        return;
    }
    // A new picture is begun only when the last one has gone out whole. Changes made meanwhile are
    // painted together later.
    if (mUnsent.empty()) {
        const DisplayPicture picture = mPainter.Paint(GetPage(), tick);
        if (picture != mShown) {
            mShown = picture;
            mUnsent.assign(picture.GetBytes().begin(), picture.GetBytes().end());
        }
    }
    Send();
}

void DaemonDisplay::Call(int timeoutMs)
{
    // Drops the part of a message that a lost connection left behind.
    mHeardSize = 0;
    if (!mDaemon.Open(true) || !mDaemon.SetNonBlocking(true) ||
        !mDaemon.Connect(htonl(INADDR_LOOPBACK), mPort, timeoutMs)) {
        mDaemon.Close();
    }
}

void DaemonDisplay::HangUp()
{
    mDaemon.Close();
    Connect(false);
    for (int button = 0; button < kButtons; ++button) {
        SetButton(button, false);
    }
}

// Reads one change of the keys per update, so that short presses aren't missed.
void DaemonDisplay::Listen()
{
    const std::size_t size = IsConnected() ? sizeof(std::uint64_t) : kGreeting.size();
    const int heard = mDaemon.Receive(std::span(mHeard).subspan(mHeardSize, size - mHeardSize));
    if (heard <= 0) {
        if (heard == 0 || mDaemon.GetError() != net::WouldBlock) {
            HangUp();
        }
        return;
    }
    mHeardSize += std::size_t(heard);
    if (mHeardSize < size) {
        return;
    }
    mHeardSize = 0;
    if (IsConnected()) {
        HearKeys();
    } else if (std::memcmp(mHeard.data(), kGreeting.data(), size) == 0) {
        Connect(true);
        const auto* const request = reinterpret_cast<const std::byte*>(kPacked.data());
        // Also discards the rest of a picture meant for the former connection.
        mUnsent.assign(request, request + kPacked.size());
        mShown = {};
    } else {
        HangUp();
    }
}

void DaemonDisplay::HearKeys()
{
    std::uint64_t keys = 0;
    std::memcpy(&keys, mHeard.data(), sizeof(keys));
    for (int button = 0; button < kButtons; ++button) {
        // Button 1 is bit 24, for example.
        SetButton(button, (keys >> (kFirstButton + button) & 1) != 0);
    }
}

void DaemonDisplay::Send()
{
    const int sent = mUnsent.empty() ? 0 : mDaemon.Send(mUnsent);
    if (sent >= 0) {
        // The socket may take only some of the bytes; the rest waits for the next update.
        mUnsent.erase(mUnsent.begin(), mUnsent.begin() + sent);
    } else if (mDaemon.GetError() != net::WouldBlock) {
        HangUp();
    }
}
