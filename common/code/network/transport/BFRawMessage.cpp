/*
 * Reads the type number at the front of an encoded message and lets the creator registered for it
 * build the message from the remaining bytes.
 */
#include "common/code/network/transport/BFRawMessage.h"

#include "common/code/core/BFErrorRecord.h"

BFRef<BFTransportMessage> BFRawMessage::Decode(const BFCreatorMap& creators)
{
    if (!mDecodable) {
        BFErrorRecord("BFRawMessage::Decode", 314) << "Ostrand: Attempt to decode a packet twice\n";
        return {};
    }
    // Cleared before reading, so a failed attempt counts too: the stream has moved on by then.
    mDecodable = false;
    std::uint16_t type = 0;
    if (!mBytes.ReadU16(type)) {
        if (mSourceSlot != kAddressSlot) { // unconnected senders must not fill the log
            BFErrorRecord("BFRawMessage::Decode", 330) << "Ostrand: Unable to determine packet type\n";
        }
        return {};
    }
    const auto creator = creators.FindByName(type);
    // Unknown types are dropped without a log entry.
    if (creator == creators.End()) {
        return {};
    }
    return creator->second(mSourceSlot, mSourceSlot == kAddressSlot ? &mAddress : nullptr, mBytes);
}
