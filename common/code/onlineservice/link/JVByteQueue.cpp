#include "common/code/onlineservice/link/JVByteQueue.h"

#include <algorithm>

void JVByteQueue::Append(std::span<const std::byte> bytes)
{
    mBytes.insert(mBytes.end(), bytes.begin(), bytes.end());
}

bool JVByteQueue::Consume(std::span<std::byte> out)
{
    if (out.size() > GetCount()) {
        return false;
    }
    Peek(out);
    Drop(out.size());
    return true;
}

bool JVByteQueue::Peek(std::span<std::byte> out) const
{
    std::ranges::copy(View().first(std::min(out.size(), GetCount())), out.begin());
    return out.size() <= GetCount();
}

void JVByteQueue::Drop(std::size_t count)
{
    mStart += std::min(count, GetCount());
    if (mStart >= mBytes.size() - mStart) { // so no more bytes move than were consumed
        mBytes.erase(mBytes.begin(), mBytes.begin() + std::ptrdiff_t(mStart));
        mStart = 0;
    }
}

void JVByteQueue::Clear()
{
    mBytes.clear();
    mStart = 0;
}
