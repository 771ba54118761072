#pragma once

#include "common/code/core/BFMap.h"
#include "common/code/network/transport/BFTransportMessage.h"

using BFCreatorMap = BFMap<std::uint16_t, BFTransportMessage::Creator>; // by message type

// An encoded message: outgoing, or received but not decoded yet.
class BFRawMessage {
public:
    BFRawMessage(int sourceSlot, const BFAddress& address, const BFNetStream& bytes)
        : mSourceSlot(sourceSlot), mAddress(address), mBytes(bytes)
    {
    }

    BFRef<BFTransportMessage> Decode(const BFCreatorMap& creators); // null if it is invalid; works only once
    int GetSourceSlot() const { return mSourceSlot; }
    void SetSourceSlot(int slot) { mSourceSlot = slot; }
    const BFAddress& GetAddress() const { return mAddress; } // sender or destination
    const BFNetStream& GetBytes() const { return mBytes; }

private:
    bool mDecodable = true;
    int mSourceSlot;
    BFAddress mAddress;
    BFNetStream mBytes;
};
