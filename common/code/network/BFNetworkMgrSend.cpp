// Sends game messages to other machines, and receives theirs.

#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/network/BFJournal.h"
#include "common/code/network/BFNetGameMessage.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/network/MessageRights.h"
#include "common/code/network/MessageValues.h"
#include "common/code/network/transport/BFAddressSet.h"

#include <algorithm>

namespace {

constexpr int kMostMessages = 300; // per second and machine; a player needs a tenth of that

} // namespace

// Send looks the class up by message id. An id beyond the table makes at() throw here as well as
// there.
void BFNetworkMgr::SetNetworkClass(std::uint16_t messageID, std::uint16_t classID)
{
    mNetworkClasses.at(messageID) = classID;
}

// Packs the message into a carrier object, gives it to the recorder if one is running, and then
// passes it to the set or, failing that, to the relay. With none of the three it returns before
// creating anything.
void BFNetworkMgr::Send(BFGameMessage& message, bool flush)
{
    if (!mSet && !mRelay && !mRecorder) {
        return;
    }
    // The destination is a mask with one bit per machine, and 1 stands for the host alone. A
    // client's message to others, such as 0b0101, travels in a BFNetRelayMessage instead, which
    // the host unpacks and passes on in TakeMessage.
    const bool goesDirectly = IsAuthority(kPlayersTeam) || message.GetDestination() == 1;
    const std::uint16_t classID =
        goesDirectly ? mNetworkClasses.at(message.GetID()) : BFNetRelayMessage::kClassID;
    const BFRef<BFStreamable> object = BFClassUtils::Get()->CreateObject(classID);
    auto* const carrier = dynamic_cast<BFNetMessage*>(object.Get());
    // Null both when no object was created and when the class is not a network message.
    if (!carrier) {
        BFErrorRecord("BFNetworkMgr::Send", 640)
            << "*** Could not create object from class ID " << classID << '\n';
        return;
    }
    carrier->AttachMessage(message);
    if (mRecorder && ShouldJournal(message)) {
        mRecorder->Add(*carrier);
        // Once recorded, the message no longer needs the recorder's bit. If that was its only
        // destination, the mask is now 0 and the message does not go to the set.
        message.RemoveDestination(kRecorderMachine);
    }
    if (mSet && message.GetDestination() != 0) {
        SendToSet(*carrier);
        if (flush) {
            Flush();
        }
    } else if (mRelay) {
        mRelay->SendToAddresses(*carrier);
        if (flush) {
            mRelay->UpdateSend();
        }
    }
}

// Picks recipients by role: a host sends to the connected machines among the destinations, while a
// client sends to kServerSlot whatever the destinations are.
void BFNetworkMgr::SendToSet(const BFNetMessage& message)
{
    if (!mSet->IsUsable()) {
        return;
    }
    BFNetSet& endpoint = mSet->GetEndpoint();
    const bool isHost = IsAuthority(kPlayersTeam);
    BFNetSet::SlotSet slots = message.GetDestinations();
    std::erase_if(slots, [this](std::uint8_t machine) { return !mSet->IsConnected(machine); });
    // The host needs no copy of its own message over the network.
    slots.erase(kHostMachine);
    if (isHost && slots.empty()) {
        return; // no recipients
    }
    // The delivery kind selects the channel. The void casts drop the result of sending to a single
    // slot, so that both branches of each conditional have the same type.
    switch (message.GetMessage()->GetDeliveryKind()) {
    case BFGameMessage::kReliable:
        isHost ? endpoint.SendToSlots(message, slots) : void(endpoint.SendReliable(message, kServerSlot));
        break;
    case BFGameMessage::kUnreliable:
        isHost ? endpoint.SendUnreliableToSlots(message, slots)
               : void(endpoint.SendUnreliable(message, kServerSlot));
        break;
    case BFGameMessage::kVoice:
        isHost ? endpoint.SendVoiceToSlots(message, slots) : void(endpoint.SendVoice(message, kServerSlot));
        break;
    }
}

// Messages that arrive during a load wait, but keep their connections alive. Disconnects wait, too: ending
// the game now would delete the world that is being loaded.
void BFNetworkMgr::Flush()
{
    if (mSet) {
        if (mSet->IsUsable()) {
            BFNetSet& endpoint = mSet->GetEndpoint();
            // Holds back the handling of messages while the connections are served. It must be
            // lifted again afterwards, or regular updates would not deliver messages either.
            endpoint.SetStopDispatch(true);
            endpoint.UpdateReceive();
            endpoint.UpdateSend();
            endpoint.SetStopDispatch(false);
        }
    } else if (mRelay) {
        mRelay->UpdateSend();
    }
}

// A machine that exceeds the limit is ignored until the next second.
bool BFNetworkMgr::IsFlooding(std::uint8_t machine)
{
    Allowance& allowance = mAllowances.at(machine);
    // The second starts with a message, not with the clock: if one opens it at 10.0, another at
    // 10.9 still counts towards it, and one at 11.0 opens the next.
    if (GetTime() - allowance.second >= 1) {
        allowance = {GetTime(), 0};
    }
    // Counts first and compares then, so the 300th message still passes and the 301st does not.
    return ++allowance.messages > kMostMessages;
}

// Applies the rules for the receiving side: a host checks what this source may tell it, a client
// what a client may be told. The values must be sound in both cases.
bool BFNetworkMgr::MayTakeMessage(const BFGameMessage& message, std::uint8_t source)
{
    const bool isHost = IsAuthority(kPlayersTeam);
    const bool isAllowed =
        (isHost ? MessageRights::MayTellHost(message, source) : MessageRights::MayTellClient(message)) &&
        MessageValues::AreSound(message);
    // Joins both numbers into one key, with the machine above the lower 16 bits: machine 2 and
    // message 500 give 131572. Each pair is logged once, though the message is refused every time.
    const std::uint32_t refusal = std::uint32_t(source) << 16 | message.GetID();
    if (!isAllowed && std::ranges::find(mRefused, refusal) == mRefused.end()) {
        mRefused.push_back(refusal);
        const auto user = mUsers.find(source);
        BFErrorRecord("BFNetworkMgr::TakeMessage")
            << "Machine " << int(source) << " ("
            << (user != mUsers.end()     ? user->second.mName.GetText()
                : source == kHostMachine ? "the host"
                                         : "unknown")
            << ") may not send message " << message.GetID() << " as it did\n";
    }
    return isAllowed;
}

// Entry point for what arrives from the network. On a host it may first pass the content on to
// other clients; whatever is meant for this machine then goes through the checks of the second
// TakeMessage.
void BFNetworkMgr::TakeMessage(const BFNetMessage& carrier)
{
    const BFRef<BFGameMessage> message(carrier.GetMessage());
    const bool isHost = IsAuthority(kPlayersTeam);
    const std::uint8_t source = carrier.GetSourceMachine();
    // A client has a link only to its host, so that link is the one to check, even if the message
    // names another machine as its source.
    const int connection = isHost ? int(source) : int(kServerSlot);
    // The range of the source is tested before IsFlooding, whose table lookup would throw for a
    // larger number.
    if (!IsConnected(connection) || source >= kMachineCount || (isHost && IsFlooding(source))) {
        return;
    }
    const std::uint64_t destination = message->GetDestination();
    message->SetSource(source);
    if (isHost && carrier.GetClassID() == BFNetRelayMessage::kClassID) {
        if (MessageRights::MayReachOtherClients(*message, source) && MessageValues::AreSound(*message)) {
            // Takes out the host and the sender: from source 2, a destination of 0b1111 becomes
            // 0b1010.
            message->SetDestinationMask(destination & ~(1u | std::uint64_t(1) << source));
            Send(*message, false);
        }
        // Tests the mask saved before the change above. Without the host's bit, the message was
        // for others only.
        if (!(destination & 1)) {
            return;
        }
    }
    TakeMessage(*message, source);
}

void BFNetworkMgr::TakeMessage(BFGameMessage& message, std::uint8_t source)
{
    message.SetSource(source);
    if (MayTakeMessage(message, source)) {
        message.SetDestination(GetLocalMachine());
        message.SetLocalOnly(true); // otherwise it would be sent out again
        OzeMessageMgr::Get()->Dispatch(message);
    }
}

// Repacks the content as a request and sends it to the machine with the authority over kTalkTeam,
// where HandleForwardByHost distributes it.
void BFNetworkMgr::HandleSendThroughHost(const BFGameMessage& message)
{
    const auto request = BFGameMessage::Create(kMsgForwardByHost);
    request->CopyPayloads(message);
    PostToMachine(BFGameRulesMgr::Get()->GetAuthority(kTalkTeam), *request);
}

// The host forwards speech to the machines of the speaker's listeners, but not back to the speaker's own.
void BFNetworkMgr::HandleForwardByHost(const BFGameMessage& message)
{
    std::uint8_t origin = 0, kind = 0, isFromPlayer = 0;
    const auto content = BFGameMessage::Create(kMsgForwardedContent);
    content->CopyPayloads(message);
    // Without the authority, this machine is a recipient: it hands the content to its own slot and
    // forwards nothing.
    if (!IsAuthority(kTalkTeam)) {
        PostToLocalSlot(*content);
        return;
    }
    if (!message.Get(0, origin) || !message.Get(1, kind) || !message.Get(3, isFromPlayer)) {
        message.Refuse();
        return;
    }
    const std::uint64_t slots = BFGameRulesMgr::Get()->GetForwardMask(origin, kind, isFromPlayer != 0);
    // The range must be tested first, since shifting by 64 or more is undefined. If the speaker's
    // own bit is missing from the mask, nothing is forwarded.
    if (origin >= kPlayerSlotCount || !(slots >> origin & 1)) {
        return;
    }
    std::uint64_t machines = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        // Slots on the same machine set the same bit, so two listeners there cause one copy.
        machines |= (slots >> slot & 1) << GetMachineOfSlot(slot);
    }
    // The local machine is left out because it gets the content through its own slot below.
    const std::uint64_t others =
        machines & ~(std::uint64_t(1) << GetMachineOfSlot(origin) | std::uint64_t(1) << GetLocalMachine());
    if (others != 0) {
        const auto copy = BFGameMessage::Create(kMsgForwardByHost);
        copy->CopyPayloads(message);
        copy->SetDestinationMask(others);
        OzeMessageMgr::Get()->Post(*copy);
    }
    if (machines >> GetLocalMachine() & 1) {
        PostToLocalSlot(*content);
    }
}
