#include "common/code/network/BFNetGameMessage.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFTypedValues.h"

#include <sstream>

namespace {

// An address in memory means nothing elsewhere, and a wrong one would end the program.
bool HoldsPointer(const BFGameMessage& message)
{
    for (std::size_t i = 0; i < message.GetPayloadCount(); ++i) {
        const BFStreamable* const value = message.GetObject(i);
        if (value && value->GetClassID() == BFVoidPtr::kClassID) {
            return true;
        }
    }
    return false;
}

// A message's binary form is one block of the network stream.
bool WriteBlock(const BFNetMessage& message, BFNetStream& stream)
{
    std::ostringstream text;
    message.WriteBin(text);
    const std::string bytes = std::move(text).str();
    if (bytes.size() > BFNetGameMessage::kLargest) {
        BFErrorRecord("BFNetGameMessage::Write")
            << "Message " << message.GetMessage()->GetID() << " is too large to be sent\n";
        return false;
    }
    return stream.WriteBytes({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
}

bool ReadBlock(BFNetMessage& message, BFNetStream& stream)
{
    std::string bytes(BFNetGameMessage::kLargest, '\0');
    std::uint16_t length = 0;
    if (!stream.ReadBytes({reinterpret_cast<std::uint8_t*>(bytes.data()), bytes.size()}, length)) {
        return false;
    }
    bytes.resize(length);
    std::istringstream in(std::move(bytes));
    message.ReadBin(in);
    return !in.fail() && !HoldsPointer(*message.GetMessage());
}

} // namespace

BFNetGameMessage::BFNetGameMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFNetMessage(sourceSlot, sender, stream)
{
    mValid = mValid && ReadBlock(*this, stream);
}

BFRef<BFTransportMessage> BFNetGameMessage::Receive(int sourceSlot, const BFAddress* sender,
                                                    BFNetStream& stream)
{
    return Decode<BFNetGameMessage>(sourceSlot, sender, stream);
}

bool BFNetGameMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && WriteBlock(*this, stream);
}

BFRef<BFTransportMessage> BFNetGameMessage::Clone() const
{
    return BFRef<BFTransportMessage>::Take(new BFNetGameMessage(*this));
}

void BFNetGameMessage::ReadBin(std::istream& in)
{
    mMessage = BFGameMessage::Create(0);
    mMessage->ReadBin(in);
}

void BFNetGameMessage::WriteBin(std::ostream& out) const
{
    mMessage->WriteBin(out);
}

BFNetRelayMessage::BFNetRelayMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFNetMessage(sourceSlot, sender, stream)
{
    mValid = mValid && ReadBlock(*this, stream);
}

BFRef<BFTransportMessage> BFNetRelayMessage::Receive(int sourceSlot, const BFAddress* sender,
                                                     BFNetStream& stream)
{
    return Decode<BFNetRelayMessage>(sourceSlot, sender, stream);
}

bool BFNetRelayMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && WriteBlock(*this, stream);
}

BFRef<BFTransportMessage> BFNetRelayMessage::Clone() const
{
    return BFRef<BFTransportMessage>::Take(new BFNetRelayMessage(*this));
}

void BFNetRelayMessage::ReadBin(std::istream& in)
{
    mMessage = BFGameMessage::Create(0);
    mMessage->ReadDestinationMask(in);
    mMessage->ReadBin(in);
}

void BFNetRelayMessage::WriteBin(std::ostream& out) const
{
    mMessage->WriteDestinationMask(out);
    mMessage->WriteBin(out);
}
