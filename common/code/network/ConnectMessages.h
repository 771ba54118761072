/*
 * Declares the messages by which a machine logs in to a host or is sent away. Most derive from
 * ConnectMessage, which gives them their type number and a common Create function for incoming
 * data. Create builds the object from the stream, lets the class read its own fields, and returns
 * it only if it is complete; the endpoint's set then gets it through Handle. Outgoing messages are
 * made with the default constructor, filled in through their public fields, and written with
 * Write.
 */
#pragma once

#include "common/code/network/UserConnect.h"
#include "common/code/network/transport/BFServiceMessages.h"

// The login handshake between a host and a joining machine, in order. Only the endpoint that may receive a
// message registers its creator, so Handle can rely on the type of the set.
template <class Self, std::uint16_t kNumber> class ConnectMessage : public BFMessageClass<Self> {
public:
    static constexpr std::uint16_t kType = kNumber;

    ConnectMessage() : BFMessageClass<Self>(kType) {}
    ConnectMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
        : BFMessageClass<Self>(sourceSlot, sender, stream)
    {
    }
    static BFRef<BFTransportMessage> Create(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    {
        const auto message = BFRef<Self>::Take(new Self(sourceSlot, sender, stream));
        // Refuses messages from kAddressSlot, since the host's handlers identify the sender by its
        // slot. Read is not virtual: it is called on Self, so each derived class must provide one
        // with this signature.
        const bool isWhole = sourceSlot != kAddressSlot && message->IsValid() && message->Read(stream);
        // An empty reference tells the caller that there is no usable message.
        return isWhole ? BFRef<BFTransportMessage>(message) : BFRef<BFTransportMessage>();
    }
};

// The host opens the handshake with this message.
class HostVersionMessage final : public BFMessageClass<HostVersionMessage, BFVersionInfoMessage> {
public:
    using BFMessageClass::BFMessageClass;
    // Adds only the handling; the version fields come from the base class.
    void Handle(BFNetSet& set) override;
};

class EntryRequestMessage final : public ConnectMessage<EntryRequestMessage, 3003> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    std::uint32_t mGameID = 0;
    BFVersion mVersion;
    // How many players share the joining machine; Read accepts 1 or 2.
    std::uint8_t mPlayers = 1;
};

class PasswordQuestionMessage final : public ConnectMessage<PasswordQuestionMessage, 3009> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    // Sent along with the question, but not passed on to the client's handler.
    std::int8_t mEntry = 0;
};

class PasswordMessage final : public ConnectMessage<PasswordMessage, 3008> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    // Unlike the number in the question, this one reaches the handler, together with the text.
    std::int8_t mEntry = 0;
    BFString mText;
};

class MachineNumberMessage final : public ConnectMessage<MachineNumberMessage, 3006> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    // Signed on the wire, like the machine numbers in the game messages.
    std::int8_t mMachine = 0;
};

class UserMessage final : public ConnectMessage<UserMessage, 3005> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream) { return mUser.Read(stream); }
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    BFNamedRecord mUser;
};

// Tells a machine why the host disconnects it.
class DismissalMessage final : public ConnectMessage<DismissalMessage, 3007> {
public:
    using ConnectMessage::ConnectMessage;
    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const override;
    void Handle(BFNetSet& set) override;

    DisconnectReason mReason = DisconnectReason::kTimeOut;
};
