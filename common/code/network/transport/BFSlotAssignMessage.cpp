#include "common/code/network/transport/BFSlotAssignMessage.h"

#include "common/code/network/transport/BFClient.h"

BFSlotAssignMessage::BFSlotAssignMessage(int slot, bool unreliableEnabled)
    : BFMessageClass(kType), mSlot(std::int8_t(slot)), mUnreliableEnabled(unreliableEnabled)
{
}

BFSlotAssignMessage::BFSlotAssignMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && stream.ReadS8(mSlot) && stream.ReadBool(mUnreliableEnabled);
}

BFRef<BFTransportMessage> BFSlotAssignMessage::Create(int sourceSlot, const BFAddress* sender,
                                                      BFNetStream& stream)
{
    if (sourceSlot != kServerSlot) { // nobody else may assign slots
        return {};
    }
    return BFMessageClass::Create(sourceSlot, sender, stream);
}

bool BFSlotAssignMessage::Write(BFNetStream& stream) const
{
    return mValid && BFTransportMessage::Write(stream) && stream.WriteU8(std::uint8_t(mSlot)) &&
           stream.WriteU8(mUnreliableEnabled);
}

void BFSlotAssignMessage::Handle(BFNetSet& set)
{
    if (auto* client = dynamic_cast<BFClient*>(&set)) {
        client->AssignSlot(mSlot, mUnreliableEnabled);
    }
}
