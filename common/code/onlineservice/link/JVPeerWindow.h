#pragma once

#include "common/code/onlineservice/link/JVUdpEndpoint.h"

#include <optional>

// A sliding window of numbered datagrams, whose numbers wrap around at twice its capacity. One window holds
// sent datagrams until the other side acknowledges them, another holds received ones until their turn comes.
class JVPeerWindow {
public:
    static constexpr std::uint16_t kMostCapacity = 32766;
    struct Slot {
        JVDatagram datagram;
        double sentAt = 0, resendAt = 0;
    };

    void ResetToSend(std::uint16_t capacity);
    void ResetToReceive(std::uint16_t capacity);

    // Sending.
    bool HasRoom() const { return mCount < mSlots.size() / 2; }
    std::uint16_t GetNext() const { return mNext; } // the next datagram's number
    void Add(JVDatagram datagram);                  // needs HasRoom()
    Slot* Find(std::uint16_t number);               // null if it isn't held
    void Release(std::uint16_t number);
    bool IsEmpty() const { return mCount == 0; }
    template <class F> void ForEachHeld(F&& visit) // oldest first; stops when visit returns false
    {
        for (std::uint16_t number = mBase; number != mNext; number = Follow(number)) {
            if (mSlots[number] && !visit(*mSlots[number])) {
                return;
            }
        }
    }

    // Receiving.
    bool Offer(std::uint16_t number, JVDatagram datagram); // false if it is outside the window
    bool IsDelivered(std::uint16_t number) const { return number < mSlots.size() && !Contains(number); }
    std::optional<JVDatagram> Take(std::uint16_t& number); // the next in order

private:
    void Reset(std::uint16_t capacity);
    bool Contains(std::uint16_t number) const;
    std::uint16_t Follow(std::uint16_t number) const { return std::uint16_t((number + 1u) % mSlots.size()); }

    std::vector<std::optional<Slot>> mSlots;
    std::uint16_t mBase = 0; // sending: the oldest held; receiving: the next to be delivered
    std::uint16_t mNext = 0; // sending: the next number; receiving: the first beyond the window
    std::uint16_t mCount = 0;
};
