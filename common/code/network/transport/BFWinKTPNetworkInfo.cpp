#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/network/transport/BFKTPDatagramSocket.h"
#include "common/code/network/transport/BFKTPListener.h"
#include "common/code/network/transport/BFKTPReliableSocket.h"
#include "common/code/network/transport/BFWinKTPMultiplexer.h"
#include "platform/net/Lookup.h"
#include "platform/net/Socket.h"

#include <algorithm>
#include <mutex>

namespace {

constexpr int kInterfaceType = 2; // UDP, as numbered by BFAddress::IsCompatible

std::uint32_t FindFirstAddress() // this machine's first address; 0 if there is none
{
    const std::vector<std::uint32_t> addresses = net::GetHostAddresses();
    return addresses.empty() ? 0 : addresses.front();
}

template <class Socket> std::unique_ptr<Socket> KeepOpened(std::unique_ptr<Socket> socket)
{
    return socket->IsOpened() ? std::move(socket) : nullptr;
}

} // namespace

BFWinKTPNetworkInfo::BFWinKTPNetworkInfo(const char* localName, std::uint16_t port,
                                         const BFKTPSettings& settings, int copy)
    : mFirstAddress(localName ? 0 : FindFirstAddress()), mFirstPort(port),
      mMultiplexer(std::make_unique<BFWinKTPMultiplexer>(
          MakeLocalAddress(localName, std::uint16_t(port + copy)), settings, port))
{
}

BFWinKTPNetworkInfo::BFWinKTPNetworkInfo(std::unique_ptr<BFKTPMultiplexer> multiplexer)
    : mFirstPort(multiplexer->GetLocalAddress().GetPhysicalPort()), mMultiplexer(std::move(multiplexer))
{
}

BFWinKTPNetworkInfo::~BFWinKTPNetworkInfo() = default;

bool BFWinKTPNetworkInfo::HasMoved() const
{
    const std::uint32_t address = FindFirstAddress();
    return mFirstAddress != 0 && address != 0 && address != mFirstAddress;
}

BFAddress BFWinKTPNetworkInfo::MakeLocalAddress(const char* localName, std::uint16_t port)
{
    const std::string host = localName ? localName : FindDefaultAddress();
    return BFAddress(BFAddress::kRaw, host.c_str(), port, BFAddress::kNoPort);
}

std::string BFWinKTPNetworkInfo::FindDefaultAddress()
{
    constexpr const char* kMethod = "BFWinKTPNetworkInfo::FindDefaultAddress";
    if (net::GetHostName().empty()) {
        BFErrorRecord(kMethod, 630) << "Ostrand: Unable to find a hostname for the local machine\n";
        return {};
    }
    const std::vector<std::uint32_t> addresses = net::GetHostAddresses();
    if (addresses.empty()) {
        BFErrorRecord(kMethod, 624) << "Ostrand: Unable to find an IP address for the local machine\n";
        return {};
    }
    std::vector<std::uint32_t> named;
    if (addresses.size() > 1) {
        // A name server may never answer, so the game only waits when the addresses have changed, not again
        // for each port that it tries.
        constexpr int kLongestWait = 500; // in ms
        static std::vector<std::uint32_t> known;
        static std::optional<net::Lookup> lookup;
        if (addresses != known) {
            lookup.emplace(net::GetHostName());
            lookup->Wait(kLongestWait);
            known = addresses;
        }
        named = lookup->Wait(0).value_or(std::vector<std::uint32_t>());
    }
    // A desktop machine's name usually resolves to 127.0.x.x, which other machines can't reach.
    const auto meant = std::ranges::find_first_of(addresses, named);
    return net::Format(meant == addresses.end() ? addresses.front() : *meant);
}

std::uint32_t BFWinKTPNetworkInfo::ListLocalAddresses(BFArray<BFString>* addresses)
{
    const std::vector<std::uint32_t> found = net::GetHostAddresses();
    if (addresses) {
        addresses->SetSize(0);
        for (const std::uint32_t address : found) {
            addresses->Append(net::Format(address));
        }
    }
    return std::uint32_t(found.size());
}

BFAddress BFWinKTPNetworkInfo::GetLocalAddress(BFAddress::Kind kind, std::uint8_t logicalPort) const
{
    BFAddress address;
    address.SetWithKind(kind, mMultiplexer->GetLocalAddress(), logicalPort);
    return address;
}

BFAddress BFWinKTPNetworkInfo::GetBroadcastAddress() const
{
    return BFAddress(BFAddress::kUnreliable, mFirstPort, BFAddress::kDiscoveryPort, BFAddress::kBroadcast);
}

BFAddress BFWinKTPNetworkInfo::GetPeerAddress(BFAddress::Kind kind, const BFAddress& peer)
{
    const bool isReliable = kind == BFAddress::kOrdered || kind == BFAddress::kUnordered;
    const std::uint8_t port = isReliable                  ? BFAddress::kListenPort
                              : kind == BFAddress::kVoice ? BFAddress::kVoicePort
                                                          : BFAddress::kUnreliablePort;
    BFAddress address;
    address.SetWithKind(kind, peer, port);
    return address;
}

std::unique_ptr<BFKTPListener> BFWinKTPNetworkInfo::CreateListener(const BFAddress& address)
{
    if (!address.IsCompatible(kInterfaceType)) {
        return nullptr;
    }
    {
        const std::scoped_lock lock(mMultiplexer->GetLock());
        mMultiplexer->ListenAtLoopback();
    }
    return KeepOpened(std::make_unique<BFKTPListener>(*mMultiplexer, address));
}

std::unique_ptr<BFKTPSocket> BFWinKTPNetworkInfo::CreateSocket(const BFAddress& address,
                                                               std::uint16_t bufferSize)
{
    if (!address.IsCompatible(kInterfaceType)) {
        return nullptr;
    }
    std::unique_ptr<BFKTPSocket> socket;
    switch (address.GetKind()) {
    case BFAddress::kUnreliable:
        socket = std::make_unique<BFKTPUnreliableSocket>(*mMultiplexer, address, bufferSize);
        break;
    case BFAddress::kVoice:
        socket = std::make_unique<BFKTPVoiceSocket>(*mMultiplexer, address, bufferSize);
        break;
    default:
        socket = std::make_unique<BFKTPReliableSocket>(*mMultiplexer, address, bufferSize);
    }
    return KeepOpened(std::move(socket));
}
