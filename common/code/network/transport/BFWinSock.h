#pragma once

// Sockets need no start here. The network manager still calls these where others do.
inline bool BFWinSockStartup()
{
    return true;
}
inline void BFWinSockCleanup() {}
