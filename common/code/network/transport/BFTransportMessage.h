#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFNetStream.h"
#include "common/code/core/BFRef.h"

class BFNetSet;

// The source or destination of a message: a client's slot, from 1 on, or one of these.
enum BFNetSlot : std::int8_t {
    kServerSlot = -1,
    kLocalSlot = -2,   // created on this machine
    kAddressSlot = -3, // only known by its address
    kUnsetSlot = -6,
};

// Base of all messages that connection sets exchange. Encoded, a message is its type id and its own fields.
// The receiving set recreates it with the creator registered for the type, and calls Handle.
class BFTransportMessage {
public:
    // Returns null if the message can't be decoded or isn't accepted from its source. The sender's address is
    // only given for kAddressSlot.
    using Creator = BFRef<BFTransportMessage> (*)(int sourceSlot, const BFAddress* sender,
                                                  BFNetStream& stream);

    explicit BFTransportMessage(std::uint16_t type) : mValid(true), mType(type), mSourceSlot(kLocalSlot) {}
    BFTransportMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream); // decodes the type
    BFTransportMessage(const BFTransportMessage& other) // a copy has its own reference count
        : mValid(other.mValid), mType(other.mType), mSourceSlot(other.mSourceSlot), mSender(other.mSender)
    {
    }
    BFTransportMessage& operator=(const BFTransportMessage&) = delete;
    virtual ~BFTransportMessage() = default;

    virtual bool Write(BFNetStream& stream) const; // replaces the stream's contents
    virtual BFRef<BFTransportMessage> Clone() const = 0;
    virtual void Handle(BFNetSet& set) = 0; // called on the receiving machine

    bool IsValid() const { return mValid; }
    std::uint16_t GetType() const { return mType; }
    int GetSourceSlot() const { return mSourceSlot; }
    const BFAddress* GetSender() const { return mSourceSlot == kAddressSlot ? &mSender : nullptr; }

    // Classes with a reference count of their own forward these calls to it.
    virtual void AddRef() { ++mHolders; }
    virtual void DropRef()
    {
        if (--mHolders == 0) {
            delete this;
        }
    }

protected:
    bool mValid;

private:
    std::uint16_t mType = 0;
    int mSourceSlot = kUnsetSlot;
    BFAddress mSender;
    std::uint32_t mHolders = 1;
};

// Implements what all message classes have in common. Usage: class Ping : BFMessageClass<Ping>.
template <class Self, class Base = BFTransportMessage> class BFMessageClass : public Base {
public:
    using Base::Base;

    // The creator to register; returns null if a field is missing.
    static BFRef<BFTransportMessage> Create(int sourceSlot, const BFAddress* sender, BFNetStream& stream)
    {
        const auto message = BFRef<Self>::Take(new Self(sourceSlot, sender, stream));
        return message->IsValid() ? BFRef<BFTransportMessage>(message) : BFRef<BFTransportMessage>();
    }
    BFRef<BFTransportMessage> Clone() const override
    {
        return BFRef<BFTransportMessage>::Take(new Self(static_cast<const Self&>(*this)));
    }
};
