#pragma once

#include "platform/net/Socket.h"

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
    // True once the socket has something to read, or what else is asked for; false after the time, or when
    // the thread is asked to stop.
    static bool Wait(net::Socket& socket, int milliseconds, unsigned what = net::Readable);

private:
    JVPatience* mOuter;
    int mMost;
    std::stop_token mStop;
};
