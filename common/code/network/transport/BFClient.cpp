#include "common/code/network/transport/BFClient.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/network/transport/BFSlotAssignMessage.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFClient::BFClient(BFWinKTPNetworkInfo& info) : BFNetSet(info)
{
    RegisterCreator(BFSlotAssignMessage::kType, &BFSlotAssignMessage::Create);
}

bool BFClient::Connect(const BFAddress& server)
{
    if (IsRunning()) {
        return false;
    }
    mServer = std::make_shared<BFNetLink>(mInfo, kServerSlot);
    if (!mServer->OpenReliable(server, mBufferSize)) {
        mServer.reset();
    }
    return mServer != nullptr;
}

bool BFClient::IsRunning() const
{
    const BFKTPSocket::Status status = mServer ? mServer->GetStatus() : BFKTPSocket::kUnused;
    return status == BFKTPSocket::kConnecting || status == BFKTPSocket::kConnected;
}

bool BFClient::UnreliableEnabled() const
{
    return mUnreliableAllowed && mInfo.GetSettings().IsUnreliableAllowed();
}

void BFClient::AssignSlot(int slot, bool unreliableEnabled)
{
    if (mOwnSlot != kAddressSlot) {
        return;
    }
    mOwnSlot = slot;
    mUnreliableAllowed = unreliableEnabled;
    if (UnreliableEnabled()) {
        CreateUnreliableConnection();
    }
    if (mInfo.GetSettings().IsVoiceAllowed()) {
        CreateVoiceConnection();
    }
    OnConnected(slot);
}

void BFClient::CreateUnreliableConnection()
{
    mUnreliable = OpenDatagram(BFAddress::kUnreliable, BFAddress::kUnreliablePort, mServerUnreliable);
    if (!mUnreliable) {
        BFErrorRecord("BFClient::CreateUnreliableConnection", 704)
            << "Unable to create an unreliable data port, defaulting to reliable mode\n";
    }
}

void BFClient::CreateVoiceConnection()
{
    mVoice = OpenDatagram(BFAddress::kVoice, BFAddress::kVoicePort, mServerVoice);
    if (!mVoice) {
        BFErrorRecord("BFClient::CreateVoiceConnection", 774) << "Unable to create a voice port\n";
    }
}

BFNetSet::Link BFClient::OpenDatagram(BFAddress::Kind kind, std::uint8_t port, BFAddress& server)
{
    auto link = std::make_shared<BFNetLink>(mInfo, kServerSlot);
    BFAddress peer;
    if (!mServer->GetPeerAddress(peer) ||
        !link->OpenDatagram(mInfo.GetLocalAddress(kind, port), mBufferSize)) {
        return nullptr;
    }
    server = mInfo.GetPeerAddress(kind, peer);
    link->SetPeer(server);
    return link;
}

void BFClient::UpdateReceive()
{
    if (!mServer) {
        return;
    }
    Pump(mServer);
    if (!CheckServer() || mOwnSlot == kAddressSlot) {
        return;
    }
    for (const Link& link : {mUnreliable, mVoice}) {
        if (link) {
            Pump(link);
        }
    }
}

void BFClient::UpdateSend()
{
    if (!mServer) {
        return;
    }
    for (const Link& link : {mServer, mUnreliable, mVoice}) {
        if (link) {
            link->Flush();
        }
    }
    CheckServer();
}

bool BFClient::CheckServer()
{
    if (mServer && !IsRunning() && !mStopDispatch) {
        End(mOwnSlot != kAddressSlot);
    }
    return mServer != nullptr;
}

void BFClient::Disconnect()
{
    if (IsRunning()) {
        End(mServer->GetStatus() == BFKTPSocket::kConnected && mOwnSlot != kAddressSlot);
    }
}

void BFClient::Stop()
{
    for (Link* link : {&mServer, &mUnreliable, &mVoice}) {
        if (*link) {
            (*link)->Stop(); // also ends a Pump that is reading from it
            link->reset();
        }
    }
    mOwnSlot = kAddressSlot;
    mUnreliableAllowed = false;
}

void BFClient::End(bool wasConnected)
{
    Stop();
    if (wasConnected) {
        OnDisconnected(kServerSlot);
    } else {
        OnConnectionFailed(kServerSlot);
    }
}

bool BFClient::Send(const BFNetStream& bytes, int slot, Delivery delivery)
{
    if (slot != kServerSlot || mOwnSlot == kAddressSlot || mServer->GetStatus() != BFKTPSocket::kConnected) {
        return false;
    }
    if (delivery == kVoice && mVoice) {
        return mVoice->QueueMessageTo(mServerVoice, bytes);
    }
    if (delivery != kReliable && mUnreliable) {
        return mUnreliable->QueueMessageTo(mServerUnreliable, bytes);
    }
    return mServer->QueueMessage(bytes);
}

bool BFClient::TransferTo(BFNetSet& set)
{
    auto* target = dynamic_cast<BFClient*>(&set);
    if (!target || target == this) {
        return false;
    }
    target->Stop();
    target->mBufferSize = mBufferSize;
    target->mStopDispatch = mStopDispatch;
    target->mServer = std::move(mServer);
    target->mUnreliable = std::move(mUnreliable);
    target->mVoice = std::move(mVoice);
    target->mOwnSlot = std::exchange(mOwnSlot, kAddressSlot);
    target->mUnreliableAllowed = std::exchange(mUnreliableAllowed, false);
    target->mServerUnreliable = mServerUnreliable;
    target->mServerVoice = mServerVoice;
    if (target->mOwnSlot != kAddressSlot) {
        target->OnConnected(target->mOwnSlot);
    }
    return true;
}
