#pragma once

#include "common/code/network/transport/BFKTPListener.h"
#include "common/code/network/transport/BFNetSet.h"

#include <array>

// A server's reliable connections to its clients, with one shared socket each for unreliable and voice
// messages. Clients have the slots from 1 on.
class BFServer : public BFNetSet {
public:
    static constexpr int kMostSlots = 48;

    using BFNetSet::BFNetSet;

    bool AcceptConnections(); // false if the listening port is taken
    void StopAccepting();     // existing connections stay open
    void RemoveSlot(int slot);
    void SetMuted(int slot, bool muted); // a muted client's messages are dropped
    bool GetClientAddress(int slot, BFAddress& address) const;
    void SetBufferSize(std::uint16_t size) { mBufferSize = size; }

    void Stop() override;
    void UpdateSend() override;
    void UpdateReceive() override;
    bool IsRunning() const override;
    int SlotForAddress(const BFAddress& address) const override;
    void Dispatch(BFTransportMessage& message, int slot) override;
    bool TransferTo(BFNetSet& target) override;
    bool UnreliableEnabled() const override;

    virtual void OnClientJoined(int) {}
    virtual void OnClientLeft(int) {}
    virtual int GetMaxSlots() const { return kMostSlots; }

private:
    struct Slot {
        Link link;                   // null when the slot is free
        BFAddress unreliable, voice; // empty if the server can't send there
        bool muted = false;
    };

    bool Send(const BFNetStream& bytes, int slot, Delivery delivery) override;
    Link OpenShared(BFAddress::Kind kind, std::uint8_t port, unsigned line, const char* error);
    void AcceptClient();
    Slot* FindSlot(int slot); // null unless it is in use
    const Slot* FindSlot(int slot) const { return const_cast<BFServer*>(this)->FindSlot(slot); }
    template <class Update> void UpdateSlots(Update update);

    std::uint16_t mBufferSize = BFKTPSocket::kBufferSize;
    std::unique_ptr<BFKTPListener> mListener;
    Link mUnreliable, mVoice;
    std::array<Slot, kMostSlots> mSlots; // slot 1 first
    int mFirst = 0;                      // index of the slot served first, for round robin
    BFMap<BFAddress, int> mSlotsByAddress;
};
