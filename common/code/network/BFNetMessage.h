#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/network/transport/BFNetSet.h"

// Carries a game message to other machines. Replays store the same objects.
class BFNetMessage : public BFTransportMessage, public BFStreamable {
public:
    // On a host, also determines the machines that receive the message.
    void AttachMessage(BFGameMessage& message);
    BFGameMessage* GetMessage() const { return mMessage.Get(); }
    const BFNetSet::SlotSet& GetDestinations() const { return mDestinations; }
    std::uint8_t GetSourceMachine() const;

    void Handle(BFNetSet& set) override; // hands it to the network manager

    void AddRef() override { BFCounted::AddRef(); }
    void DropRef() override { BFCounted::DropRef(); }

protected:
    using BFTransportMessage::BFTransportMessage;

    BFRef<BFGameMessage> mMessage;

private:
    BFNetSet::SlotSet mDestinations;
};
