#pragma once

#include "common/code/network/transport/BFDatagramSet.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Exchanges version requests, which the game's own message class creates and answers. The answering side
// needs a well-known logical port.
class BFVersionResponder final : public BFDatagramSet {
public:
    BFVersionResponder(BFWinKTPNetworkInfo& info, BFTransportMessage::Creator creator,
                       std::uint8_t logicalPort = BFAddress::kNoPort);
};
