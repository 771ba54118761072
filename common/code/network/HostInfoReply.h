#pragma once

#include "common/code/network/BFGameInfo.h"
#include "common/code/network/transport/BFServiceMessages.h"

// "What do you play?" and the answer, between machines that are not connected. In both the first value is the
// game, the second the clock of whoever asks, in milliseconds.

class HostInfoQuery final : public BFMessageClass<HostInfoQuery, BFVersionRequestMessage> {
public:
    HostInfoQuery(std::uint32_t game, BFVersion version, BFVersion required, std::uint32_t clock);
    HostInfoQuery(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    void Handle(BFNetSet& set) override;
};

class HostInfoReply final : public BFMessageClass<HostInfoReply, BFVersionRequestMessage> {
public:
    HostInfoReply(const HostInfoQuery& query, BFVersion version, BFVersion required, const BFGameInfo& info);
    HostInfoReply(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

private:
    BFRef<BFGameInfo> mInfo;
};
