#pragma once

#include "platform/net/Socket.h"
#include "platform/peripherals/DisplayPicture.h"
#include "platform/peripherals/MemoryDisplay.h"

// Shows its page through g15daemon, which drives the keyboards. The daemon's own client library isn't used:
// it waits for a daemon that hangs, and takes the handling of crashes away from the game.
class DaemonDisplay final : public MemoryDisplay {
public:
    explicit DaemonDisplay(std::uint16_t port = 15550);
    bool HasDaemon() const { return mDaemon.IsOpen(); }

    // Never waits. Looks for a daemon that has gone.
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
    std::array<std::byte, 16> mHeard = {}; // a greeting, then the keys at each change
    std::size_t mHeardSize = 0;
    DisplayPainter mPainter;
    DisplayPicture mShown;
    std::vector<std::byte> mUnsent; // the daemon needs whole pictures
};
