#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFString.h"
#include "common/code/network/transport/BFKTPSocket.h"

#include <memory>

class BFKTPListener;

// The way into the transport: this machine's addresses, and the sockets on them.
class BFWinKTPNetworkInfo {
public:
    // Without a name the machine's own address is used. A game passes BFGameKTPSettings. Several copies on
    // one machine have the ports from that one on, and are found at the first.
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

    // The logical port is one that BFAddress names, or any for a socket that starts conversations.
    BFAddress GetLocalAddress(BFAddress::Kind kind, std::uint8_t logicalPort = BFAddress::kNoPort) const;
    BFAddress GetBroadcastAddress() const; // every machine that looks for games here
    static BFAddress GetPeerAddress(BFAddress::Kind kind, const BFAddress& peer); // its port for such data

    // Null when the address is of the wrong kind or its port is taken. Datagram sockets take their own
    // address, the others that of the listener to connect to.
    std::unique_ptr<BFKTPListener> CreateListener(const BFAddress& address);
    std::unique_ptr<BFKTPSocket> CreateSocket(const BFAddress& address,
                                              std::uint16_t bufferSize = BFKTPSocket::kBufferSize);

    static std::uint32_t ListLocalAddresses(BFArray<BFString>* addresses);
    bool HasMoved() const; // the machine has another address by now, and nobody has asked for the old one

private:
    static std::string FindDefaultAddress(); // empty without one
    static BFAddress MakeLocalAddress(const char* localName, std::uint16_t port);

    const std::uint32_t mFirstAddress = 0; // the machine's when this began; 0 where one was asked for
    const std::uint16_t mFirstPort;        // of all copies on the machine
    std::unique_ptr<BFKTPMultiplexer> mMultiplexer;
};
