#pragma once

#include "common/code/network/transport/BFTransportMessage.h"

// Tells a client which slot it has, and whether the server takes unreliable messages.
class BFSlotAssignMessage final : public BFMessageClass<BFSlotAssignMessage> {
public:
    static constexpr std::uint16_t kType = 13;

    BFSlotAssignMessage(int slot, bool unreliableEnabled);
    BFSlotAssignMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);
    static BFRef<BFTransportMessage> Create(int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

private:
    std::int8_t mSlot = kUnsetSlot;
    bool mUnreliableEnabled = false;
};
