#pragma once

#include "common/code/network/BFGameInfo.h"
#include "common/code/network/transport/BFServiceMessages.h"

// Query and reply about a host's game, between machines that aren't connected. In both, the first value is
// the game's id and the second the asking machine's clock in milliseconds.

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
