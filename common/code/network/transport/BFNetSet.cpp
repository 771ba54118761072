/*
 * Decodes what arrives on a link and encodes what is to be sent. Pump takes raw messages from a
 * link, finds their slot, decodes them with the registered creators and passes them to Dispatch,
 * where the message's Handle calls back into the set. The public send methods go through
 * SendToAll, which leaves the way to a slot to the virtual Send.
 */
#include "common/code/network/transport/BFNetSet.h"

#include "common/code/network/transport/BFTransportDataMessage.h"

BFNetSet::BFNetSet(BFWinKTPNetworkInfo& info) : mInfo(info)
{
    RegisterCreator(BFTransportDataMessage::kType, &BFTransportDataMessage::Create);
}

void BFNetSet::RegisterCreator(std::uint16_t type, BFTransportMessage::Creator creator)
{
    constexpr auto kDiscard = [](int, const BFAddress*, BFNetStream&) { return BFRef<BFTransportMessage>(); };
    const auto known = mCreators.FindByName(type);
    // The discarding creator stays in the map, so a third registration can't revive the type.
    // Registering the same creator again changes nothing.
    if (known == mCreators.End()) {
        mCreators.Insert(type, creator);
    } else if (known->second != creator) {
        known->second = kDiscard;
    }
}

void BFNetSet::Pump(Link link)
{
    if (mStopDispatch) {
        link->Hear();
        return;
    }
    link->Receive();
    // Asked before each message, since handling the last one may have stopped the set.
    while (IsListening()) {
        std::optional<BFRawMessage> raw = link->TakeMessage();
        if (!raw) {
            break;
        }
        // Must come before Decode, which gives the creator the sender's address if the slot is
        // still kAddressSlot.
        if (raw->GetSourceSlot() == kAddressSlot) {
            raw->SetSourceSlot(SlotForAddress(raw->GetAddress()));
        }
        if (const BFRef<BFTransportMessage> message = raw->Decode(mCreators)) {
            Dispatch(*message, raw->GetSourceSlot());
        }
    }
}

void BFNetSet::Dispatch(BFTransportMessage& message, int)
{
    message.Handle(*this);
}

bool BFNetSet::SendToAll(const BFTransportMessage& message, const SlotSet& slots, Delivery delivery)
{
    BFNetStream bytes; // encoded once for all recipients
    bool isSent = message.Write(bytes);
    if (isSent) {
        for (const std::uint8_t slot : slots) {
            // Send stands first, so a failure for one slot doesn't skip the rest. The cast brings
            // back negative slots: -1 is 255 in a SlotSet.
            isSent = Send(bytes, std::int8_t(slot), delivery) && isSent;
        }
    }
    return isSent;
}

bool BFNetSet::SendReliable(const BFTransportMessage& message, int slot)
{
    return SendToAll(message, {std::uint8_t(slot)}, kReliable);
}

bool BFNetSet::SendUnreliable(const BFTransportMessage& message, int slot)
{
    return SendToAll(message, {std::uint8_t(slot)}, kUnreliable);
}

bool BFNetSet::SendVoice(const BFTransportMessage& message, int slot)
{
    return SendToAll(message, {std::uint8_t(slot)}, kVoice);
}

void BFNetSet::SendToSlots(const BFTransportMessage& message, const SlotSet& slots)
{
    SendToAll(message, slots, kReliable);
}

void BFNetSet::SendUnreliableToSlots(const BFTransportMessage& message, const SlotSet& slots)
{
    SendToAll(message, slots, kUnreliable);
}

void BFNetSet::SendVoiceToSlots(const BFTransportMessage& message, const SlotSet& slots)
{
    SendToAll(message, slots, kVoice);
}
