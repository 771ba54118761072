#include "common/code/network/HostInfoReply.h"

#include "common/code/framework/BFClassUtils.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/network/BFNetworkMgr.h"

#include <sstream>

namespace {

BFString ToText(const BFVersion& version)
{
    std::ostringstream text;
    text << version;
    return text.str();
}

} // namespace

HostInfoQuery::HostInfoQuery(std::uint32_t game, BFVersion version, BFVersion required, std::uint32_t clock)
{
    mFirstValue = game;
    mVersion = version;
    mRequiredVersion = required;
    mSecondValue = clock;
}

HostInfoQuery::HostInfoQuery(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFVersionRequestMessage(sourceSlot, sender, stream)
{
    mValid = mValid && sender;
}

BFRef<BFTransportMessage> HostInfoQuery::Create(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
{
    return Decode<HostInfoQuery>(sourceSlot, sender, stream);
}

BFRef<BFTransportMessage> HostInfoQuery::Clone() const
{
    return BFRef<BFTransportMessage>::Take(new HostInfoQuery(*this));
}

void HostInfoQuery::Handle(BFNetSet&)
{
    BFGameInfoMgr::Get()->Answer(*this);
}

HostInfoReply::HostInfoReply(const HostInfoQuery& query, BFVersion version, BFVersion required,
                             const BFGameInfo& info)
    : mInfo(info.Clone())
{
    mFirstValue = query.mFirstValue;
    mVersion = version;
    mRequiredVersion = required;
    mFlag = true;
    mSecondValue = query.mSecondValue;
}

// A host of another game, or of a version that doesn't fit ours, is none of interest.
HostInfoReply::HostInfoReply(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFVersionRequestMessage(sourceSlot, sender, stream)
{
    const BFNetworkMgr& network = *BFNetworkMgr::Get();
    BFNetStream body;
    mValid = mValid && sender && mFirstValue == network.GetGameID() &&
             !(mVersion < network.GetRequiredVersion()) && !(network.GetVersion() < mRequiredVersion) &&
             stream.ReadStream(body);
    if (!mValid) {
        return;
    }
    const auto bytes = body.GetBytes();
    std::istringstream in(std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    const BFRef<BFStreamable> object = BFClassUtils::Get()->ReadObject(in);
    if (auto* const info = dynamic_cast<BFGameInfo*>(object.Get()); info && in) {
        mInfo = BFRef<BFGameInfo>(info);
        mInfo->mPingTime = std::uint32_t(BFGameInfoMgr::GetClock() - mSecondValue);
        mInfo->mVersion = ToText(mVersion);
        mInfo->mRequiredVersion = ToText(mRequiredVersion);
        const auto make = [sender](BFAddress::Kind kind, std::uint8_t port) {
            return BFAddress(kind, sender->GetPhysicalPort(), port, sender->GetIPv4());
        };
        mInfo->mJoinAddress = make(BFAddress::kOrdered, BFAddress::kListenPort);
        mInfo->mQueryAddress = make(BFAddress::kUnreliable, BFAddress::kHostInfoPort);
        mInfo->mDiscoveryAddress = make(BFAddress::kUnreliable, BFAddress::kDiscoveryPort);
    }
    mValid = mInfo != nullptr;
}

BFRef<BFTransportMessage> HostInfoReply::Create(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
{
    return Decode<HostInfoReply>(sourceSlot, sender, stream);
}

bool HostInfoReply::Write(BFNetStream& stream) const
{
    std::ostringstream out;
    BFClassUtils::Get()->WriteObject(mInfo.Get(), out);
    const std::string bytes = out.str();
    BFNetStream body;
    body.SetBytes({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}, false);
    return BFVersionRequestMessage::Write(stream) && stream.WriteStream(body);
}

BFRef<BFTransportMessage> HostInfoReply::Clone() const
{
    return BFRef<BFTransportMessage>::Take(new HostInfoReply(*this));
}

void HostInfoReply::Handle(BFNetSet&)
{
    BFGameInfoMgr::Get()->HandleGameInfoReply(*mInfo);
}
