#include "common/code/network/transport/BFLanServerBrowser.h"

#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFLanServerBrowser::BFLanServerBrowser(std::uint32_t gameKey, BFWinKTPNetworkInfo& info, bool queryNow)
    : BFDatagramSet(info), mGameKey(gameKey)
{
    RegisterCreator(BFLanServerInfoMessage::kType, &BFLanServerInfoMessage::Create);
    RegisterCreator(BFLanServerLeavingMessage::kType, &BFLanServerLeavingMessage::Create);
    OpenLink(info.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kDiscoveryPort));
    if (queryNow) {
        Query();
    }
}

void BFLanServerBrowser::Query()
{
    SendTo(mInfo.GetBroadcastAddress(), BFLanQueryMessage(mGameKey));
}

void BFLanServerBrowser::AddHost(const BFAddress& sender, const BFLanServerInfo& host)
{
    constexpr std::uint32_t kMostHosts = 1000; // limits made-up hosts
    const auto known = mHosts.FindByName(sender);
    if ((mGameKey != 0 && mGameKey != host.mGameKey) ||
        (known == mHosts.End() && mHosts.GetCount() >= kMostHosts)) {
        return;
    }
    if (known == mHosts.End()) {
        mHosts.Insert(sender, host);
    } else {
        known->second = host;
    }
    mChanged = true;
}

void BFLanServerBrowser::RemoveHost(const BFAddress& sender)
{
    mChanged = mHosts.Remove(sender) || mChanged;
}

void BFLanServerBrowser::Clear()
{
    mHosts.Clear();
    mChanged = true;
}

void BFLanServerBrowser::Stop()
{
    mHosts.Clear();
    BFDatagramSet::Stop();
}
