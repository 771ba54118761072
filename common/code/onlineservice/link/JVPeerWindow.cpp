/*
 * Keeps the numbered datagrams of one direction in a ring of slots. A sender adds them at mNext
 * and releases them in any order, while a receiver offers them in any order and takes them from
 * mBase in sequence.
 */
#include "common/code/onlineservice/link/JVPeerWindow.h"

void JVPeerWindow::Reset(std::uint16_t capacity)
{
    // There are twice as many numbers as the window holds. With 10, a receiver that has taken 0 to
    // 9 expects 10 to 19, so a resent 3 is recognised as old.
    mSlots.clear();
    mSlots.resize(2u * capacity);
    mBase = mNext = mCount = 0;
}

void JVPeerWindow::ResetToSend(std::uint16_t capacity)
{
    Reset(capacity);
}

void JVPeerWindow::ResetToReceive(std::uint16_t capacity)
{
    Reset(capacity);
    mNext = capacity;
}

bool JVPeerWindow::Contains(std::uint16_t number) const
{
    // The range may wrap: with 20 slots, mBase 15 and mNext 5, it holds 15 to 19 and 0 to 4.
    return number < mSlots.size() &&
           (mBase <= mNext ? mBase <= number && number < mNext : number >= mBase || number < mNext);
}

void JVPeerWindow::Add(JVDatagram datagram)
{
    mSlots[mNext] = Slot{std::move(datagram)};
    mNext = Follow(mNext);
    ++mCount;
}

JVPeerWindow::Slot* JVPeerWindow::Find(std::uint16_t number)
{
    return Contains(number) && mSlots[number] ? &*mSlots[number] : nullptr;
}

void JVPeerWindow::Release(std::uint16_t number)
{
    mSlots[number].reset();
    // With 3, 4 and 5 held, releasing 4 moves nothing; releasing 3 then moves mBase to 5.
    while (mBase != mNext && !mSlots[mBase]) {
        mBase = Follow(mBase);
        --mCount;
    }
}

bool JVPeerWindow::Offer(std::uint16_t number, JVDatagram datagram)
{
    if (!Contains(number)) {
        return false;
    }
    mSlots[number] = Slot{std::move(datagram)};
    return true;
}

std::optional<JVDatagram> JVPeerWindow::Take(std::uint16_t& number)
{
    if (mSlots.empty() || !mSlots[mBase]) {
        return std::nullopt;
    }
    number = mBase;
    std::optional<JVDatagram> datagram = std::move(mSlots[mBase]->datagram);
    mSlots[mBase].reset();
    // Both ends move together, so the receive window keeps its width.
    mBase = Follow(mBase);
    mNext = Follow(mNext);
    return datagram;
}
