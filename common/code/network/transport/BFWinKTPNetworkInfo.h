#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFString.h"
#include "common/code/network/transport/BFKTPSocket.h"

#include <memory>

class BFKTPListener;

// The entry point to the transport: this machine's addresses and the sockets on them.
class BFWinKTPNetworkInfo {
public:
    // Without a local name, the machine's own address is used. Games pass BFGameKTPSettings. Several copies
    // of the game on one machine use consecutive ports, but are all found through the first.
    BFWinKTPNetworkInfo(const char* localName, std::uint16_t port, const BFKTPSettings& settings,
                        int copy = 0);
    explicit BFWinKTPNetworkInfo(std::unique_ptr<BFKTPMultiplexer> multiplexer);
    ~BFWinKTPNetworkInfo();

    bool IsValid() const { return mMultiplexer->IsValid(); }
    void StartThread() { mMultiplexer->StartThread(); }
    void StopThread() { mMultiplexer->StopThread(); }
    BFKTPMultiplexer& GetMultiplexer() { return *mMultiplexer; }
    const BFKTPSettings& GetSettings() const { return mMultiplexer->GetSettings(); }
    std::uint16_t GetFirstPort() const { return mFirstPort; }

    // The logical port is one of BFAddress's constants; kNoPort stands for any free one.
    BFAddress GetLocalAddress(BFAddress::Kind kind, std::uint8_t logicalPort = BFAddress::kNoPort) const;
    BFAddress GetBroadcastAddress() const; // reaches the discovery port of every machine on the LAN
    static BFAddress GetPeerAddress(BFAddress::Kind kind, const BFAddress& peer); // peer's port for that kind

    // Null if the address has the wrong kind or its port is taken. Datagram sockets need their own address,
    // reliable ones that of the listener to connect to.
    std::unique_ptr<BFKTPListener> CreateListener(const BFAddress& address);
    std::unique_ptr<BFKTPSocket> CreateSocket(const BFAddress& address,
                                              std::uint16_t bufferSize = BFKTPSocket::kBufferSize);

    static std::uint32_t ListLocalAddresses(BFArray<BFString>* addresses);
    bool HasMoved() const; // the machine's address has changed, unless a fixed one was requested

private:
    static std::string FindDefaultAddress(); // empty if there is none
    static BFAddress MakeLocalAddress(const char* localName, std::uint16_t port);

    const std::uint32_t mFirstAddress = 0; // the machine's address at construction; 0 if one was requested
    const std::uint16_t mFirstPort;        // shared by all copies of the game on this machine
    std::unique_ptr<BFKTPMultiplexer> mMultiplexer;
};
