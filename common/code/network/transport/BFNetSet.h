#pragma once

#include "common/code/network/transport/BFNetLink.h"

#include <memory>
#include <set>

class BFWinKTPNetworkInfo;

// Base of all connection sets, which exchange transport messages: a server with its clients, a client with
// its server, or endpoints that only know each other's address. Main thread only.
class BFNetSet {
public:
    using SlotSet = std::set<std::uint8_t>;

    explicit BFNetSet(BFWinKTPNetworkInfo& info);
    virtual ~BFNetSet() = default;
    BFNetSet(const BFNetSet&) = delete;
    BFNetSet& operator=(const BFNetSet&) = delete;

    virtual void Stop() = 0;
    virtual void UpdateSend() = 0;
    virtual void UpdateReceive() = 0;
    virtual bool IsRunning() const = 0;
    virtual int SlotForAddress(const BFAddress&) const { return kAddressSlot; }
    virtual void Dispatch(BFTransportMessage& message, int slot);
    virtual bool TransferTo(BFNetSet&) { return false; } // moves all connections to a set of the same kind

    bool SendReliable(const BFTransportMessage& message, int slot);
    bool SendUnreliable(const BFTransportMessage& message, int slot);
    bool SendVoice(const BFTransportMessage& message, int slot);
    void SendToSlots(const BFTransportMessage& message, const SlotSet& slots);
    void SendUnreliableToSlots(const BFTransportMessage& message, const SlotSet& slots);
    void SendVoiceToSlots(const BFTransportMessage& message, const SlotSet& slots);
    virtual bool UnreliableEnabled() const { return false; }
    virtual int GetOwnSlot() const { return kServerSlot; }

    virtual void OnData(int, std::uint16_t, BFNetStream&) {} // slot, user id, body
    virtual void OnDataFrom(const BFAddress&, std::uint16_t, BFNetStream&) {}

    // Two creators for one type cancel each other out: such messages are dropped.
    void RegisterCreator(std::uint16_t type, BFTransportMessage::Creator creator);
    // While dispatch is stopped, messages wait, and clients neither join nor leave.
    void SetStopDispatch(bool stop) { mStopDispatch = stop; }

protected:
    using Link = std::shared_ptr<BFNetLink>; // shared: a message may close the link that it came from

    enum Delivery { kReliable, kUnreliable, kVoice };

    virtual bool Send(const BFNetStream&, int, Delivery) { return false; } // sends encoded bytes to a slot
    virtual bool IsListening() const { return IsRunning(); }
    void Pump(Link link);

    BFWinKTPNetworkInfo& mInfo;
    bool mStopDispatch = false;

private:
    bool SendToAll(const BFTransportMessage& message, const SlotSet& slots, Delivery delivery);

    BFCreatorMap mCreators;
};
