#include "common/code/network/transport/BFAddressSet.h"

void BFAddressSet::SendToAddresses(const BFTransportMessage& message)
{
    BFNetStream bytes;
    if (GetLink() && message.Write(bytes)) {
        for (const BFAddress& address : mAddresses) {
            GetLink()->QueueMessageTo(address, bytes);
        }
    }
}

void BFAddressSet::Dispatch(BFTransportMessage& message, int slot)
{
    const BFAddress* sender = message.GetSender();
    const bool isKnown = sender && std::ranges::any_of(mAddresses, [sender](const BFAddress& address) {
                             return address.SameEndpoint(*sender);
                         });
    if (isKnown) {
        BFDatagramSet::Dispatch(message, slot);
    }
}
