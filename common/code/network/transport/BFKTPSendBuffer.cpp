#include "common/code/network/transport/BFKTPSendBuffer.h"

#include "common/code/network/transport/BFKTPSocketMessage.h"

using namespace BFKTPSocketMessage;

bool BFKTPSendBuffer::CanFit(std::uint8_t flags, std::size_t length) const
{
    return mData.size() + (flags & kHasPayload ? kHeadSize + length : 1) <= mCapacity;
}

bool BFKTPSendBuffer::Append(std::uint8_t flags, std::span<const std::uint8_t> payload)
{
    if (!CanFit(flags, payload.size())) {
        return false;
    }
    mData.push_back(std::uint8_t(flags | kMark));
    if (flags & kHasPayload) {
        mData.push_back(std::uint8_t(payload.size()));
        mData.push_back(std::uint8_t(payload.size() >> 8));
        mData.insert(mData.end(), payload.begin(), payload.end());
    }
    return true;
}

void BFKTPSendBuffer::Consume(std::size_t count)
{
    mData.erase(mData.begin(), mData.begin() + std::ptrdiff_t(count));
}

std::span<const std::uint8_t> BFKTPMessageSendBuffer::Front() const
{
    if (mData.empty() || !(mData[0] & kHasPayload)) {
        return std::span(mData).first(mData.empty() ? 0 : 1);
    }
    return std::span(mData).first(std::size_t(kHeadSize + mData[1] + (mData[2] << 8)));
}
