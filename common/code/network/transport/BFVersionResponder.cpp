#include "common/code/network/transport/BFVersionResponder.h"

#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFVersionResponder::BFVersionResponder(BFWinKTPNetworkInfo& info, BFTransportMessage::Creator creator)
    : BFDatagramSet(info)
{
    RegisterCreator(BFVersionRequestMessage::kType, creator);
    OpenLink(info.GetLocalAddress(BFAddress::kUnreliable));
}
