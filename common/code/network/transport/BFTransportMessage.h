#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFNetStream.h"
#include "common/code/core/BFRef.h"

class BFNetSet;

// Where a message comes from or goes to: a client's slot, from 1 on, or one of these.
enum BFNetSlot : std::int8_t {
    kServerSlot = -1,
    kLocalSlot = -2,   // made here
    kAddressSlot = -3, // known by its address only
    kUnsetSlot = -6,
};

// Base of all that connection sets exchange. On the wire a message is its type id and its own fields. The
// receiving set makes it again with the creator that is registered for the type, and lets it act there.
class BFTransportMessage {
public:
    // Null when the message cannot be decoded, or is not accepted from its source. The address is that of the
    // sender, null unless it is all that is known.
    using Creator = BFRef<BFTransportMessage> (*)(int sourceSlot, const BFAddress* sender,
                                                  BFNetStream& stream);

    explicit BFTransportMessage(std::uint16_t type) : mValid(true), mType(type), mSourceSlot(kLocalSlot) {}
    BFTransportMessage(int sourceSlot, const BFAddress* sender, BFNetStream& stream); // decodes the type
    BFTransportMessage(const BFTransportMessage& other) // a copy has its own holders
        : mValid(other.mValid), mType(other.mType), mSourceSlot(other.mSourceSlot), mSender(other.mSender)
    {
    }
    BFTransportMessage& operator=(const BFTransportMessage&) = delete;
    virtual ~BFTransportMessage() = default;

    virtual bool Write(BFNetStream& stream) const; // replaces what the stream held
    virtual BFRef<BFTransportMessage> Clone() const = 0;
    virtual void Handle(BFNetSet& set) = 0; // on the receiving machine

    bool IsValid() const { return mValid; }
    std::uint16_t GetType() const { return mType; }
    int GetSourceSlot() const { return mSourceSlot; }
    const BFAddress* GetSender() const { return mSourceSlot == kAddressSlot ? &mSender : nullptr; }

    // Classes that are counted already hand these on to their own count.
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

// What all classes of messages write alike: class Ping : BFMessageClass<Ping>.
template <class Self, class Base = BFTransportMessage> class BFMessageClass : public Base {
public:
    using Base::Base;

    // The creator: null unless all fields are there.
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
