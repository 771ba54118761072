#include "common/code/network/transport/BFVersionResponder.h"

#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFVersionResponder::BFVersionResponder(BFWinKTPNetworkInfo& info, BFTransportMessage::Creator creator,
                                       std::uint8_t logicalPort)
    : BFDatagramSet(info)
{
    RegisterCreator(BFVersionRequestMessage::kType, creator);
    OpenLink(info.GetLocalAddress(BFAddress::kUnreliable, logicalPort));
}
