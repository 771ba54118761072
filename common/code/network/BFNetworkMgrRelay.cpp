// Direct messages between the machines in an online room, without a host.

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/transport/BFAddressSet.h"

namespace {

// To the rules manager, the whole room is a single machine, which leaves now.
void TellThatAllAreGone()
{
    constexpr std::uint8_t kRoom = 1;
    PostToLocalSlot(kMsgSlotLeavesTeam, GetSlotOfMachine(kRoom), kTalkTeam,
                    std::uint8_t(BFGameRulesMgr::kAuthority));
    PostToLocalSlot(kMsgMachineGone, std::int8_t(kRoom), std::int16_t(BFNetworkMgr::kOther),
                    std::int16_t(DisconnectReason::kConnectionLost));
}

} // namespace

// Works only while the network is on and no host or client set exists. The old names are cleared
// because AddRelayMember skips a name it already knows, and its address would then be missing from
// the new set.
void BFNetworkMgr::OpenRelay()
{
    if (mInfo && !mSet) {
        mRelayMembers.clear();
        mRelay = std::make_unique<BFAddressSet>(*mInfo);
        mRelay->Open(mInfo->GetLocalAddress(BFAddress::kVoice, BFAddress::kVoicePort));
    }
}

// Tells the rules manager only if a relay was open, so a repeated call posts nothing.
void BFNetworkMgr::CloseRelay()
{
    if (mRelay) {
        mRelay.reset();
        mRelayMembers.clear();
        TellThatAllAreGone();
    }
}

void BFNetworkMgr::AddRelayMember(const BFString& name, const BFAddress& address)
{
    // A name that is already present keeps its first address, and no second entry is added that
    // would send it everything twice.
    if (mRelay && mRelayMembers.emplace(name, address).second) {
        mRelay->GetAddresses().push_back(address);
    }
}

void BFNetworkMgr::RemoveRelayMember(const BFString& name)
{
    const auto member = mRelayMembers.find(name);
    if (!mRelay || member == mRelayMembers.end()) {
        return;
    }
    // The address is taken out of the set first, because erasing the member invalidates the
    // iterator that the comparison reads from.
    std::erase_if(mRelay->GetAddresses(),
                  [&member](const BFAddress& address) { return address.SameEndpoint(member->second); });
    mRelayMembers.erase(member);
    if (mRelayMembers.empty()) {
        TellThatAllAreGone();
    }
}
