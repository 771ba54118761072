#pragma once

#include "common/code/onlineservice/link/JVUdpEndpoint.h"

#include <optional>

// Numbered datagrams, only so many of which are under way at once; their numbers start anew at twice as many.
// One window holds what has been sent until the other side confirms it, one what has come until it is its
// turn.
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
    std::uint16_t GetNext() const { return mNext; } // the number that the next one gets
    void Add(JVDatagram datagram);                  // there has to be room
    Slot* Find(std::uint16_t number);               // null when it is not held
    void Release(std::uint16_t number);
    bool IsEmpty() const { return mCount == 0; }
    template <class F> void ForEachHeld(F&& visit) // from the oldest, until it answers false
    {
        for (std::uint16_t number = mBase; number != mNext; number = Follow(number)) {
            if (mSlots[number] && !visit(*mSlots[number])) {
                return;
            }
        }
    }

    // Receiving.
    bool Offer(std::uint16_t number, JVDatagram datagram); // false when it is not to be expected
    bool IsDelivered(std::uint16_t number) const { return number < mSlots.size() && !Contains(number); }
    std::optional<JVDatagram> Take(std::uint16_t& number); // the next in order

private:
    void Reset(std::uint16_t capacity);
    bool Contains(std::uint16_t number) const;
    std::uint16_t Follow(std::uint16_t number) const { return std::uint16_t((number + 1u) % mSlots.size()); }

    std::vector<std::optional<Slot>> mSlots;
    std::uint16_t mBase = 0; // the oldest that is held, or the next to be delivered
    std::uint16_t mNext = 0; // the next to be given out, or the first that may not come yet
    std::uint16_t mCount = 0;
};
