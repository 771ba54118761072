/*
 * Splits received bytes into messages inside one fixed array. The owner fills FreeSpace, calls
 * Commit, then reads and pops messages while HasMessage is true. Counted messages lie between
 * mFront and mCompleteEnd, and the bytes up to mLength belong to one still arriving. The stream
 * version of Commit keeps such a rest for the next call, the message version drops it.
 */
#include "common/code/network/transport/BFKTPReceiveBuffer.h"

#include "common/code/network/transport/BFKTPSocketMessage.h"

#include <algorithm>

using namespace BFKTPSocketMessage;

std::size_t BFKTPReceiveBuffer::MessageSizeAt(std::size_t position) const
{
    if (!(mData[position] & kHasPayload)) {
        return 1;
    }
    if (mLength - position <= kHeadSize) {
        return 0;
    }
    return std::size_t(kHeadSize + mData[position + 1] + (mData[position + 2] << 8));
}

unsigned BFKTPReceiveBuffer::Complete(std::size_t count, std::uint8_t mask, std::uint8_t bits)
{
    mLength += count;
    const unsigned before = mMessages;
    // Resumes where the last scan stopped, so earlier messages aren't counted twice.
    while (mCompleteEnd < mLength && (mData[mCompleteEnd] & mask) == bits) {
        const std::size_t size = MessageSizeAt(mCompleteEnd);
        if (size == 0 || size > mLength - mCompleteEnd) {
            break;
        }
        mCompleteEnd += size;
        ++mMessages;
    }
    return mMessages - before;
}

// Needs a complete message. The span points into mData, so it must be used before PopFront, which
// can overwrite it.
std::span<const std::uint8_t> BFKTPReceiveBuffer::GetPayload() const
{
    if (!(mData[mFront] & kHasPayload)) {
        return {};
    }
    const std::size_t length = std::size_t(mData[mFront + 1] + (mData[mFront + 2] << 8));
    return std::span(mData).subspan(mFront + kHeadSize, length);
}

bool BFKTPReceiveBuffer::IsTagged() const
{
    return (mData[mFront] & kTagged) != 0;
}

void BFKTPReceiveBuffer::PopFront()
{
    // Also drops keep-alives behind the removed message, so the new front is a user message or
    // nothing.
    do {
        RemoveFront();
    } while (mMessages > 0 && !(mData[mFront] & kUserData));
}

void BFKTPReceiveBuffer::RemoveFront()
{
    mFront += MessageSizeAt(mFront);
    if (--mMessages == 0) { // moves an incomplete message to the start, to make room for its rest
        std::copy(mData.begin() + std::ptrdiff_t(mCompleteEnd), mData.begin() + std::ptrdiff_t(mLength),
                  mData.begin());
        mLength -= mCompleteEnd;
        mFront = mCompleteEnd = 0;
    }
}

void BFKTPReceiveBuffer::Clear()
{
    mFront = mCompleteEnd = mLength = 0;
    mMessages = 0;
}

std::size_t BFKTPStreamReceiveBuffer::MessageSizeAt(std::size_t position) const
{
    constexpr std::uint8_t kWithTrailer = kUserData | kTagged;
    const std::size_t size = BFKTPReceiveBuffer::MessageSizeAt(position);
    // Tagged user messages carry four more bytes behind the payload, which GetPayload leaves out.
    // An unknown size must stay 0, not become 4.
    return size > 0 && (mData[position] & kWithTrailer) == kWithTrailer ? size + 4 : size;
}

unsigned BFKTPStreamReceiveBuffer::Commit(std::size_t count)
{
    const unsigned completed = Complete(count, kMarkMask, kMark);
    // A message that can never fit would block the connection forever.
    if (mCompleteEnd < mLength &&
        ((mData[mCompleteEnd] & kMarkMask) != kMark || MessageSizeAt(mCompleteEnd) > mData.size())) {
        // With a capacity of 16, a stated payload of 14 is too long, as it needs 17 bytes.
        // Complete messages not read yet are discarded too.
        Clear();
        mBroken = true;
        return 0;
    }
    if (HasMessage() && !(mData[mFront] & kUserData)) {
        PopFront();
    }
    return completed;
}

unsigned BFKTPMessageReceiveBuffer::Commit(std::size_t count)
{
    // A keep-alive ends the scan here, and whatever follows it in the payload is dropped as well.
    const unsigned completed = Complete(count, kMarkMask | kUserData, kMark | kUserData);
    DropIncomplete();
    return completed;
}
