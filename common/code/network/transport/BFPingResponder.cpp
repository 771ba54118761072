/*
 * Listens on the host info port for pings from any machine; Answer sends the reply that mMakeReply
 * builds from a ping's clock straight back to its sender.
 */
#include "common/code/network/transport/BFPingResponder.h"

#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFPingResponder::BFPingResponder(BFWinKTPNetworkInfo& info, ReplyMaker makeReply)
    : BFDatagramSet(info), mMakeReply(makeReply)
{
    RegisterCreator(BFPingMessage::kType, &BFPingMessage::Create);
    OpenLink(info.GetLocalAddress(BFAddress::kUnreliable, BFAddress::kHostInfoPort));
}

void BFPingResponder::Answer(const BFPingMessage& ping)
{
    if (const BFRef<BFTransportMessage> reply = mMakeReply(ping.mClock)) {
        SendTo(*ping.GetSender(), *reply);
    }
}
