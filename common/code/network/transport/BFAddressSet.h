#pragma once

#include "common/code/network/transport/BFDatagramSet.h"

#include <vector>

// Exchanges messages directly with a list of addresses, without a server.
class BFAddressSet : public BFDatagramSet {
public:
    using BFDatagramSet::BFDatagramSet;

    bool Open(const BFAddress& local) { return OpenLink(local); }
    void Close() { Stop(); }
    std::vector<BFAddress>& GetAddresses() { return mAddresses; } // messages from others are ignored
    void SendToAddresses(const BFTransportMessage& message);
    void Dispatch(BFTransportMessage& message, int slot) override;

private:
    std::vector<BFAddress> mAddresses;
};
