#include "code/simulation/objects/SimProjectileState.h"

#include "code/simulation/objects/SimProjectileStateUpdate.h"
#include "common/code/core/FiniteNumbers.h"

BFRef<BFObjectStateUpdate> SimProjectileState::CreateUpdate() const
{
    return BFRef<BFObjectStateUpdate>::Take(new SimProjectileStateUpdate);
}

void SimProjectileState::Reset()
{
    BFObjectState::Reset();
    mIsAwake = false;
    mRoom = -1;
    mPosition = mVelocity = {};
}

void SimProjectileState::ReadBin(std::istream& in)
{
    BFObjectState::ReadBin(in);
    ReadFinite(in, mPosition);
    ReadFinite(in, mVelocity);
    ReadBytes(in, mRoom); // network updates only hold its low byte
}

void SimProjectileState::WriteBin(std::ostream& out) const
{
    BFObjectState::WriteBin(out);
    WriteBytes(out, mPosition);
    WriteBytes(out, mVelocity);
    WriteBytes(out, mRoom);
}
