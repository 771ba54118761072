#include "platform/net/Listener.h"

#include <netinet/in.h>
#include <sys/socket.h>

namespace net {

bool Listener::Open(std::uint32_t address, std::uint16_t port)
{
    constexpr int kWaiting = 16;
    sockaddr_in name{};
    socklen_t length = sizeof(name);
    if (!mSocket.Open(true) || !mSocket.ShareAddress() || !mSocket.Bind(address, port) ||
        !mSocket.SetNonBlocking(true) || listen(mSocket.mHandle, kWaiting) != 0 ||
        getsockname(mSocket.mHandle, reinterpret_cast<sockaddr*>(&name), &length) != 0) {
        mSocket.Close();
        return false;
    }
    mPort = ntohs(name.sin_port);
    return true;
}

Socket Listener::Accept()
{
    return Socket(accept4(mSocket.mHandle, nullptr, nullptr, SOCK_CLOEXEC));
}

} // namespace net
