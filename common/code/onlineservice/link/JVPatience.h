#pragma once

#include "platform/net/Socket.h"

#include <functional>
#include <stop_token>

// Limits how long the current thread may wait, as long as the object exists. The same code signs in on a
// thread that may block, and talks to the service during frames, which must not. Without such an object, each
// wait only has its own limit.
class JVPatience {
public:
    explicit JVPatience(int most, std::stop_token stop = {});
    ~JVPatience();
    JVPatience(const JVPatience&) = delete;
    JVPatience& operator=(const JVPatience&) = delete;

    static int Limit(int milliseconds);
    static bool IsStopped();
    // Calls wait with short time spans until it returns true. False on a timeout or a request to stop.
    static bool WaitInPieces(int milliseconds, const std::function<bool(int milliseconds)>& wait);
    // Waits likewise until a socket is readable, or in another requested state.
    static bool Wait(net::Socket& socket, int milliseconds, unsigned what = net::Readable);

private:
    JVPatience* mOuter;
    int mMost;
    std::stop_token mStop;
};
