#pragma once

// What has to happen before the first socket and after the last one: nothing on this system.
inline bool BFWinSockStartup()
{
    return true;
}
inline void BFWinSockCleanup() {}
