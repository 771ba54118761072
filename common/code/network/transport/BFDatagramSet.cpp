#include "common/code/network/transport/BFDatagramSet.h"

bool BFDatagramSet::OpenLink(const BFAddress& local)
{
    mLink.reset();
    const auto link = std::make_shared<BFNetLink>(mInfo, kAddressSlot);
    if (link->OpenDatagram(local)) {
        mLink = link;
    }
    return mLink != nullptr;
}

bool BFDatagramSet::SendTo(const BFAddress& destination, const BFTransportMessage& message)
{
    BFNetStream bytes;
    return mLink && message.Write(bytes) && mLink->QueueMessageTo(destination, bytes);
}

void BFDatagramSet::UpdateSend()
{
    if (mLink) {
        mLink->Flush();
    }
}

void BFDatagramSet::UpdateReceive()
{
    if (mLink) {
        Pump(mLink);
    }
}
