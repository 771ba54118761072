#pragma once

#include "platform/net/Socket.h"
#include "platform/peripherals/DisplayPicture.h"
#include "platform/peripherals/MemoryDisplay.h"

// Shows the page through g15daemon, which drives the keyboards. The daemon's client library isn't used: it
// blocks while the daemon hangs, and replaces the game's crash handler.
class DaemonDisplay final : public MemoryDisplay {
public:
    explicit DaemonDisplay(std::uint16_t port = 15550);
    bool HasDaemon() const { return mDaemon.IsOpen(); }

    // Never blocks. Reconnects to a lost daemon.
    void Update(std::uint32_t tick) override;

private:
    void Call(int timeoutMs);
    void HangUp();
    void Listen();
    void HearKeys();
    void Send();

    std::uint16_t mPort;
    std::uint32_t mLastCall = 0;
    net::Socket mDaemon;
    std::array<std::byte, 16> mHeard = {}; // the greeting, then the state of the keys after each change
    std::size_t mHeardSize = 0;
    DisplayPainter mPainter;
    DisplayPicture mShown;
    std::vector<std::byte> mUnsent; // rest of a picture, sent later: the daemon needs whole pictures
};
