#include "common/code/network/BFNetMessage.h"

#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/network/BFNetworkMgr.h"

void BFNetMessage::AttachMessage(BFGameMessage& message)
{
    mMessage = &message;
    mDestinations.clear();
    if (!IsAuthority(kPlayersTeam)) {
        return;
    }
    for (std::uint8_t machine = 0; machine < kMachineCount; ++machine) {
        if (message.GetDestination() >> machine & 1) {
            mDestinations.insert(machine);
        }
    }
}

std::uint8_t BFNetMessage::GetSourceMachine() const
{
    return GetSourceSlot() == kServerSlot ? kHostMachine : std::uint8_t(GetSourceSlot());
}

void BFNetMessage::Handle(BFNetSet&)
{
    if (BFNetworkMgr* const network = BFNetworkMgr::Get()) {
        network->TakeMessage(*this);
    }
}
