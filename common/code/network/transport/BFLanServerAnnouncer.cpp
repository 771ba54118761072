#include "common/code/network/transport/BFLanServerAnnouncer.h"

#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFLanServerAnnouncer::BFLanServerAnnouncer(std::uint32_t gameKey, const BFString& serverName,
                                           BFWinKTPNetworkInfo& info)
    : BFDatagramSet(info),
      mMessage({gameKey, serverName, info.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kHostInfoPort),
                info.GetLocalAddress(BFAddress::kOrdered, BFAddress::kListenPort),
                info.GetLocalAddress(BFAddress::kOrdered, BFAddress::kSecondaryPort)})
{
    RegisterCreator(BFLanQueryMessage::kType, &BFLanQueryMessage::Create);
    if (gameKey != 0 && OpenLink(info.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kDiscoveryPort))) {
        Announce();
    }
}

void BFLanServerAnnouncer::Announce()
{
    SendTo(mInfo.GetBroadcastAddress(), mMessage);
}

void BFLanServerAnnouncer::Answer(const BFLanQueryMessage& query)
{
    if (query.mGameKey == 0 || query.mGameKey == mMessage.mInfo.mGameKey) {
        SendTo(*query.GetSender(), mMessage);
    }
}

void BFLanServerAnnouncer::Stop()
{
    SendTo(mInfo.GetBroadcastAddress(), BFLanServerLeavingMessage());
    UpdateSend();
    BFDatagramSet::Stop();
}
