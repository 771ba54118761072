/*
 * Runs the server's end of its connections: a numbered slot with its own reliable link for each
 * client, and an unreliable and a voice link that all clients share. UpdateReceive accepts
 * newcomers and pumps the links, UpdateSend flushes them, and both remove slots whose connection
 * has ended. mSlotsByAddress finds the slot for a sender on a shared link, so it must change
 * together with mSlots, as it does in AcceptClient, RemoveSlot, Stop and TransferTo.
 */
#include "common/code/network/transport/BFServer.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/network/transport/BFSlotAssignMessage.h"
#include "common/code/network/transport/BFWinKTPNetworkInfo.h"

BFServer::Slot* BFServer::FindSlot(int slot)
{
    // Number 1 is element 0. Numbers out of range and free slots give null, so callers may pass
    // the number of a client that has already left.
    const bool isUsed = slot >= 1 && slot <= kMostSlots && mSlots[std::size_t(slot - 1)].link;
    return isUsed ? &mSlots[std::size_t(slot - 1)] : nullptr;
}

bool BFServer::AcceptConnections()
{
    // A repeated call opens just what is lacking. The listener alone decides the result: without a
    // shared link, the server still runs.
    if (!mListener) {
        mListener = mInfo.CreateListener(mInfo.GetLocalAddress(BFAddress::kOrdered, BFAddress::kListenPort));
    }
    if (!mUnreliable && UnreliableEnabled()) {
        mUnreliable = OpenShared(BFAddress::kUnreliable, BFAddress::kUnreliablePort, 348,
                                 "Unable to create unreliable channel\n");
    }
    if (!mVoice && mInfo.GetSettings().IsVoiceAllowed()) {
        mVoice = OpenShared(BFAddress::kVoice, BFAddress::kVoicePort, 369,
                            "Unable to create dedicated voice channel\n");
    }
    return mListener != nullptr;
}

BFNetSet::Link BFServer::OpenShared(BFAddress::Kind kind, std::uint8_t port, unsigned line, const char* error)
{
    auto link = std::make_shared<BFNetLink>(mInfo, kAddressSlot);
    if (!link->OpenDatagram(mInfo.GetLocalAddress(kind, port), mBufferSize)) {
        BFErrorRecord("BFServer::AcceptConnections", line) << error;
        return nullptr;
    }
    return link;
}

void BFServer::StopAccepting()
{
    mListener.reset();
}

void BFServer::Stop()
{
    StopAccepting();
    mUnreliable.reset();
    mVoice.reset();
    mSlots = {};
    mSlotsByAddress.Clear();
}

bool BFServer::IsRunning() const
{
    return mListener || std::ranges::any_of(mSlots, [](const Slot& slot) { return slot.link != nullptr; });
}

bool BFServer::UnreliableEnabled() const
{
    return mInfo.GetSettings().IsUnreliableAllowed();
}

void BFServer::AcceptClient()
{
    std::unique_ptr<BFKTPSocket> socket;
    if (!mListener->Accept(socket, mBufferSize)) {
        return;
    }
    BFAddress peer;
    socket->GetPeerAddress(peer);
    const BFAddress unreliable = mInfo.GetPeerAddress(BFAddress::kUnreliable, peer),
                    voice = mInfo.GetPeerAddress(BFAddress::kVoice, peer);
    // Done before the search for a free slot, so that a client that had slot 1 can get it again.
    // The second call does nothing if the first has removed the slot, since that also removes the
    // voice address.
    RemoveSlot(SlotForAddress(unreliable)); // the client is back, but its old connection hangs
    RemoveSlot(SlotForAddress(voice));
    const auto end = mSlots.begin() + std::min(GetMaxSlots(), kMostSlots);
    const auto place = std::find_if(mSlots.begin(), end, [](const Slot& slot) { return !slot.link; });
    if (place == end) {
        return; // closes the socket
    }
    const int number = int(place - mSlots.begin()) + 1;
    place->link = std::make_shared<BFNetLink>(mInfo, number, std::move(socket));
    if (mUnreliable) {
        place->unreliable = unreliable;
        mSlotsByAddress.Insert(place->unreliable, number);
    }
    if (mVoice) {
        place->voice = voice;
        mSlotsByAddress.Insert(place->voice, number);
    }
    // Queued before OnClientJoined, so that reliable messages sent from there come after the slot
    // number.
    SendReliable(BFSlotAssignMessage(number, UnreliableEnabled()), number);
    OnClientJoined(number);
}

// Serves all slots, starting with a different one each time, and removes those whose connection has ended.
template <class Update> void BFServer::UpdateSlots(Update update)
{
    // If kMostSlots were 4, an mFirst of 1 would give the order 2, 3, 4, 1.
    mFirst = (mFirst + 1) % kMostSlots;
    for (int i = 0; i < kMostSlots; ++i) {
        const int number = (mFirst + i) % kMostSlots + 1;
        if (const Slot* slot = FindSlot(number)) {
            // Copied because update may handle a message that clears the slot.
            const Link link = slot->link;
            update(link);
            if (!link->IsOpened() && !mStopDispatch) {
                RemoveSlot(number);
            }
        }
    }
}

void BFServer::UpdateReceive()
{
    while (mListener && !mStopDispatch && mListener->Listen()) {
        AcceptClient();
    }
    UpdateSlots([this](const Link& link) { Pump(link); });
    // The list holds copies, which keep both links alive if a handler calls Stop.
    for (const Link& link : {mUnreliable, mVoice}) {
        if (link) {
            Pump(link);
        }
    }
}

void BFServer::UpdateSend()
{
    UpdateSlots([](const Link& link) { link->Flush(); });
    for (const Link& link : {mUnreliable, mVoice}) {
        if (link) {
            link->Flush();
        }
    }
}

void BFServer::RemoveSlot(int number)
{
    if (Slot* slot = FindSlot(number)) {
        // Pump may still hold this link, so clearing the slot alone wouldn't end the connection.
        slot->link->Stop();
        mSlotsByAddress.Remove(slot->unreliable);
        mSlotsByAddress.Remove(slot->voice);
        *slot = Slot();
        // Called last, so that the number is already free when the derived class hears of it.
        OnClientLeft(number);
    }
}

void BFServer::SetMuted(int number, bool muted)
{
    if (Slot* slot = FindSlot(number)) {
        slot->muted = muted;
    }
}

bool BFServer::GetClientAddress(int number, BFAddress& address) const
{
    const Slot* slot = FindSlot(number);
    return slot && slot->link->GetPeerAddress(address);
}

int BFServer::SlotForAddress(const BFAddress& address) const
{
    const auto found = FindAddress(mSlotsByAddress, address);
    return found == mSlotsByAddress.End() ? int(kAddressSlot) : found->second;
}

void BFServer::Dispatch(BFTransportMessage& message, int number)
{
    // Pump may go on with messages of a slot that a handler has just removed, and they end here.
    // Senders without a slot pass, as they have nothing to mute.
    const Slot* slot = FindSlot(number);
    if (number == kAddressSlot ||
        (slot && !slot->muted && slot->link->GetStatus() == BFKTPSocket::kConnected)) {
        BFNetSet::Dispatch(message, number);
    }
}

bool BFServer::Send(const BFNetStream& bytes, int number, Delivery delivery)
{
    const Slot* slot = FindSlot(number);
    if (!slot) {
        return false;
    }
    // If the settings allow voice, it goes over the voice link or not at all. Otherwise it is
    // treated as unreliable, which falls back to the client's own link if there is no unreliable
    // one.
    if (delivery == kVoice && mInfo.GetSettings().IsVoiceAllowed()) {
        return mVoice && mVoice->QueueMessageTo(slot->voice, bytes);
    }
    if (delivery != kReliable && mUnreliable) {
        return mUnreliable->QueueMessageTo(slot->unreliable, bytes);
    }
    return slot->link->QueueMessage(bytes);
}

bool BFServer::TransferTo(BFNetSet& set)
{
    auto* target = dynamic_cast<BFServer*>(&set);
    if (!target || target == this) {
        return false;
    }
    // Drops the target's own clients without calling OnClientLeft.
    target->Stop();
    target->mBufferSize = mBufferSize;
    target->mStopDispatch = mStopDispatch;
    target->mListener = std::move(mListener);
    target->mUnreliable = std::move(mUnreliable);
    target->mVoice = std::move(mVoice);
    target->mSlots = std::exchange(mSlots, {});
    target->mSlotsByAddress = std::exchange(mSlotsByAddress, {});
    // Comes after all state has moved, so that OnClientJoined can already send to the slots.
    for (int number = 1; number <= kMostSlots; ++number) {
        if (target->FindSlot(number)) {
            target->OnClientJoined(number);
        }
    }
    return true;
}
