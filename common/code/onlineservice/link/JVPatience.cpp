/*
 * Keeps a chain of objects per thread, whose innermost one caps the waits and carries the request
 * to stop. Long waits are cut into short pieces, and the request is checked before each of them.
 * Objects must be destroyed in reverse order, on the thread that made them.
 */
#include "common/code/onlineservice/link/JVPatience.h"

#include <algorithm>
#include <chrono>

namespace {
thread_local JVPatience* sCurrent = nullptr;
}

JVPatience::JVPatience(int most, std::stop_token stop) : mOuter(sCurrent), mMost(most), mStop(std::move(stop))
{
    sCurrent = this;
}

JVPatience::~JVPatience()
{
    sCurrent = mOuter;
}

int JVPatience::Limit(int milliseconds)
{
    return sCurrent ? std::min(milliseconds, sCurrent->mMost) : milliseconds;
}

bool JVPatience::IsStopped()
{
    return sCurrent && sCurrent->mStop.stop_requested();
}

bool JVPatience::WaitInPieces(int milliseconds, const std::function<bool(int)>& wait)
{
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::milliseconds;
    constexpr Milliseconds kStep(50); // the longest delay before a request to stop is noticed
    const auto end = Clock::now() + Milliseconds(Limit(milliseconds));
    while (!IsStopped()) {
        // Rounds up, so that the last 0.4 ms become a wait of 1 ms rather than 0. A wait of 120 ms
        // runs as about 50, 50 and 20 ms, and one of 0 ms still checks once.
        const auto left = std::chrono::ceil<Milliseconds>(end - Clock::now());
        const auto step = std::clamp(left, Milliseconds(0), kStep);
        if (wait(int(step.count()))) {
            return true;
        }
        if (left <= kStep) {
            return false;
        }
    }
    return false;
}

bool JVPatience::Wait(net::Socket& socket, int milliseconds, unsigned what)
{
    unsigned found = 0;
    WaitInPieces(milliseconds, [&](int piece) { return (found = socket.WaitFor(what, piece)) != 0; });
    return (found & what) != 0;
}
