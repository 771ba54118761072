#pragma once

#include "common/code/network/transport/BFDatagramSet.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Answers pings from machines that aren't connected, so that they can measure the latency.
class BFPingResponder final : public BFDatagramSet {
public:
    using ReplyMaker = BFRef<BFTransportMessage> (*)(std::uint32_t clock); // null for no answer

    BFPingResponder(BFWinKTPNetworkInfo& info, ReplyMaker makeReply);
    void Answer(const BFPingMessage& ping);

private:
    ReplyMaker mMakeReply;
};
