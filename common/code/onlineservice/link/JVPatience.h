#pragma once

#include "platform/net/Socket.h"

#include <functional>
#include <stop_token>

// How long this thread may wait, while such an object lives. The same code signs in on a thread that has
// time, and talks to the service during a frame, which has none. Without one, each wait has only its own
// limit.
class JVPatience {
public:
    explicit JVPatience(int most, std::stop_token stop = {});
    ~JVPatience();
    JVPatience(const JVPatience&) = delete;
    JVPatience& operator=(const JVPatience&) = delete;

    static int Limit(int milliseconds);
    static bool IsStopped();
    // Waits piece by piece until one says that what it waits for has come. False after the time, or when the
    // thread is asked to stop.
    static bool WaitInPieces(int milliseconds, const std::function<bool(int milliseconds)>& wait);
    // The same, until the socket has something to read, or what else is asked for.
    static bool Wait(net::Socket& socket, int milliseconds, unsigned what = net::Readable);

private:
    JVPatience* mOuter;
    int mMost;
    std::stop_token mStop;
};
