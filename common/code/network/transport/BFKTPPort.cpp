/*
 * Starts both directions of a port at one number, with nothing outstanding or missing, and looks
 * up unacknowledged packets.
 */
#include "common/code/network/transport/BFKTPPort.h"

#include <algorithm>

void BFKTPPort::StartCounting(std::uint16_t sequence)
{
    mInitialSequence = mLastSent = mLastInOrder = sequence;
    mOutstanding.clear();
    mReceived.Reset(sequence);
}

bool BFKTPPort::IsOutstanding(std::uint16_t sequence) const
{
    return std::ranges::find(mOutstanding, sequence) != mOutstanding.end();
}
