#pragma once

#include "common/code/network/transport/BFTransportMessage.h"

// Data for the set's user, passed to OnData or OnDataFrom.
class BFTransportDataMessage final : public BFMessageClass<BFTransportDataMessage> {
public:
    static constexpr std::uint16_t kType = 14;

    BFTransportDataMessage(std::uint16_t userID, const BFNetStream& body);
    BFTransportDataMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

private:
    std::uint16_t mUserID = 0;
    BFNetStream mBody;
};
