#pragma once

#include "common/code/network/transport/BFKTPPacketElement.h"
#include "common/code/network/transport/BFKTPPacketHeader.h"

#include <algorithm>

// Packs elements into a datagram as long as they and their length bytes fit.
class BFKTPDatagramWriter {
public:
    explicit BFKTPDatagramWriter(std::span<std::uint8_t> out) : mOut(out), mLength(BFKTPPacketHeader::kSize)
    {
    }

    void Reserve(std::size_t size) { mReserved = size; } // keeps room for later elements; 0 releases it
    std::size_t GetRoom() const                          // bytes left for the next element
    {
        const std::size_t taken = mLength + mReserved;
        const unsigned lengthBytes = mHeader.GetBytesLeft();
        return taken >= mOut.size() || lengthBytes == 0
                   ? 0
                   : std::min(mOut.size() - taken, BFKTPPacketHeader::GetLongest(lengthBytes));
    }
    bool Add(const BFKTPPacketElement& element)
    {
        const std::size_t size = element.Size();
        if (size > GetRoom()) {
            return false;
        }
        element.Write(&mOut[mLength]);
        mHeader.Add(size);
        mLength += size;
        return true;
    }
    std::size_t Finish() // returns the datagram's length, 0 if it is empty
    {
        if (mLength == BFKTPPacketHeader::kSize) {
            return 0;
        }
        mHeader.Write(mOut.data());
        return mLength;
    }

private:
    std::span<std::uint8_t> mOut;
    std::size_t mLength;
    std::size_t mReserved = 0;
    BFKTPPacketHeader mHeader;
};
