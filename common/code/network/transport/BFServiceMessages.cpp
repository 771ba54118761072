#include "common/code/network/transport/BFServiceMessages.h"

#include "common/code/network/transport/BFLanServerAnnouncer.h"
#include "common/code/network/transport/BFLanServerBrowser.h"
#include "common/code/network/transport/BFPingResponder.h"

namespace {

constexpr std::uint16_t kInfoFormat = 2;

} // namespace

BFLanQueryMessage::BFLanQueryMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && sender && stream.ReadU32(mGameKey);
}

bool BFLanQueryMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU32(mGameKey);
}

void BFLanQueryMessage::Handle(BFNetSet& set)
{
    if (auto* announcer = dynamic_cast<BFLanServerAnnouncer*>(&set)) {
        announcer->Answer(*this);
    }
}

BFLanServerInfoMessage::BFLanServerInfoMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    std::uint16_t format = 0;
    mValid = mValid && sender && stream.ReadU16(format) && format == kInfoFormat &&
             stream.ReadU32(mInfo.mGameKey) && stream.ReadString(mInfo.mName) &&
             mInfo.mPingAddress.Read(stream) && mInfo.mListenAddress.Read(stream) &&
             mInfo.mSecondaryAddress.Read(stream);
}

bool BFLanServerInfoMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU16(kInfoFormat) &&
           stream.WriteU32(mInfo.mGameKey) && stream.WriteString(mInfo.mName) &&
           mInfo.mPingAddress.Write(stream) && mInfo.mListenAddress.Write(stream) &&
           mInfo.mSecondaryAddress.Write(stream);
}

void BFLanServerInfoMessage::Handle(BFNetSet& set)
{
    if (auto* browser = dynamic_cast<BFLanServerBrowser*>(&set)) {
        browser->AddHost(*GetSender(), mInfo);
    }
}

BFLanServerLeavingMessage::BFLanServerLeavingMessage(int sourceSlot, const BFAddress* sender,
                                                     BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && sender;
}

void BFLanServerLeavingMessage::Handle(BFNetSet& set)
{
    if (auto* browser = dynamic_cast<BFLanServerBrowser*>(&set)) {
        browser->RemoveHost(*GetSender());
    }
}

BFPingMessage::BFPingMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && sender && stream.ReadU32(mClock);
}

bool BFPingMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU32(mClock);
}

void BFPingMessage::Handle(BFNetSet& set)
{
    if (auto* responder = dynamic_cast<BFPingResponder*>(&set)) {
        responder->Answer(*this);
    }
}

BFVersionRequestMessage::BFVersionRequestMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFTransportMessage(sourceSlot, sender, stream)
{
    mValid = mValid && stream.ReadU32(mFirstValue) && mVersion.Read(stream) &&
             mRequiredVersion.Read(stream) && stream.ReadBool(mFlag) && stream.ReadU32(mSecondValue);
}

bool BFVersionRequestMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && stream.WriteU32(mFirstValue) && mVersion.Write(stream) &&
           mRequiredVersion.Write(stream) && stream.WriteU8(mFlag) && stream.WriteU32(mSecondValue);
}

BFVersionInfoMessage::BFVersionInfoMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFTransportMessage(sourceSlot, sender, stream)
{
    mValid = mValid && mVersion.Read(stream) && mRequiredVersion.Read(stream);
}

bool BFVersionInfoMessage::Write(BFNetStream& stream) const
{
    return BFTransportMessage::Write(stream) && mVersion.Write(stream) && mRequiredVersion.Write(stream);
}
