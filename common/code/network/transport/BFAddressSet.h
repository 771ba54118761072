#pragma once

#include "common/code/network/transport/BFDatagramSet.h"

#include <vector>

// Machines that talk to each other without a server in between.
class BFAddressSet : public BFDatagramSet {
public:
    using BFDatagramSet::BFDatagramSet;

    bool Open(const BFAddress& local) { return OpenLink(local); }
    void Close() { Stop(); }
    std::vector<BFAddress>& GetAddresses() { return mAddresses; } // who is sent to and listened to
    void SendToAddresses(const BFTransportMessage& message);
    void Dispatch(BFTransportMessage& message, int slot) override;

private:
    std::vector<BFAddress> mAddresses;
};
