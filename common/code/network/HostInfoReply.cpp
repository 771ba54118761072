#include "common/code/network/HostInfoReply.h"

#include "common/code/framework/BFClassUtils.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/ObjectBlock.h"

#include <sstream>

namespace {

constexpr std::size_t kLargest = 4096; // bytes of a game's info

void SetAddresses(BFGameInfo& info, const BFAddress& machine)
{
    info.mJoinAddress.SetWithKind(BFAddress::kOrdered, machine, BFAddress::kListenPort);
    info.mQueryAddress.SetWithKind(BFAddress::kUnreliable, machine, BFAddress::kHostInfoPort);
    info.mDiscoveryAddress.SetWithKind(BFAddress::kUnreliable, machine, BFAddress::kDiscoveryPort);
}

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
    : BFMessageClass(sourceSlot, sender, stream)
{
    mValid = mValid && sender;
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
    SetAddresses(*mInfo, BFNetworkMgr::Get()->GetNetworkInfo()->GetLocalAddress(BFAddress::kUnreliable,
                                                                                BFAddress::kNoPort));
    mSecondValue = query.mSecondValue;
}

// Replies from other games or incompatible versions are invalid.
HostInfoReply::HostInfoReply(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    : BFMessageClass(sourceSlot, sender, stream)
{
    const BFNetworkMgr& network = *BFNetworkMgr::Get();
    mValid = mValid && sender && mFirstValue == network.GetGameID() &&
             mVersion >= network.GetRequiredVersion() && network.GetVersion() >= mRequiredVersion;
    std::optional<std::string> bytes = mValid ? ReadObjectBlock(stream, kLargest) : std::nullopt;
    mValid = bytes.has_value();
    if (!mValid) {
        return;
    }
    // Ignores the addresses that follow: the sender's address is known to work.
    std::istringstream in(std::move(*bytes));
    const BFRef<BFStreamable> object = BFClassUtils::Get()->ReadObject(in);
    if (auto* const info = dynamic_cast<BFGameInfo*>(object.Get()); info && in) {
        mInfo = BFRef<BFGameInfo>(info);
        mInfo->mPingTime = std::uint32_t(BFGameInfoMgr::GetClock() - mSecondValue);
        mInfo->mVersion = ToText(mVersion);
        mInfo->mRequiredVersion = ToText(mRequiredVersion);
        SetAddresses(*mInfo, *sender);
    }
    mValid = mInfo != nullptr;
}

bool HostInfoReply::Write(BFNetStream& stream) const
{
    std::ostringstream out;
    BFClassUtils::Get()->WriteObject(mInfo.Get(), out);
    return BFVersionRequestMessage::Write(stream) && stream.WriteString(out.view()) &&
           mInfo->mJoinAddress.Write(stream) && mInfo->mQueryAddress.Write(stream) &&
           mInfo->mDiscoveryAddress.Write(stream);
}

void HostInfoReply::Handle(BFNetSet&)
{
    BFGameInfoMgr::Get()->HandleGameInfoReply(*mInfo);
}
