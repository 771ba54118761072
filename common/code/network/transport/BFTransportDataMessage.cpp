#include "common/code/network/transport/BFTransportDataMessage.h"

#include "common/code/network/transport/BFNetSet.h"

BFTransportDataMessage::BFTransportDataMessage(std::uint16_t userID, const BFNetStream& body)
    : BFMessageClass(kType), mUserID(userID), mBody(body)
{
}

BFTransportDataMessage::BFTransportDataMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && stream.ReadU16(mUserID) && stream.ReadStream(mBody);
}

bool BFTransportDataMessage::Write(BFNetStream& stream) const
{
    return mValid && BFTransportMessage::Write(stream) && stream.WriteU16(mUserID) &&
           stream.WriteStream(mBody);
}

void BFTransportDataMessage::Handle(BFNetSet& set)
{
    if (const BFAddress* sender = GetSender()) {
        set.OnDataFrom(*sender, mUserID, mBody);
    } else {
        set.OnData(GetSourceSlot(), mUserID, mBody);
    }
}
