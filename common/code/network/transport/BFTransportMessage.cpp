#include "common/code/network/transport/BFTransportMessage.h"

BFTransportMessage::BFTransportMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : mValid((sourceSlot == kAddressSlot) == (sender != nullptr))
{
    if (!mValid) {
        return;
    }
    mSourceSlot = sourceSlot;
    if (sender) {
        mSender = *sender;
    }
    stream.Rewind();
    mValid = stream.ReadU16(mType);
}

bool BFTransportMessage::Write(BFNetStream& stream) const
{
    stream.Release();
    return stream.WriteU16(mType);
}
