#include "common/code/network/BFNetGameMessage.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFTypedValues.h"
#include "common/code/network/ObjectBlock.h"

#include <sstream>

namespace {

// A pointer means nothing on another machine, and following it would crash the game.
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

bool WriteBlock(const BFNetMessage& message, BFNetStream& stream)
{
    std::ostringstream text;
    message.WriteBin(text);
    if (text.view().size() > BFNetGameMessage::kLargest) {
        BFErrorRecord("BFNetGameMessage::Write")
            << "Message " << message.GetMessage()->GetID() << " is too large to be sent\n";
        return false;
    }
    return stream.WriteString(text.view());
}

bool ReadBlock(BFNetMessage& message, BFNetStream& stream)
{
    std::optional<std::string> bytes = ReadObjectBlock(stream, BFNetGameMessage::kLargest);
    if (!bytes) {
        return false;
    }
    std::istringstream in(std::move(*bytes));
    message.ReadBin(in);
    return !in.fail() && !HoldsPointer(*message.GetMessage());
}

} // namespace

BFNetGameMessage::BFNetGameMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && ReadBlock(*this, stream);
}

bool BFNetGameMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && WriteBlock(*this, stream);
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
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && ReadBlock(*this, stream);
}

bool BFNetRelayMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && WriteBlock(*this, stream);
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
