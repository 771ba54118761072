#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/network/transport/BFNetSet.h"

// A game message on its way to other machines. Replays keep the same objects.
class BFNetMessage : public BFTransportMessage, public BFStreamable {
public:
    // The message, and on a host the machines that get it.
    void AttachMessage(BFGameMessage& message);
    BFGameMessage* GetMessage() const { return mMessage.Get(); }
    const BFNetSet::SlotSet& GetDestinations() const { return mDestinations; }
    std::uint8_t GetSourceMachine() const; // it has come from

    void Handle(BFNetSet& set) override; // hands it to the network manager

    void AddRef() override { BFCounted::AddRef(); }
    void DropRef() override { BFCounted::DropRef(); }

protected:
    using BFTransportMessage::BFTransportMessage;

    BFRef<BFGameMessage> mMessage;

private:
    BFNetSet::SlotSet mDestinations;
};
