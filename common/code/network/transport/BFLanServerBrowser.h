#pragma once

#include "common/code/network/transport/BFDatagramSet.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Collects the games that are announced on the local network.
class BFLanServerBrowser final : public BFDatagramSet {
public:
    using HostMap = BFMap<BFAddress, BFLanServerInfo>; // by the sender of the answer

    BFLanServerBrowser(std::uint32_t gameKey, BFWinKTPNetworkInfo& info, bool queryNow); // key 0: any game

    void Query();
    void AddHost(const BFAddress& sender, const BFLanServerInfo& host);
    void RemoveHost(const BFAddress& sender);
    void Clear();
    void Stop() override;
    const HostMap& GetHosts() const { return mHosts; }
    bool TakeChanged() { return std::exchange(mChanged, false); } // whether hosts changed since the last call

private:
    std::uint32_t mGameKey;
    HostMap mHosts;
    bool mChanged = false;
};
